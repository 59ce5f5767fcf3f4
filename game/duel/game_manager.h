#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <utility>

#include "core/files/preferences.h"
#include "core/results/result.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/current.h"
#include "engine/runtime/listeners.h"
#include "game/duel/game_data.h"
#include "game/duel/offline_matches.h"
#include "game/match3/tiles/level_builder.h"

namespace Glintara::Network::Socket::Response {
struct GameEndResponse;
struct JoinTableResponse;
struct StartGameResponse;
}  // namespace Glintara::Network::Socket::Response

namespace Glintara::Data {

/// The part of a message about a match that was missing or wrong.
enum class MatchDataError {
  ServerError,  // all of it: the server says that something went wrong
  Players,
  Board,
  Scores,
  SelectedBoosters,
  BoosterFillCounts,
  ActivationCosts,
  Times,
};

/// The match that is being played: whose turn it is, how much is left of it, and how it ended.
///
/// It follows the server's messages. One with missing or wrong parts is refused as a whole and
/// changes nothing.
class GameManager {
 public:
  using UpdateResult = Qorvel::Core::Util::Result<MatchDataError>;

  /// This preference says whether the last duel was won. It is missing after one that came to
  /// nothing.
  static constexpr auto HasWonKey = "HasWonKey";

  static GameManager& Current() { return *Engine::current<GameManager>; }

  GameManager(Engine::Clock& clock, Qorvel::Core::Util::Preferences& preferences)
      : _clock(clock), _preferences(preferences) {}

  /// Two players have found each other, one of them the user.
  UpdateResult Update(const Network::Socket::Response::JoinTableResponse& response,
                      std::int64_t user_id);
  /// Their match begins.
  UpdateResult Update(const Network::Socket::Response::StartGameResponse& response);
  /// A match that was interrupted goes on.
  UpdateResult Update(const Network::Socket::Response::ReconnectData& match, std::int64_t user_id);
  /// The match is over. Only the first message about it counts. The last moves may still be shown:
  /// its scores wait for `TakeFinalScores`.
  void Update(const Network::Socket::Response::GameEndResponse& response);

  void SetSessionAsTutorial();
  void SetSessionAsSoftTutorial(const Network::Socket::Response::PlayerInfo& user);
  UpdateResult SetSessionAsSinglePlay(const Views::Game::GameDebugData& debug_data);
  /// The set-up of the last single play, which starts again when the player leaves it.
  const Views::Game::GameDebugData& DebugData() const { return _debug_data; }

  /// The same two players start anew; the server's start message follows.
  void Rematch();
  /// Ends the match on this side. The server will say who has won.
  void EndGame() { _state.IsGameOver = true; }
  void EndTutorial();
  /// Leaves the scripted duel behind. Does nothing in any other match.
  void CompleteTutorial();
  /// The listener hears of the end of the scripted duel, but not of the pages that some new players
  /// read instead.
  Engine::Handle OnTutorialCompleted(std::function<void()> listener) {
    return _tutorial_completed.Add(std::move(listener));
  }

  const GameData& Data() const { return _data; }
  void SetMyScore(int score) { _data.Scores[_data.MyPosition] = score; }
  void SetTheirScore(int score) { _data.Scores[_data.TheirPosition()] = score; }
  /// The server knows them best: a move may have come too late for it, or for this client.
  void TakeFinalScores() { _data.Scores = _state.FinalScores.value_or(_data.Scores); }

  bool HasBoard() const { return _board.has_value(); }
  /// Only to be called while there is a match.
  Core::Match3::Board& Board() { return *_board; }
  const Core::Match3::Board& Board() const { return *_board; }
  std::int64_t GameId() const { return _game_id; }
  std::int64_t TableId() const { return _table_id; }

