/*
 * Keeps the state of the current match and changes it when the server sends a message, an offline
 * match is loaded or a turn passes. Messages that set up a match are read into a local GameData,
 * which replaces _data only after the last check, so a refused one leaves the match as it was.
 * Reset swaps in new data and clears _state, and Begin then notes the first round and the end of
 * the turn, so it has to come after Reset. The final scores are held apart from the shown ones
 * until they are asked for.
 */
#include "game/duel/game_manager.h"

#include <algorithm>
#include <chrono>
#include <vector>

#include "core/text/text.h"
#include "engine/runtime/console.h"
#include "game/protocol/messages/match_responses.h"

namespace Glintara::Data {

namespace {

using Core::Match3::Board;
using Core::Match3::MeterCounts;
using Network::Socket::Response::PlayerInfo;
using Qorvel::Core::Util::Fail;
using Qorvel::Core::Util::Failure;
using Qorvel::Core::Util::Result;

/// Ignores a message that the match can't use, and writes the reason to the log.
Failure<MatchDataError> Refuse(MatchDataError error) {
  Engine::Console::Error(Qorvel::Core::Format("[GameManager]::Update Refused: {0}", error));
  // The failure carries no value type, so functions with different Result types can all return it.
  return Fail(error);
}

/// The two players, and which of them is the user.
Result<GameData, MatchDataError> ReadPlayers(
    const std::optional<std::vector<PlayerInfo>>& all_players, std::int64_t user_id) {
  const auto players = all_players.value_or(std::vector<PlayerInfo>());
  // With equal ids, the search below couldn't tell which of the two is the user.
  if (players.size() != GameData::PlayerCount || players[0].UserId == players[1].UserId) {
    return Refuse(MatchDataError::Players);
  }
  const auto me = std::ranges::find(players, user_id, &PlayerInfo::UserId);
  if (me == players.end()) return Refuse(MatchDataError::Players);
  // The index in the list is the position: if the user comes second, MyPosition is 1 and
  // TheirPosition() gives 0.
  return GameData{.Players = {players[0], players[1]},
                  .MyPosition = static_cast<int>(me - players.begin())};
}

/// Three values for each player: boosters, or stones in the three meters.
template <class Three, class T>
Result<GameData::PerPlayer<Three>, MatchDataError> ReadThrees(
    const std::optional<std::vector<std::vector<T>>>& lists, MatchDataError error) {
  GameData::PerPlayer<Three> threes;
  // Longer lists pass; whatever lies beyond the first two players, or beyond three values for
  // each, is ignored.
  if (!lists || lists->size() < threes.size()) return Refuse(error);
  for (std::size_t position = 0; position < threes.size(); ++position) {
    const std::vector<T>& list = (*lists)[position];
    if (list.size() < 3) return Refuse(error);
    threes[position] = {list[0], list[1], list[2]};
  }
  return threes;
}

/// What the server says both when a match begins and when it goes on. Returns the board.
template <class Message>
Result<Board, MatchDataError> ReadMatch(const Message& match, GameData& data) {
  data.SelectedBoosters =
      TRY(ReadThrees<ChosenBoosters>(match.SelectedBoosters, MatchDataError::SelectedBoosters));
  data.ActivationCosts =
      TRY(ReadThrees<MeterCounts>(match.ActivationCosts, MatchDataError::ActivationCosts));
  // Testing the smaller one covers both times: a single negative value is enough to refuse, while
  // 0 passes.
  if (std::min(match.TurnTime, match.AttackTurnTime) < 0) return Refuse(MatchDataError::Times);
  data.TurnTime = Engine::Seconds(match.TurnTime);
  data.AttackTurnTime = Engine::Seconds(match.AttackTurnTime);
  data.TotalTurnCount = match.TotalTurnCount;
  data.ScoreMultiplier = match.ScoreMultiplier;
  data.ColorWeights = Core::Match3::LevelBuilder::ColorWeights(match.Weights);
  std::optional<Board> board;
  if (match.Board) board = Core::Match3::LevelBuilder::Build(*match.Board, data.ColorWeights);
  // Reached both when the message has no board and when none could be built from it.
  if (!board) return Refuse(MatchDataError::Board);
  return *std::move(board);
}

}  // namespace

GameManager::UpdateResult GameManager::Update(
    const Network::Socket::Response::JoinTableResponse& response, std::int64_t user_id) {
  if (!response.IsSuccessful()) return Refuse(MatchDataError::ServerError);
  GameData data = TRY(ReadPlayers(response.Players, user_id));
  data.RematchTime = Engine::Seconds(response.RematchTimeInSeconds);
  Reset(std::move(data));
  _table_id = response.TableId;
  return UpdateResult::Success();
}

GameManager::UpdateResult GameManager::Update(
    const Network::Socket::Response::StartGameResponse& response) {
  if (!response.IsSuccessful()) return Refuse(MatchDataError::ServerError);
  // Starts from a copy, because the players, the user's position and the rematch time aren't read
  // from this message. _state isn't cleared here either: the join message or Rematch has done
  // that.
  GameData data = _data;
  // This is the last step that can refuse, and no member has changed before it.
  _board = TRY(ReadMatch(response, data));
  data.TurnPosition = response.StartingPosition;
  data.MovesPerTurn = response.TurnsPerUser;
  data.RemainingMoves = response.TurnsPerUser;
  data.RemainingTurnTime = data.TurnTime;
  _data = std::move(data);
  _game_id = response.GameId;
  Begin();
  _preferences.SetBool(HasWonKey, false);  // whoever gives up may never hear of the result
  return UpdateResult::Success();
}

GameManager::UpdateResult GameManager::Update(const Network::Socket::Response::ReconnectData& match,
                                              std::int64_t user_id) {
  GameData data = TRY(ReadPlayers(match.Players, user_id));
  if (!match.Scores || match.Scores->size() < GameData::PlayerCount) {
    return Refuse(MatchDataError::Scores);
  }
  data.Scores = {(*match.Scores)[0], (*match.Scores)[1]};
  data.BoosterFillCounts =
      TRY(ReadThrees<MeterCounts>(match.BoosterFillCounts, MatchDataError::BoosterFillCounts));
  if (match.RemainingTurnTime < 0) return Refuse(MatchDataError::Times);
  data.RemainingTurnTime = Engine::Seconds(match.RemainingTurnTime);
  _board = TRY(ReadMatch(match, data));
  data.TurnPosition = match.TurnPosition;
  data.CurrentTurn = match.CurrentTurn;
  data.MovesPerTurn = match.MovesPerTurn;
  data.RemainingMoves = match.RemainingMoveCount;
  data.IsTurnStarted = match.IsTurnStarted;
  data.IsAttackTurnStarted = match.IsAttackTurnStarted;
  Reset(std::move(data));
  _game_id = match.GameId;
  _table_id = match.TableId;
  Begin();
  // Has to follow Reset, which turns the intro on again.
  _state.UIIntroEnabled = false;
  return UpdateResult::Success();
}

void GameManager::Update(const Network::Socket::Response::GameEndResponse& response) {
  // The exchange marks the match as decided and tells whether it already was. A failed response
  // returns before the exchange, so a later good one still counts.
  if (!response.IsSuccessful() || std::exchange(_state.IsDecided, true)) return;
  _state.IsGameOver = true;
  _state.WasGivenUp = _state.DidPlayerLeaveTable;
  if (const auto& scores = response.Scores; scores && scores->size() >= GameData::PlayerCount) {
    _state.FinalScores = {(*scores)[0], (*scores)[1]};
  }
  _state.HasWon = response.Winner == _data.MyPosition;
  _preferences.SetBool(HasWonKey, _state.HasWon);
}

bool GameManager::WasClose() const {
  const auto [fewer, more] = std::minmax(_data.Scores[0], _data.Scores[1]);
  // The loser needs at least 80 percent of the winner's points: 80 to 100 gives 400 >= 400 and is
  // close, 79 gives 395 and isn't. A match without points never is. The scores compared are those
  // in _data, so the server's count only after TakeFinalScores.
  return _state.IsDecided && !_state.WasGivenUp && more > 0 && fewer * 5 >= more * 4;
}

void GameManager::SetSessionAsTutorial() {
  Load(Config::TutorialMatch(), Session::Tutorial);
  Begin();
}

void GameManager::SetSessionAsSoftTutorial(const PlayerInfo& user) {
  Load(Config::SoftTutorialMatch(user), Session::SoftTutorial);
  Begin();
}

GameManager::UpdateResult GameManager::SetSessionAsSinglePlay(
    const Views::Game::GameDebugData& debug_data) {
  const auto seed = static_cast<std::uint32_t>(Engine::UnixMilliseconds(_clock.UtcNow()) / 1000);
  std::optional<Config::OfflineMatch> match = Config::TestMatch(debug_data, seed);
  if (!match) return Fail(MatchDataError::Board);
  // Begin isn't called for a single play, so TurnEndsAt stays empty and the turn has no time
  // limit.
  Load(*std::move(match), Session::SinglePlay);
  _debug_data = debug_data;
  return UpdateResult::Success();
}

// Leaves the board and the ids alone, so callers have to replace or clear those themselves.
void GameManager::Reset(GameData data) {
  _data = std::move(data);
  _state = {};
}

void GameManager::Load(Config::OfflineMatch match, Session session) {
  Reset(std::move(match.Game));
  // Set after Reset, which puts the kind back to Online.
  _state.Kind = session;
  _board = std::move(match.Board);
}

void GameManager::Begin() {
  _state.FirstRound = CurrentRound();
  _state.TurnEndsAt = _clock.RealTime() + _data.RemainingTurnTime;
}

void GameManager::Rematch() {
  GameData data = _data;
  data.CurrentTurn = 0;
  data.IsTurnStarted = false;
  data.IsAttackTurnStarted = false;
  data.Scores = {};
  data.BoosterFillCounts = {};
  // The fresh _state also clears IsDecided; otherwise the message about the end of the rematch
  // would be ignored.
  Reset(std::move(data));
}

void GameManager::EndTutorial() {
  _state.IsGameOver = true;
  _state.HasWon = true;
}

void GameManager::CompleteTutorial() {
  if (!IsScripted()) return;
  // Called before the reset, so listeners can still read the match. The reset makes the session
  // Online, so a second call does nothing.
  _tutorial_completed.Call();
  Reset({});
  _board.reset();
}

void GameManager::ChangeTurn() {
  _data.IsTurnStarted = false;
  _data.IsAttackTurnStarted = false;
  _data.TurnPosition = (_data.TurnPosition + 1) % GameData::PlayerCount;
  ++_data.CurrentTurn;
  _data.RemainingMoves = _data.MovesPerTurn;
  // In a match begun at turn 0, the first change leads to turn 1, still round 0, and the second to
  // turn 2, round 1, which sets the flag. Later changes set it again.
  if (CurrentRound() != _state.FirstRound) _state.IsNewRound = true;
}

void GameManager::DecreaseCurrentRound() {
  // Takes back one turn of each player, so the count still fits whose turn it is: turn 3 becomes
  // 1, while turn 1, in round 0, stays.
  if (CurrentRound() > 0) _data.CurrentTurn -= GameData::PlayerCount;
}

void GameManager::ConsumeMove() {
  if (_data.RemainingMoves > 0) --_data.RemainingMoves;
}

void GameManager::AddExtraMove() {
  // Capped at the allowance of a turn: with 2 moves per turn, 1 left becomes 2, and 2 stays 2.
  if (_data.RemainingMoves < _data.MovesPerTurn) ++_data.RemainingMoves;
}

}  // namespace Glintara::Data
