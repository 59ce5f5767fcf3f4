#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "backend/duels/connection.h"
#include "backend/duels/duel.h"
#include "backend/duels/hall.h"
#include "backend/duels/prizes.h"
#include "backend/duels/refusal.h"
#include "backend/duels/retry.h"
#include "game/protocol/messages/messages.h"

namespace Glintara::Servers {

/// A player or a bot at a table.
struct Guest {
  Network::Socket::Response::PlayerInfo Info;
  Data::ChosenBoosters Boosters;
  /// None for a bot, and while the player has lost the connection.
  Connection* Client = nullptr;
  bool HasChosenBoosters = false;
  bool WantsToPlay = false;

  /// A bot has no client: the rival's client plays for it.
  bool IsBot() const { return Info.UserId < 0; }
  bool IsAway() const { return !IsBot() && !Client; }
};

/// Two players, their match, and then perhaps a rematch. It relays what they play, keeps the time,
/// and waits for those who have lost the connection.
class Table {
 public:
  enum class Kind { Match, Challenge };

  Table(Hall& hall, std::int64_t id, Kind kind, const Guest& first, const Guest& second);
  Table(const Table&) = delete;

  bool IsPlaying() const { return _duel.has_value(); }
  /// The match is over, even if that isn't booked yet.
  bool IsDecided() const { return !IsPlaying() || _end; }
  /// Somebody has left the table, and nobody can play at it any more.
  bool IsClosed() const { return _is_closed; }
  /// The table is closed, and no request that was sent before can still arrive.
  bool IsForgotten(Engine::Seconds now) const {
    return _is_closed && now >= _closed_at + Connection::LongestSilence;
  }
  /// Both are still choosing the boosters for their first match.
  bool IsNew() const { return !IsPlaying() && !_has_played; }
  /// The player's position, 0 or 1. None for somebody who doesn't sit here.
  std::optional<int> PositionOf(int player) const;

  /// What the screen of the match needs to know when it opens anew. The player gets it in an
  /// answer, and then `Resume` says whether the match waits for the rival.
  Network::Socket::Response::ReconnectData Describe() const;
  void Resume(int position);

  void Leave(int position);
  /// The player has lost the connection, or has a new one.
  void Lose(int position);
  void Return(int position, Connection& client);

  void Choose(int position, const Data::ChosenBoosters& boosters);
  void AskForRematch(int position);

  // Requests during a match. Against a bot, each one counts for the position whose turn it is.

  Outcome Do(int position, const Network::Socket::Request::TurnStartRequest& request);
  Outcome Do(int position, const Network::Socket::Request::MoveRequest& request);
  Outcome Do(int position, const Network::Socket::Request::UseScoreBoosterRequest& request);
  Outcome Do(int position, const Network::Socket::Request::AttackTurnStartRequest& request);
  Outcome Do(int position, const Network::Socket::Request::UseAttackBoosterRequest& request);
  Outcome Do(int position, const Network::Socket::Request::TurnEndRequest& request);

  /// Does what has become due.
  void Update();

 private:
  static constexpr int Positions[] = {0, 1};

  bool HasBot() const { return _guests[1].IsBot(); }
  /// The position whose client has to be connected for the match to go on.
  int AwaitedPosition() const { return HasBot() ? 0 : _duel->TurnPosition(); }
  Outcome CheckTurn(int position) const;
  template <class Play>
  Outcome Take(int position, const Play& play);

  template <class Message>
  void Tell(const Message& message) {
    for (const Guest& guest : _guests) Tell(guest, message);
  }
  template <class Message>
  static void Tell(const Guest& guest, const Message& message) {
    if (guest.Client) guest.Client->Send(message);
  }
  template <class Message>
  void Relay(int mover, Message message);

  void Join();
  void StartWhenReady();
  void Start();
  void GoOn();
  void BeginTurn();
  void StartClock(int time);
  void ProlongTurn(Engine::Seconds time);
  Engine::Seconds RemainingTime() const;
  /// Gives a silent client more time: the player may still be watching this play.
  void NotePlay();
  void CheckSilence();
  void Remind();
  void WaitForAwaited();
  void TellOfWait(int position);
  void End(int winner, bool somebody_leaves = false);
  void BookEnd();
  void TellOf(const Prize& prize, const Guest& guest, bool has_won);
  void Close();

  Engine::Seconds Now() const { return _hall.world.clock.RealTime(); }

  Hall& _hall;
  const std::int64_t _id;
  const Kind _kind;
  std::array<Guest, 2> _guests;
  std::optional<Duel> _duel;
  std::int64_t _game_id = 0;
  bool _has_played = false;
  bool _is_closed = false;
  Engine::Seconds _closed_at{0};

  Engine::Seconds _turn_ends_at{0};
  /// When the rival can have watched all plays.
  Engine::Seconds _watched_at{0};
  /// When the server ends a silent player's turn, or begins it for them. Without a match: when it
  /// no longer waits for players who choose their boosters, or think about a rematch.
  Engine::Seconds _silence_ends_at{0};
  /// When it ends the turn, whatever the player does.
  Engine::Seconds _latest_end{0};
  /// For how long the match still waits for lost players in this turn.
  Engine::Seconds _patience{0};
  /// When a lost player for whom the match waits has to be back. None while it waits for nobody.
  std::optional<Engine::Seconds> _lost_at;

  /// How the match has ended, until it is booked.
  struct Ending {
    int Winner;
    bool SomebodyLeaves;
  };
  std::optional<Ending> _end;
  Retry _booking;
};

}  // namespace Glintara::Servers
