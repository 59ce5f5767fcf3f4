#pragma once

#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/runtime/lifetime.h"
#include "engine/runtime/task.h"
#include "engine/stage/objects/ref.h"
#include "framework/screens/continuous_task_runner.h"
#include "game/duel/booster_manager.h"
#include "game/duel/game_manager.h"
#include "game/match3/moves/board_commands_generator.h"
#include "game/protocol/connection/game_service.h"
#include "game/protocol/messages/match_responses.h"
#include "game/session/bot_player.h"
#include "game/session/match_view.h"
#include "game/session/turn_clock.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::Views::Game {

/// Leads through a match, from the moment in which its screen opens.
///
/// Whatever happens waits in one queue, in the order in which it came: the player's moves, what the
/// server says, the end of the time. Each is played out before the next one counts, so a rival's
/// turn ends after the last stone of their move has landed. The server decides when a turn begins
/// and ends. The client of the player on turn asks for it, and for a bot's turns, too.
class MatchFlow {
 public:
  MatchFlow(Data::GameManager& match, Data::BoosterManager& boosters, Data::UserDataModel& user,
            Network::GameService& server, MatchView& view);
  ~MatchFlow() { _life.End(); }
  MatchFlow(const MatchFlow&) = delete;

  void Start();
  /// Once a frame: the time of the turn may have run out.
  void CheckTime();

  /// The player has made a move or used a booster, and it has been resolved.
  void Play(const Core::Match3::PlayData& play);
  void SkipAttack();
  /// Whether the player can still end the turn without an attack.
  bool CanSkipAttack() const;
  /// The player gives the match up.
  void Leave();
  /// Asks the server for the state of the match, and opens the screen anew with it.
  Engine::Task<> FetchGameState();

  TurnClock& Time() { return _clock; }

  // For the tutorial, whose match follows a script and isn't started here.

  /// Takes a play of the player on turn into the match, and shows it. The clock stands still for
  /// `pause`. Fails when the log can't have happened in this match.
  Engine::Task<> PlayOut(std::vector<int> log, Engine::Seconds pause = {});
  void StartClock(Engine::Seconds time);

 private:
  static constexpr Engine::Seconds LongestSilence{8};

  /// What has happened in this turn.
  struct Turn {
    bool HasAskedForEnd = false;
    bool HasAskedForAttack = false;
    bool HasAttacked = false;
    bool HasSkippedAttack = false;
    bool HasBlocked = false;
    bool AwaitsBot = false;  // its play is on the way to the server and back
  };

  bool IsOnline() const { return !_match.IsSessionSinglePlay() && !_match.InTutorial(); }
  Data::PlayerBoosters& BoostersOf(bool is_mine) {
    return is_mine ? _boosters.Mine : _boosters.Theirs;
  }

  template <Network::Socket::Message Response>
  void Listen();
  void ForgetWhatWaits();
  /// Forgets what waits, and lets all further messages from the server wait.
  void Stop();
  /// Opens the screen anew with this state of the match. When there is none, a new connection leads
  /// the player out.
  void Reload(const Network::Socket::Response::GetGameStateResponse& answer);
  /// When nobody thinks, nothing moves and the server says nothing for a while, a message may have
  /// been lost.
  void WatchSilence();
  /// Asks the server for the state of the match, and goes on waiting if it is still the rival's
  /// turn to do something.
  Engine::Task<> LookForNews();

  Engine::Task<> Open();
  Engine::Task<> PlayOwn(Core::Match3::PlayData play);
  Engine::Task<> Handle(Network::Socket::Response::MoveResponse move);
  Engine::Task<> Handle(Network::Socket::Response::UseScoreBoosterResponse use);
  Engine::Task<> Handle(Network::Socket::Response::UseAttackBoosterResponse use);
  Engine::Task<> Handle(Network::Socket::Response::TurnStartResponse);
  Engine::Task<> Handle(Network::Socket::Response::AttackTurnStartResponse start);
  Engine::Task<> Handle(Network::Socket::Response::TurnEndResponse end);
  Engine::Task<> Handle(Network::Socket::Response::TieBreakerResponse);
  Engine::Task<> Handle(Network::Socket::Response::GameEndResponse end);
  Engine::Task<> Handle(Network::Socket::Response::LeaveTableResponse);

  void ShowResult();

  // These end when the player has seen something. If the match is left meanwhile, nothing that
  // follows them runs.

  Engine::Task<> Wait(Engine::Task<> seen);
  Engine::Task<> RemoveObstacles(std::optional<std::vector<int>> log);
  Engine::Task<> BlockAttack();

  void Log(std::string_view player, const Core::Match3::PlayData& play) const;
  void AskForTurn();
  /// Asks for the attack or the end of the turn, if it is time for that.
  Engine::Task<> GoOn();
  bool CanAttack() const;
  template <class Request>
  Engine::Task<> AskForChange();
  bool IsBotOnTurn() const;
  Engine::Task<> PlayForBot();

  Data::GameManager& _match;
  Data::BoosterManager& _boosters;
  Data::UserDataModel& _user;
  Network::GameService& _server;
  MatchView& _view;
  TurnClock _clock;
  Core::Match3::BoardCommandsGenerator _moves;
  BotPlayer _bot;

  Turn _turn;
  bool _is_clock_watched = false;
  /// When there was a last sign that the match goes on. Later than now while the rival is away, and
  /// none without a server.
  std::optional<Engine::Seconds> _last_sign;
  bool _has_ended = false;

  Qtr::Tasks::ContinuousTaskRunner _queue;
  Engine::Lifetime _listening;
  Engine::Life _life = Engine::Life::Begin();
};

}  // namespace Glintara::Views::Game