  bool IsGameOver() const { return _state.IsGameOver; }
  /// The server has said who has won.
  bool IsDecided() const { return _state.IsDecided; }
  bool HasWon() const { return _state.HasWon; }
  /// Whether the match was played to its end, and the loser had nearly as many points as the
  /// winner.
  bool WasClose() const;
  bool IsSessionSinglePlay() const { return _state.Kind == Session::SinglePlay; }
  /// Whether this is a new player's first match: one that follows a script, or one that only lies
  /// still behind the pages with the rules.
  bool InTutorial() const { return IsScripted() || IsSoftTutorial(); }
  bool IsScripted() const { return _state.Kind == Session::Tutorial; }
  bool IsSoftTutorial() const { return _state.Kind == Session::SoftTutorial; }
  bool IsRivalBot() const { return _data.TheirPlayerInfo().UserId < 0; }
  /// Whether the match begins now, and with the user.
  bool UserStartsFirst() const {
    return _data.CurrentTurn == 0 && _data.TurnPosition == 0 && _data.MyPosition == 0;
  }

  /// A round is one turn of each player.
  int CurrentRound() const { return _data.CurrentTurn / GameData::PlayerCount; }
  int TotalRoundCount() const { return _data.TotalTurnCount / GameData::PlayerCount; }
  bool IsLastRound() const { return TotalRoundCount() == CurrentRound() + 1; }
  bool IsLastTurn() const { return _data.TotalTurnCount == _data.CurrentTurn + 1; }
  bool IsMyTurn() const { return _data.TurnPosition == _data.MyPosition; }
  bool HasMoves() const { return IsSessionSinglePlay() || _data.RemainingMoves > 0; }

  void ChangeTurn();
  /// True after any change of turn since the first round, until it is consumed.
  bool IsNewRound() const { return _state.IsNewRound; }
  void ConsumeNewRound() { _state.IsNewRound = false; }
  void IncreaseCurrentRound() { _data.CurrentTurn += GameData::PlayerCount; }
  void DecreaseCurrentRound();
  void ConsumeMove();
  void AddExtraMove();
  void SetTurnAsStarted(bool is_started) { _data.IsTurnStarted = is_started; }
  void SetAttackTurnAsStarted(bool is_started) { _data.IsAttackTurnStarted = is_started; }

  /// When the turn ends in which the match was loaded. None when it has no time limit.
  std::optional<Engine::Seconds> TurnEndsAt() const { return _state.TurnEndsAt; }

  /// How long the game screen waits before it opens, and whether it shows its intro.
  Engine::Seconds StartDelay() const { return _state.StartDelay; }
  void SetStartDelay(Engine::Seconds delay) { _state.StartDelay = delay; }
  bool UIIntroEnabled() const { return _state.UIIntroEnabled; }
  void SetUIIntroEnabled(bool is_enabled) { _state.UIIntroEnabled = is_enabled; }

  bool DidPlayerLeaveTable() const { return _state.DidPlayerLeaveTable; }
  void SetDidPlayerLeaveTable(bool did_leave) { _state.DidPlayerLeaveTable = did_leave; }
  bool DidEnemyLeaveTable() const { return _state.DidEnemyLeaveTable; }
  void SetDidEnemyLeaveTable(bool did_leave) { _state.DidEnemyLeaveTable = did_leave; }

 private:
  enum class Session { Online, SinglePlay, Tutorial, SoftTutorial };

  /// What begins anew with each match.
  struct State {
    Session Kind = Session::Online;
    bool IsGameOver = false;
    bool IsDecided = false;
    bool HasWon = false;
    std::optional<GameData::PerPlayer<int>> FinalScores;
    bool WasGivenUp = false;
    bool DidPlayerLeaveTable = false;
    bool DidEnemyLeaveTable = false;
    int FirstRound = -1;  // since the match was loaded
    bool IsNewRound = false;
    std::optional<Engine::Seconds> TurnEndsAt;
    Engine::Seconds StartDelay{0};
    bool UIIntroEnabled = true;
  };

  void Reset(GameData data);
  void Load(Config::OfflineMatch match, Session session);
  void Begin();

  Engine::Clock& _clock;
  Qorvel::Core::Util::Preferences& _preferences;
  GameData _data;
  std::optional<Core::Match3::Board> _board;
  Views::Game::GameDebugData _debug_data;
  std::int64_t _game_id = 0;
  std::int64_t _table_id = 0;
  State _state;
  Engine::Listeners<> _tutorial_completed;
  Engine::MakeCurrent<GameManager> _current{*this};
};

}  // namespace Glintara::Data
