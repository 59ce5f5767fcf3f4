#pragma once

#include <algorithm>
#include <list>
#include <map>
#include <optional>
#include <vector>

#include "backend/duels/connection.h"
#include "backend/duels/hall.h"
#include "backend/duels/table.h"

namespace Glintara::Servers {

/// Everybody who is signed in: finds them rivals, and knows who sits at which table.
class Lobby {
 public:
  /// A player who finds no rival for as long as `bot_after` plays against a bot.
  Lobby(World& world, Engine::Seconds bot_after) : _hall(world), _bot_after(bot_after) {}

  /// The player has signed in on this connection, which may replace an older one.
  void Enter(int player, Connection& client);
  /// The player has lost the connection.
  void Leave(int player);
  /// None when the player isn't signed in.
  Connection* Find(int player) const;
  /// The player's running match.
  Table* FindMatch(int player) const;
  bool HasMatches() const { return !std::ranges::all_of(_tables, &Table::IsClosed); }

  // What signed in players ask for.

  Outcome Do(Connection& client, const Network::Socket::Request::MatchMakeRequest& request);
  Outcome Do(Connection& client, const Network::Socket::Request::CancelMatchMakeRequest& request);
  Outcome Do(Connection& client, const Network::Socket::Request::LeaveTableRequest& request);
  Outcome Do(Connection& client, const Network::Socket::Request::GetGameStateRequest& request);
  Outcome Do(Connection& client, const Network::Socket::Request::RematchRequest& request);
  Outcome Do(Connection& client, const Network::Socket::Request::SelectBoosterRequest& request);
  Outcome Do(Connection& client, const Network::Socket::Request::GetOnlineFriendsRequest& request);
  Outcome Do(Connection& client, const Network::Socket::Request::FriendChallengeRequest& request);
  Outcome Do(Connection& client, const Network::Socket::Request::AcceptChallengeRequest& request);
  Outcome Do(Connection& client, const Network::Socket::Request::DenyChallengeRequest& request);
  Outcome Do(Connection& client, const Network::Socket::Request::SaveMultiplierRequest& request);
  /// Everything else belongs to a match.
  template <class Request>
  Outcome Do(Connection& client, const Request& request);

  void InformOfLeagues(Connection& client);
  /// For players who left before they had decided whether to buy their multiplier back.
  void RepeatOffer(Connection& client);

  /// Does what has become due.
  void Update();

  /// The commands "end", "close 60" and "open". False for any other.
  bool SteerLeagues(const std::vector<std::string>& words);

  /// Gives a player who searches for a rival a bot at once. False if the player doesn't search.
  bool SeatWithBot(int player);
  /// The player's next match begins with this board.
  void PutBoard(int player, Core::Match3::Board board);

 private:
  /// One player has challenged another one, and waits for the answer.
  struct Challenge {
    int From;
    int To;

    friend auto operator<=>(const Challenge&, const Challenge&) = default;
  };
  struct Search {
    int Player;
    Data::ChosenBoosters Boosters;
    Engine::Seconds Since;
  };

  void TellChallenger(const Challenge& challenge, int error);
  void EndChallenges(int player, int error);

  Table* FindTable(int player) const;
  bool IsSearching(int player) const { return _search && _search->Player == player; }
  Guest MakeGuest(int player, const Data::ChosenBoosters& boosters);
  Data::ChosenBoosters Allow(int player, const Data::ChosenBoosters& wanted);
  void Seat(Table::Kind kind, const Guest& first, const Guest& second);
  void LeaveTable(int player);
  void EndLeagues(std::int64_t break_time);
  /// The index of the multiplier that the player can buy back, or 0. A new match ends the offer.
  int FindLostMultiplier(int player) const;
  /// Null when the two aren't friends, and while the friend is offline.
  Connection* FindFriend(int player, std::int64_t friend_id);
  bool IsBusy(int player) const { return IsSearching(player) || FindTable(player); }

  Hall _hall;
  const Engine::Seconds _bot_after;
  std::map<int, Connection*> _players;
  /// The player who waits for a rival. There is never a second one: the two would play.
  std::optional<Search> _search;
  /// Those that wait for an answer, and since when.
  std::map<Challenge, Engine::Seconds> _challenges;
  /// Until when the friend hears of no other one.
  std::map<Challenge, Engine::Seconds> _pauses;
  std::list<Table> _tables;
  std::map<int, Table*> _seats;
  std::int64_t _last_table = 0;
  bool _are_leagues_open = true;
  Retry _league_booking;
};

template <class Request>
Outcome Lobby::Do(Connection& client, const Request& request) {
  const auto seat = _seats.find(client.Player());
  if (seat == _seats.end()) return Refuse(ErrorCodes::NotInGame);
  Table* table = seat->second;
  // The client is about to hear that the match is over. An error after that would confuse it.
  if (table->IsDecided()) return Outcome::Success();
  return table->Do(*table->PositionOf(client.Player()), request);
}

}  // namespace Glintara::Servers
