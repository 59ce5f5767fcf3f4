/*
 * Brings signed in players together at tables, through a search for any rival or a challenge
 * between friends, and passes on the news of the leagues. Both ways end in Seat, which stores the
 * table in `_tables` and a pointer to it in `_seats`; later requests find their table through that
 * pointer. Connections are held as plain pointers, so Leave has to be called before one goes away.
 * Whatever depends on time, such as bots, league periods, pauses and the removal of old tables,
 * waits for Update.
 */
#include "backend/duels/lobby.h"

#include <array>
#include <cstdlib>
#include <set>
#include <utility>

#include "backend/duels/account_messages.h"
#include "backend/world/boosters.h"
#include "backend/world/episodes.h"

namespace Glintara::Servers {

using namespace Network::Socket::Request;
using namespace Network::Socket::Response;
using Core::Match3::EBoosterType;
using Data::ChosenBoosters;
namespace BoosterUtils = Core::Match3::BoosterUtils;

namespace {

/// After a refusal, before the same friend can ask again. The game's texts say so, too.
constexpr Engine::Seconds RefusalTime{60};
/// After any question, which the friend's game has to answer: too many answers would be a flood.
/// A refusal within it is the game's own: nobody reads so fast, and the player may soon be free.
constexpr Engine::Seconds QuestionTime{1};
// Bots and both sides of a challenge play with these, and Allow falls back on them.
constexpr ChosenBoosters FreeBoosters{EBoosterType::Ice, EBoosterType::Hammer,
                                      EBoosterType::Shield};

Guest MakeBot(Engine::Random& random, int rivals_trophies) {
  constexpr std::array Names{"Ada", "Bruno", "Cleo", "Dario", "Enid", "Finn", "Greta", "Hugo"};
  Guest bot{.Info = {.UserId = -1, .Coins = 500}, .Boosters = FreeBoosters};
  bot.Info.Name = Names[random.Range(0, std::ssize(Names))];
  // Range leaves out its upper end, so the bot is at most 10 trophies away from the rival. For a
  // rival with 4 trophies, the sum lies between -6 and 14, and the clamp makes it 0 to 14.
  bot.Info.Trophy = std::clamp(rivals_trophies + random.Range(-10, 11), 0, MostTrophies);
  return bot;
}

}  // namespace

// The new connection takes the place of an older one in the map, and an open table has to get it
// too, or it would go on writing to the old one.
void Lobby::Enter(int player, Connection& client) {
  _players[player] = &client;
  if (Table* table = FindTable(player)) table->Return(*table->PositionOf(player), client);
}

// The pointer goes first, so that nothing below can find the lost connection. The search must end
// as well: otherwise the next player to search would be seated with somebody who is gone.
void Lobby::Leave(int player) {
  _players.erase(player);
  if (IsSearching(player)) _search.reset();
  EndChallenges(player, ErrorCodes::UserNotFound);
  LeaveTable(player);
}

Connection* Lobby::Find(int player) const {
  const auto found = _players.find(player);
  return found == _players.end() ? nullptr : found->second;
}

Table* Lobby::FindTable(int player) const {
  const auto seat = _seats.find(player);
  // A closed table counts as none here, although its seat remains until Update removes it. The
  // general Do in the header reads `_seats` itself and still reaches such a table.
  return seat == _seats.end() || seat->second->IsClosed() ? nullptr : seat->second;
}

Table* Lobby::FindMatch(int player) const {
  Table* table = FindTable(player);
  return table && table->IsPlaying() ? table : nullptr;
}

Outcome Lobby::Do(Connection& client, const MatchMakeRequest& request) {
  const int player = client.Player();
  if (const Table* table = FindTable(player)) {
    if (table->IsPlaying()) return Refuse(ErrorCodes::AlreadyInGame);
    if (table->IsNew()) return Refuse(ErrorCodes::AlreadyInTable);
    // The table is neither new nor playing, so its match is over, and the player gives it up for a
    // new search.
    LeaveTable(player);
  }
  if (IsSearching(player)) return Refuse(ErrorCodes::AlreadyInMatchMake);
  client.Send(MatchMakeResponse());
  const ChosenBoosters boosters{request.SelectedAttackBooster, request.SelectedScoreBooster,
                                request.SelectedDefenceBooster};
  // If 7 searches and then 9 does, 9 takes the search of 7 out and both are seated, 7 first. The
  // check above has made sure that the two aren't the same player.
  if (const auto rival = std::exchange(_search, {})) {
    Seat(Table::Kind::Match, MakeGuest(rival->Player, rival->Boosters),
         MakeGuest(player, boosters));
  } else {
    _search = {player, boosters, _hall.world.clock.RealTime()};
  }
  return Outcome::Success();
}

// Only a running match makes this fail. Without a search there is nothing to reset, and the client
// still gets its confirmation.
Outcome Lobby::Do(Connection& client, const CancelMatchMakeRequest&) {
  if (FindMatch(client.Player())) return Refuse(ErrorCodes::AlreadyInTable);
  if (IsSearching(client.Player())) _search.reset();
  client.Send(CancelMatchMakeResponse());
  return Outcome::Success();
}

Outcome Lobby::Do(Connection& client, const LeaveTableRequest&) {
  Table* table = FindTable(client.Player());
  if (!table) return Refuse(ErrorCodes::NotInTable);
  table->Leave(*table->PositionOf(client.Player()));
  return Outcome::Success();
}

Outcome Lobby::Do(Connection& client, const GetGameStateRequest&) {
  Table* match = FindMatch(client.Player());
  if (!match) return Refuse(ErrorCodes::NotInGame);
  GetGameStateResponse state;
  state.GameState = match->Describe();
  client.Send(state);
  // Comes after the state has been sent, so that the client knows the board before the match goes
  // on.
  match->Resume(*match->PositionOf(client.Player()));
  return Outcome::Success();
}

Outcome Lobby::Do(Connection& client, const RematchRequest&) {
  if (Table* table = FindTable(client.Player())) {
    table->AskForRematch(*table->PositionOf(client.Player()));
  } else {
    // With no table left there is nobody to play again, so the client is told to leave instead of
    // getting an error.
    client.Send(LeaveTableResponse());
  }
  return Outcome::Success();
}

Outcome Lobby::Do(Connection& client, const SelectBoosterRequest& request) {
  Table* table = FindTable(client.Player());
  if (!table) return Refuse(ErrorCodes::NotInTable);
  if (table->IsPlaying()) return Refuse(ErrorCodes::Unknown, "The match runs already");
  // The numbers come straight from the client and may name no booster of that class, or one the
  // player doesn't own. Allow replaces those.
  table->Choose(*table->PositionOf(client.Player()),
                Allow(client.Player(), {static_cast<EBoosterType>(request.AttackBooster),
                                        static_cast<EBoosterType>(request.ScoreBooster),
                                        static_cast<EBoosterType>(request.DefenseBooster)}));
  return Outcome::Success();
}

Connection* Lobby::FindFriend(int player, std::int64_t friend_id) {
  Connection* found = Find(static_cast<int>(friend_id));
  return found && _hall.world.players.AreFriends(player, friend_id) ? found : nullptr;
}

Outcome Lobby::Do(Connection& client, const GetOnlineFriendsRequest& request) {
  const auto asked = request.FriendUids.value_or(std::vector<std::int64_t>());
  // The set drops repeated ids, so each friend is looked up and reported once.
  const std::set<std::int64_t> ids(asked.begin(), asked.end());
  GetOnlineFriendsResponse online;
  online.OnlineFriends.emplace();
  for (const std::int64_t id : ids) {
    if (FindFriend(client.Player(), id)) online.OnlineFriends->push_back(id);
  }
  client.Send(online);
  return Outcome::Success();
}

Outcome Lobby::Do(Connection& client, const FriendChallengeRequest& request) {
  const Challenge challenge{client.Player(), static_cast<int>(request.FriendUid)};
  Connection* rival = FindFriend(client.Player(), request.FriendUid);
  // The challenger hears of a refusal in a FriendChallengeResponse with an error in it. For the
  // connection the request has then been dealt with, hence the success.
  const auto refuse = [&](int error) {
    TellChallenger(challenge, error);
    return Outcome::Success();
  };
  if (IsBusy(client.Player())) return refuse(ChallengeErrors::FriendIsBusy);
  if (!rival) return refuse(ErrorCodes::UserNotFound);
  if (IsBusy(rival->Player())) return refuse(ChallengeErrors::FriendIsBusy);
  const bool is_pausing = _pauses.contains(challenge);
  // A pause without an open challenge means that the challenge has been answered or ended already.
  // With an open one, the question is only too fresh to be repeated: the challenger gets a
  // confirmation, and the friend hears nothing new. Pauses are looked up without their time, so
  // each lasts until Update removes it.
  if (is_pausing && !_challenges.contains(challenge)) return refuse(ChallengeErrors::FriendRefuses);
  client.Send(FriendChallengeResponse());
  if (is_pausing) return Outcome::Success();
  // The friend's game asks once, but may not have heard the last one.
  _challenges.try_emplace(challenge, _hall.world.clock.RealTime());
  // Asked at second 10, the friend isn't asked again before 11. A repeat at 12 is sent once more,
  // but the challenge keeps 10 as its start, because try_emplace leaves an existing entry alone.
  _pauses[challenge] = _hall.world.clock.RealTime() + QuestionTime;
  FriendChallengeResponse call;
  call.Name = _hall.world.players.Get(client.Player()).Name;
  call.FriendUid = client.Player();
  rival->Send(call);
  return Outcome::Success();
}

Outcome Lobby::Do(Connection& client, const AcceptChallengeRequest& request) {
  const int rival = static_cast<int>(request.FriendUid);
  // Takes the challenge away even if the answer then fails, so it can't be accepted a second time.
  const bool is_challenged = _challenges.erase({rival, client.Player()}) > 0;
  if (!is_challenged || !Find(rival)) return Refuse(ErrorCodes::UserNotFound);
  if (IsBusy(client.Player()) || IsBusy(rival)) return Refuse(ChallengeErrors::FriendIsBusy);
  // If it stayed, Seat would end it as a challenge to the rival and tell this client that the
  // friend is busy, just as their match begins.
  _challenges.erase({client.Player(), rival});  // both may have asked
  client.Send(ChallengeAcceptedResponse());
  Seat(Table::Kind::Challenge, MakeGuest(rival, FreeBoosters),
       MakeGuest(client.Player(), FreeBoosters));
  return Outcome::Success();
}

Outcome Lobby::Do(Connection& client, const DenyChallengeRequest& request) {
  const Challenge challenge{static_cast<int>(request.FriendUid), client.Player()};
  // Only a challenge that is still open sets a pause, so repeated refusals don't prolong it. One
  // asked at second 10 and refused at 14 blocks new ones until 74.
  if (const auto asked = _challenges.extract(challenge)) {
    const Engine::Seconds now = _hall.world.clock.RealTime();
    if (now >= asked.mapped() + QuestionTime) _pauses[challenge] = now + RefusalTime;
    TellChallenger(challenge, ChallengeErrors::FriendRefuses);
  }
  ChallengeDeniedResponse denied;
  denied.FriendUid = request.FriendUid;
  client.Send(denied);
  return Outcome::Success();
}

void Lobby::TellChallenger(const Challenge& challenge, int error) {
  FriendChallengeResponse end;
  end.Error = error;
  end.FriendUid = challenge.To;
  if (Connection* challenger = Find(challenge.From)) challenger->Send(end);
}

/// Ends all challenges to this player, and tells those who wait for an answer. The player's own
/// ones stay with the friends who read them, and who may still accept.
void Lobby::EndChallenges(int player, int error) {
  // Telling and erasing are two passes, since erasing within this loop would invalidate its
  // iterator.
  for (const auto& [one, since] : _challenges) {
    if (one.To == player) TellChallenger(one, error);
  }
  std::erase_if(_challenges, [player](const auto& one) { return one.first.To == player; });
}

Outcome Lobby::Do(Connection& client, const SaveMultiplierRequest& request) {
  Players& players = _hall.world.players;
  const int lost = FindLostMultiplier(client.Player());
  if (lost == 0) return Refuse(ErrorCodes::Unknown, "No offer");
  // This is a copy, so a refusal for too few coins changes nothing, and the offer stands. Both a
  // yes and a no that get through use the offer up.
  Player player = players.Get(client.Player());
  player.LostMultiplierIndex = 0;
  if (request.Save) {
    player.Coins -= BasePrizes::CostOfMultiplier(lost);
    if (player.Coins < 0) return Refuse(ErrorCodes::Unknown, "Too few coins");
    player.MultiplierIndex = lost;
  }
  players.Save(player);
  client.Send(DescribeLeague(_hall.leagues, player));
  if (request.Save) players.TellOfChange(player.Id);
  return Outcome::Success();
}

void Lobby::InformOfLeagues(Connection& client) {
  const Player player = _hall.world.players.Get(client.Player());
  if (player.League > 0) return client.Send(DescribeLeague(_hall.leagues, player));
  if (!_hall.leagues.AreOpen()) client.Send(DescribeBreak(_hall.leagues));
}

void Lobby::RepeatOffer(Connection& client) {
  const int lost = FindLostMultiplier(client.Player());
  if (lost > 0) client.Send(DescribeOffer(lost));
}

int Lobby::FindLostMultiplier(int player) const {
  // The index stays stored during a match and is merely hidden. BookResult clears it with the next
  // result.
  return FindMatch(player) ? 0 : _hall.world.players.Get(player).LostMultiplierIndex;
}

void Lobby::EndLeagues(std::int64_t break_time) {
  _hall.leagues.EndPeriod(break_time);
  // Makes Update announce the next opening, even when there is no break and the new period is open
  // at once.
  _are_leagues_open = false;
  for (const auto& [player, client] : _players) {
    if (_hall.world.players.Get(player).League > 0) client->Send(LeagueEndResponse());
  }
  if (_hall.leagues.AreOpen()) return;
  for (const auto& [player, client] : _players) client->Send(DescribeBreak(_hall.leagues));
}

bool Lobby::SteerLeagues(const std::vector<std::string>& words) {
  if (words.size() == 1 && words[0] == "end") {
    EndLeagues(0);
  } else if (words.size() == 2 && words[0] == "close") {
    // atoi gives 0 for a word that isn't a number, which ends the period without a break.
    EndLeagues(std::atoi(words[1].c_str()));
  } else if (words.size() == 1 && words[0] == "open") {
    _hall.leagues.Open();
  } else {
    return false;
  }
  return true;
}

void Lobby::Update() {
  const Engine::Seconds now = _hall.world.clock.RealTime();
  if (_search && now >= _search->Since + _bot_after) SeatWithBot(_search->Player);
  if (_hall.leagues.RemainingTime() <= 0) {
    _league_booking.Book(now, [this] { EndLeagues(0); });
  } else if (_hall.leagues.AreClosedByMistake()) {
    _league_booking.Book(now, [this] {
      _hall.leagues.Open();
      // The flag is true from the start of the server, so without this the opening would go
      // unannounced if no period had ended since.
      _are_leagues_open = false;  // players hear of it below
    });
  }
  if (!_are_leagues_open && _hall.leagues.AreOpen()) {
    _are_leagues_open = true;
    for (const auto& [player, client] : _players) {
      const bool has_league = _hall.world.players.Get(player).League > 0;
      // Players without a league only wait for the end of the break, which may have come early.
      has_league ? InformOfLeagues(*client) : client->Send(DescribeBreak(_hall.leagues));
    }
  }
  for (Table& table : _tables) table.Update();
  std::erase_if(_pauses, [now](const auto& pause) { return now >= pause.second; });
  // Has to come before the tables are erased, because it asks each table through its pointer. Both
  // lines use the same `now`, so a seat goes together with its table.
  std::erase_if(_seats, [now](const auto& seat) { return seat.second->IsForgotten(now); });
  std::erase_if(_tables, [now](const Table& table) { return table.IsForgotten(now); });
}

bool Lobby::SeatWithBot(int player) {
  if (!IsSearching(player)) return false;
  // Empties the search before seating, so the player no longer counts as searching once at the
  // table.
  const Guest guest = MakeGuest(player, std::exchange(_search, {})->Boosters);
  Seat(Table::Kind::Match, guest, MakeBot(_hall.world.random, static_cast<int>(guest.Info.Trophy)));
  return true;
}

void Lobby::PutBoard(int player, Core::Match3::Board board) {
  _hall.boards.insert_or_assign(player, std::move(board));
}

Guest Lobby::MakeGuest(int id, const ChosenBoosters& boosters) {
  const Player player = _hall.world.players.Get(id);
  Guest guest{.Boosters = Allow(id, boosters), .Client = Find(id)};
  guest.Info = {
      .UserId = id, .Name = player.Name, .Coins = player.Coins, .Trophy = player.Trophies};
  return guest;
}

/// Replaces each booster that the player doesn't own with the free one of its class.
ChosenBoosters Lobby::Allow(int player, const ChosenBoosters& wanted) {
  const std::vector<Stock> stocks = _hall.world.players.Boosters(player);
  const auto allow = [&](EBoosterType booster, bool is_of_class, EBoosterType free) {
    const bool is_owned =
        std::ranges::any_of(stocks, [&](const Stock& stock) { return stock.Booster == booster; });
    return is_of_class && is_owned ? booster : free;
  };
  // A booster that isn't owned or is of the wrong class becomes Ice for attack and Hammer for
  // score. The wish for a defence booster is ignored: it is Shield for everybody.
  return {allow(wanted.Attack, BoosterUtils::IsAttackBooster(wanted.Attack), FreeBoosters.Attack),
          allow(wanted.Score, BoosterUtils::IsScoreBooster(wanted.Score), FreeBoosters.Score),
          FreeBoosters.Defence};
}

void Lobby::Seat(Table::Kind kind, const Guest& first, const Guest& second) {
  // A list never moves its elements, so the pointers in `_seats` stay valid while other tables
  // come and go.
  Table& table = _tables.emplace_back(_hall, ++_last_table, kind, first, second);
  for (const Guest& guest : {first, second}) {
    if (guest.IsBot()) continue;
    const int player = static_cast<int>(guest.Info.UserId);
    _seats[player] = &table;
    EndChallenges(player, ChallengeErrors::FriendIsBusy);
  }
}

void Lobby::LeaveTable(int player) {
  if (Table* table = FindTable(player)) table->Lose(*table->PositionOf(player));
}

}  // namespace Glintara::Servers
