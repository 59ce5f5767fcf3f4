/*
 * Runs a match from its opening to its result. Own plays and most server messages become tasks in
 * one queue, so each is shown to its end before the next one changes the match. PlayOut applies a
 * command log to the match and shows it, GoOn decides whether the turn continues, becomes an
 * attack or ends, and PlayForBot makes the bot's next move. They share _turn, which holds what was
 * done and asked for in this turn, and _life, which tells waiting work that it is outdated. Call
 * Start once, then CheckTime again and again, or neither the end of the time nor silence is
 * noticed.
 */
#include "game/session/match_flow.h"

#include <algorithm>
#include <chrono>
#include <stdexcept>
#include <variant>

#include "core/text/text.h"
#include "engine/runtime/random.h"
#include "engine/runtime/waits.h"
#include "game/match3/moves/board_command_reader.h"
#include "game/match3/moves/booster_type.h"
#include "game/protocol/messages/requests.h"
#include "game/session/send_play.h"
#include "game/shell/signals/scene_signals.h"
#include "game/tracking/match_counts.h"
#include "game/tracking/match_tracking.h"

namespace Glintara::Views::Game {

using namespace Engine;
using namespace Core::Match3;
using namespace Network::Socket::Request;
using namespace Network::Socket::Response;
using namespace Tracking;
using namespace std::chrono_literals;
using Qorvel::Core::Format;
using Qtr::Systems::Logging::QtrLogger;

namespace {

/// How long the clock stands still for a booster: never longer than for the longest one.
Seconds PauseFor(int milliseconds) {
  return std::chrono::milliseconds(std::clamp(milliseconds, 0, LongestBooster));
}

/// What a command log does in this match. Throws when it can't have happened there.
std::pair<std::vector<BoardCommand>, ReplayedPlay> Resolve(const std::vector<int>& log,
                                                           const Data::GameManager& match,
                                                           const MeterCounts& room) {
  // Unwraps a result or throws. In a queued task, the exception leads to FetchGameState, which
  // Start sets as the queue's handler.
  const auto read = [](const auto& result) {
    if (result.IsSuccessful()) return result.SuccessValue();
    throw std::runtime_error("The moves can't be played: " + result.ErrorValue());
  };
  auto commands = read(ReadBoardCommands(log));
  Replay replay(match.Data().ScoreMultiplier, room);
  // A log that begins with a match is the rest of the last play.
  const bool is_rest = !commands.empty() && std::holds_alternative<MatchResult>(commands.front());
  auto play = read(replay.Run(match.Board(), commands, is_rest));
  return {std::move(commands), std::move(play)};
}

}  // namespace

MatchFlow::MatchFlow(Data::GameManager& match, Data::BoosterManager& boosters,
                     Data::UserDataModel& user, Network::GameService& server, MatchView& view)
    : _match(match),
      _boosters(boosters),
      _user(user),
      _server(server),
      _view(view),
      _clock(match),
      _moves(match.Board(),
             {.ColorWeights = match.Data().ColorWeights,
              .ScoreMultiplier = match.Data().ScoreMultiplier,
              .MeterSizes = match.Data().ActivationCosts.at(match.Data().TheirPosition())},
             Clock::Current(), Random::Current()),
      _bot(match, boosters, _moves, user.GameCount()) {
  _boosters.Update(match.Data());
}

void MatchFlow::Start() {
  _listening += _queue.OnException([this] { FetchGameState(); });
  // Queued before anything is listened to, so the messages are handled after the opening.
  _queue.AddTask([this] { return Open(); });
  if (!IsOnline()) return;
  Listen<MoveResponse>();
  Listen<UseScoreBoosterResponse>();
  Listen<UseAttackBoosterResponse>();
  Listen<TurnStartResponse>();
  Listen<AttackTurnStartResponse>();
  Listen<TurnEndResponse>();
  Listen<TieBreakerResponse>();
  Listen<GameEndResponse>();
  Listen<LeaveTableResponse>();
  _listening += _server.OnDisconnected([this](auto) {
    Stop();
    _view.ShowConnectionLost();
  });
  _listening += _server.RegisterForResponse<OpponentDisconnectedResponse>(
      [this](const OpponentDisconnectedResponse& away) {
        if (_match.IsRivalBot()) return;  // a bot never loses its connection
        const Seconds time_to_come_back(away.TechnicalLossTimerInSeconds);
        _view.ShowRivalAway(time_to_come_back);
        // The sign lies in the future, so the silence counts only from the end of that time. With
        // 30 s to come back at second 100, it counts from 130.
        _last_sign = Clock::Current().Time() + time_to_come_back;
      });
  _listening += _server.RegisterForResponse<OpponentReconnectedResponse>([this](const auto&) {
    _view.ShowRivalBack();
    _last_sign = Clock::Current().Time();
  });
  // Known at once: the result doesn't wait for the queue when the match is loaded anew.
  _listening += _server.RegisterForResponse<LeaveTableResponse>([this](const auto& end) {
    // The same message comes whoever has left. If it wasn't this player, it was the rival.
    if (end.IsSuccessful()) _match.SetDidEnemyLeaveTable(!_match.DidPlayerLeaveTable());
  });
  _last_sign = Clock::Current().Time();
  // Comes after the listeners are registered, so that they get the messages it brings.
  _server.CatchUp();
  if (!_server.IsLoggedIn()) FetchGameState();  // stops the match: the login opens it anew
}

template <Network::Socket::Message Response>
void MatchFlow::Listen() {
  _listening += _server.RegisterForResponse<Response>([this](const Response& response) {
    // The response is copied into the task, as the task may run long after this call.
    _queue.AddTask([this, response]() -> Task<> {
      if (response.IsSuccessful()) return Handle(response);
      if (_has_ended) return Task<>::Done();
      // After an error in the match, a player who wants to leave may do so at once.
      if (_match.DidPlayerLeaveTable()) {
        _view.ChangeScene(Scenes::Lobby);
        return Task<>::Done();
      }
      return FetchGameState();
    });
  });
}

// Ends the current life, so that tasks in the middle of a wait give up, and begins a new one for
// what comes later. The queue alone can't do this for requests that run outside of it.
void MatchFlow::ForgetWhatWaits() {
  _life.End();
  _life = Life::Begin();
  _queue.Clear();
  _is_clock_watched = false;
}

// The queue stays paused, so messages that still arrive aren't played. Leave resumes it.
void MatchFlow::Stop() {
  ForgetWhatWaits();
  _queue.Pause();
}

Task<> MatchFlow::FetchGameState() {
  if (!IsOnline() || _match.IsGameOver() || _match.DidPlayerLeaveTable()) co_return;
  Stop();
  _view.ShowConnectionLost();
  // Without a login, the player has to sign in again, which leads back to the match.
  if (!_server.IsLoggedIn()) co_return;
  // Taken after Stop, which has just replaced the life. If another Stop comes during the request,
  // the answer is dropped.
  const Life life = _life;
  const auto answer = co_await _server.Ask<GetGameStateResponse>(GetGameStateRequest());
  if (!life.IsOver() && answer) Reload(*answer);
}

// Takes over the server's state and opens the scene anew with it. If the state is absent or
// doesn't fit the match, it reconnects instead.
void MatchFlow::Reload(const GetGameStateResponse& answer) {
  if (_match.IsDecided()) return ShowResult();  // it has ended meanwhile
  const auto& state = answer.GameState;
  if (!state || !_match.Update(*state, _user.UserId()).IsSuccessful()) return _server.Reconnect();
  Stop();
  // This flow must not react to messages any more, as the new scene handles them.
  _listening.Clear();
  _view.ChangeScene(Scenes::Game);
}

void MatchFlow::WatchSilence() {
  if (!_last_sign || _has_ended || !_server.IsLoggedIn()) return;
  const Seconds now = Clock::Current().Time();
  // Silence is normal while a player or the bot may still think. After the bot's play was sent, an
  // answer is due, so that doesn't count as thinking.
  const bool is_somebody_thinking = _is_clock_watched && !_turn.AwaitsBot && !_clock.IsTimeUp();
  // The later of the two is kept, so that a sign in the future, set for an absent rival, isn't
  // brought forward.
  if (is_somebody_thinking || !_queue.IsFree()) _last_sign = std::max(*_last_sign, now);
  if (now - *_last_sign < LongestSilence) return;
  // Without this, each further call would ask again at once.
  _last_sign = now;
  LookForNews();
}

Task<> MatchFlow::LookForNews() {
  const Life life = _life;
  const auto answer = co_await _server.Ask<GetGameStateResponse>(GetGameStateRequest());
  // A busy queue means that the news has arrived by itself meanwhile.
  if (life.IsOver() || !answer || !_queue.IsFree()) co_return;
  const Data::GameData& seen = _match.Data();
  const auto& now = answer->GameState;
  // A human rival who is merely slow is no reason to reload: the server reports the same turn in
  // the same phase as here. If it reports turn 6 while turn 5 is shown, messages were missed and
  // the match is reloaded.
  const bool is_rival_slow = now && !_match.IsMyTurn() && !_match.IsRivalBot() &&
                             now->CurrentTurn == seen.CurrentTurn &&
                             now->IsTurnStarted == seen.IsTurnStarted &&
                             now->IsAttackTurnStarted == seen.IsAttackTurnStarted;
  if (!is_rival_slow) Reload(*answer);
}

Task<> MatchFlow::Open() {
  co_await Wait(_view.Open());
  // A match can be opened in the middle of a turn, so these flags come from its data.
  _turn.HasAskedForAttack = _match.Data().IsAttackTurnStarted;
  _is_clock_watched = _match.Data().IsTurnStarted;
  _view.LetPlayerMove();
  if (!IsOnline()) co_return;
  // AskForTurn acts only on a turn that hasn't started, GoOn and PlayForBot only on one that has.
  // So all three can be called in either case.
  AskForTurn();
  co_await GoOn();
  co_await PlayForBot();
}

// The player's moves.

void MatchFlow::Play(const PlayData& play) {
  if (_turn.HasAskedForEnd) return;  // the queue stays free, and the server's silence is noticed
  Log("User", play);
  // Set before the play is queued, so that CanSkipAttack is false from now on.
  if (BoosterUtils::IsAttackBooster(play.UsedBoosterType)) _turn.HasAttacked = true;
  _queue.AddTask([this, play] { return PlayOwn(play); });
}

Task<> MatchFlow::PlayOwn(PlayData play) {
  // The turn may have ended before this play had its turn in the queue.
  if (!_match.IsMyTurn() || _match.IsGameOver() || _turn.HasAskedForEnd) co_return;
  // Sent first and then played without waiting for the answer, which brings no log for own plays.
  if (IsOnline()) SendPlay(_server, play);
  _bot.Learn(play);
  if (!play.Moves.empty()) {
    const bool is_move = play.UsedBoosterType == EBoosterType::None;
    MatchCounts::CountMyMove(is_move && play.IsValid, play.HasExtraMove, play.Score);
  }
  co_await PlayOut(std::move(play.Moves), PauseFor(play.TotalTime));
  const bool is_attack = BoosterUtils::IsAttackBooster(play.UsedBoosterType);
  // The block is shown at once. When the server reports it as well, BlockAttack does nothing the
  // second time.
  if (is_attack && _boosters.Theirs.CanUse(EBoosterType::Shield)) co_await BlockAttack();
  co_await GoOn();
  if (!_turn.HasAskedForEnd) _view.LetPlayerMove();
}

// The flag counts at once, but the turn ends only after the plays that are still in the queue.
void MatchFlow::SkipAttack() {
  _turn.HasSkippedAttack = true;
  _queue.AddTask([this] { return GoOn(); });
}

bool MatchFlow::CanSkipAttack() const {
  return IsOnline() && _match.IsMyTurn() && !_match.IsGameOver() &&
         _match.Data().IsAttackTurnStarted && !_turn.HasAttacked && !_turn.HasSkippedAttack &&
         !_turn.HasAskedForEnd;
}

void MatchFlow::Leave() {
  if (_match.IsDecided()) return ShowResult();
  if (!IsOnline() || _match.IsGameOver()) return _view.ChangeScene(Scenes::Lobby);
  ForgetWhatWaits();
  _queue.Resume();  // the answer also counts while the match is loaded anew
  // Must be set before the request: the listener in Start tells by it who has left, and
  // FetchGameState then no longer stops the match.
  _match.SetDidPlayerLeaveTable(true);
  GameEndTrackingHelper::SetGameEndResult(GameEndTrackingHelper::GameEndResultLeave);
  _server.Ask<LeaveTableResponse>(LeaveTableRequest());
}

void MatchFlow::Log(std::string_view player, const PlayData& play) const {
  QtrLogger::Info(
      Format("[{0}] Current Board: [{1}] {2}", player, _match.Board().ToString(), play.ToString()));
}

// Messages from the server. The player's own plays come back without their logs.

Task<> MatchFlow::Handle(MoveResponse move) {
  if (!move.MoveData) co_return;
  _turn.AwaitsBot = false;
  MatchCounts::CountTheirMove(move.IsValid, move.Score);
  co_await PlayOut(*std::move(move.MoveData));
  // For a human rival, neither this nor PlayForBot does anything, as the rival's own messages move
  // the match on.
  co_await GoOn();
  co_await PlayForBot();
}

Task<> MatchFlow::Handle(UseScoreBoosterResponse use) {
  if (!use.MoveData) co_return MatchCounts::CountMyScoreBooster();
  MatchCounts::CountTheirScoreBooster(use.Score);
  _turn.AwaitsBot = false;
  co_await PlayOut(*std::move(use.MoveData), PauseFor(use.DelayTimeInMilliseconds));
  co_await GoOn();
  co_await PlayForBot();
}

Task<> MatchFlow::Handle(UseAttackBoosterResponse use) {
  // Also set for the rival's attacks, so that GoOn below ends a bot's turn after its attack.
  _turn.HasAttacked = true;
  MatchCounts::CountAttackBooster(!use.MoveData, use.IsBlocked);
  if (use.MoveData) {
    _turn.AwaitsBot = false;
    co_await PlayOut(*std::move(use.MoveData));
  }
  if (use.IsBlocked) co_await BlockAttack();
  co_await GoOn();
}

Task<> MatchFlow::Handle(TurnStartResponse) {
  co_await Wait(_view.Announce(MatchNews::Turn));
  if (_match.IsMyTurn() && _match.IsLastRound() && _match.IsNewRound()) {
    _match.ConsumeNewRound();
    co_await Wait(_view.Announce(MatchNews::LastRound));
  }
  // Only after the announcements, so that they don't take time from the turn.
  _match.SetTurnAsStarted(true);
  StartClock(_match.Data().TurnTime);
  _view.LetPlayerMove();
  RoundEndTrackingHelper::StartTurn();
  co_await PlayForBot();
}

Task<> MatchFlow::Handle(AttackTurnStartResponse start) {
  // Otherwise CheckTime could report the end of the old time during the announcement.
  _is_clock_watched = false;
  co_await Wait(_view.Announce(MatchNews::AttackTurn));
  co_await RemoveObstacles(std::move(start.MoveData));
  _match.SetAttackTurnAsStarted(true);
  StartClock(_match.Data().AttackTurnTime);
  RoundEndTrackingHelper::StartAttackTurn();
  co_await PlayForBot();
}

Task<> MatchFlow::Handle(TurnEndResponse end) {
  QtrLogger::Info(Format("[GameAudioController]::Turn {0}", _match.IsMyTurn()));
  _is_clock_watched = false;
  _turn = {};
  RoundEndTrackingHelper::TrackRoundEnd();
  // Must come before ChangeTurn, as PlayOut credits the log to whoever is on turn.
  co_await RemoveObstacles(std::move(end.MoveData));
  _match.ChangeTurn();
  // After the last round, the match may be over. The server will say so.
  const Data::GameData& data = _match.Data();
  // With two players and 6 turns in total, nothing is asked for at turn 6. A tie breaker goes on
  // with turn 7, and turn 8 waits for the server again.
  const bool is_round_over = data.CurrentTurn % Data::GameData::PlayerCount == 0;
  if (is_round_over && data.CurrentTurn >= data.TotalTurnCount) co_return;
  _view.Refresh();
  AskForTurn();
}

// Asks for the turn that the end of the last round left open.
Task<> MatchFlow::Handle(TieBreakerResponse) {
  _view.Refresh();
  co_await Wait(_view.Announce(MatchNews::TieBreaker));
  AskForTurn();
}

Task<> MatchFlow::Handle(GameEndResponse end) {
  _match.Update(end);
  ShowResult();
  return Task<>::Done();
}

Task<> MatchFlow::Handle(LeaveTableResponse) {
  _is_clock_watched = false;
  _match.EndGame();
  return Task<>::Done();
}

void MatchFlow::ShowResult() {
  // Reload, Leave and the server's message can all lead here, but the game is counted once.
  if (std::exchange(_has_ended, true)) return;
  _is_clock_watched = false;
  _match.TakeFinalScores();
  GameEndTrackingHelper::SetTotalScore(true, _match.Data().MyScore());
  GameEndTrackingHelper::SetTotalScore(false, _match.Data().TheirScore());
  _user.IncreaseGameCount();
  _view.Refresh();
  _view.ChangeScene(Scenes::GameEnd);
}

// What the player sees.

Task<> MatchFlow::Wait(Task<> seen) {
  // Copied before waiting, as ForgetWhatWaits replaces _life. The exception ends the calling tasks
  // too, so they need no check of their own after a wait.
  const Life life = _life;
  co_await std::move(seen);
  if (life.IsOver()) throw TaskCancelled();
}

Task<> MatchFlow::PlayOut(std::vector<int> log, Seconds pause) {
  if (_has_ended) co_return;  // the result counts it already
  const bool is_mine = _match.IsMyTurn();
  Data::PlayerBoosters& boosters = BoostersOf(is_mine);
  // Resolved before anything is changed: a log that can't be played throws and leaves the match
  // and the boosters as they were.
  auto [commands, play] = Resolve(log, _match, boosters.Room());
  if (!play.RemovesObstacles) {  // that costs nothing
    boosters.Use(play.UsedBooster);
    // An invalid move costs nothing, and a booster is paid for above instead.
    if (play.UsedBooster == EBoosterType::None && play.IsValid) _match.ConsumeMove();
    _clock.Pause(pause);
    _view.Refresh();
  }

  // What the play earns counts at once. The view shows it when it arrives.
  play.Board.CopyTo(_match.Board());
  boosters.Collect(play.BoosterFillCounts);
  if (play.HasExtraMove) _match.AddExtraMove();
  // The setters take the new total, not the gain: 120 points and a play of 30 give 150.
  const int score = _match.Data().Scores[_match.Data().TurnPosition] + play.Score;
  is_mine ? _match.SetMyScore(score) : _match.SetTheirScore(score);
  GameEndTrackingHelper::SetTotalScore(is_mine, score);

  // If this wait is cancelled, the match already holds the whole play, and only its showing is
  // lost.
  co_await Wait(_view.Replay(std::move(commands), play));
  if (play.HasExtraMove) co_await Wait(_view.Announce(MatchNews::ExtraMove));
}

Task<> MatchFlow::RemoveObstacles(std::optional<std::vector<int>> log) {
  if (log) co_await PlayOut(*std::move(log));
}

Task<> MatchFlow::BlockAttack() {
  // Holds for one turn, as the end of the turn resets _turn.
  if (std::exchange(_turn.HasBlocked, true)) co_return;
  // The shield belongs to the side that isn't on turn.
  BoostersOf(!_match.IsMyTurn()).Use(EBoosterType::Shield);
  _view.Refresh();
  co_await Wait(_view.Announce(MatchNews::ShieldBlocks));
  co_await RemoveObstacles(
      {{static_cast<int>(EBoardCommandType::RemoveObstacles), BoardCommandSerializer::Separator}});
}

// The turns.

void MatchFlow::AskForTurn() {
  // This program also asks on behalf of a bot, but not for a human rival.
  const bool is_ours = _match.IsMyTurn() || _match.IsRivalBot();
  if (is_ours && !_match.Data().IsTurnStarted && !_match.IsGameOver()) {
    _server.SendRequest(TurnStartRequest());
  }
}

bool MatchFlow::CanAttack() const {
  if (!_match.IsMyTurn()) return _bot.CanAttack();
  return _boosters.Mine.CanUse(_boosters.Mine.Selected().Attack);
}

// Moves the turn on when nothing is left to do in it, and otherwise returns without effect, so it
// can be called after every play. With no moves left, it asks for an attack if one is possible and
// this isn't the last turn, or else for the end.
Task<> MatchFlow::GoOn() {
  const bool is_ours = _match.IsMyTurn() || _match.IsRivalBot();
  // While the bot's play is on its way, the state here is behind. The handler of the answer calls
  // this again.
  if (!IsOnline() || !is_ours || _match.IsGameOver() || !_match.Data().IsTurnStarted ||
      _turn.HasAskedForEnd || _turn.AwaitsBot) {
    co_return;
  }
  if (_match.Data().IsAttackTurnStarted) {
    // An attack turn stays open only as long as an attack can still come: not made, not skipped,
    // possible and in time.
    if (!_turn.HasAttacked && !_turn.HasSkippedAttack && CanAttack() && !_clock.IsTimeUp())
      co_return;
  } else {
    // Once the attack was asked for, the turn waits for the server to start it.
    if (_turn.HasAskedForAttack || (_match.HasMoves() && !_clock.IsTimeUp())) co_return;
    if (CanAttack() && !_match.IsLastTurn()) {
      // Set before the request, as a later call would otherwise ask a second time.
      _turn.HasAskedForAttack = true;
      co_return co_await AskForChange<AttackTurnStartRequest>();
    }
  }
  _turn.HasAskedForEnd = true;
  co_await AskForChange<TurnEndRequest>();
}

/// Asks the server for an attack or for the end of the turn. This removes all obstacles, except
/// after an attack, which leaves its own for the rival. For a bot, they are removed when the log
/// comes back from the server.
template <class Request>
Task<> MatchFlow::AskForChange() {
  _is_clock_watched = false;
  Request request;
  // The final board must be the one after the removal, so both come from the same play data.
  if (!_match.Data().IsAttackTurnStarted && _match.Board().HasAnyObstacles()) {
    const PlayData& removal = _moves.GetPlayDataToRemoveObstacles();
    request.FinalBoard = removal.BoardLastState;
    request.MoveData = removal.Moves;
  } else {
    request.FinalBoard = _moves.GetBoardLastState();
  }
  _server.SendRequest(request);
  // Comes after sending, as the log is moved out of the request here.
  if (_match.IsMyTurn()) co_await RemoveObstacles(std::move(request.MoveData));
}

bool MatchFlow::IsBotOnTurn() const {
  return _match.IsRivalBot() && !_match.IsMyTurn() && !_match.IsGameOver() &&
         _match.Data().IsTurnStarted && (_match.Data().IsAttackTurnStarted || _match.HasMoves()) &&
         !_turn.HasAskedForEnd && !_turn.AwaitsBot && !_clock.IsTimeUp();
}

/// Makes the bot's next move. The bot thinks for a while: with the way to the server and back no
/// more than 3.5 s, and never longer than its turn. It attacks at once, as the attack was just
/// announced.
Task<> MatchFlow::PlayForBot() {
  if (!IsBotOnTurn()) co_return;
  if (!_match.Data().IsAttackTurnStarted) {
    const Seconds thought = std::chrono::milliseconds(Random::Current().Range(3000, 3400));
    // With 3.2 s of thought but 1.5 s left, the bot waits 1.5 s. The time is then up, the check
    // below fails, and GoOn asks for the attack or the end.
    co_await Wait(Delay(std::min(thought, _clock.Remaining())));
  }
  // Checked again, as the turn may have changed during the wait.
  if (IsBotOnTurn()) {
    const PlayData& play = _bot.ChoosePlay();
    if (play.HasAnyMoves()) {
      Log("Bot", play);
      // Keeps GoOn and the bot still until the play comes back from the server, where a handler
      // applies it and clears the flag.
      _turn.AwaitsBot = true;
      co_return SendPlay(_server, play);
    }
  }
  // Reached when the bot can't or may not play any more. If it has moves and time left, GoOn
  // leaves the turn open until the time is up.
  co_await GoOn();
}

// The clock.

void MatchFlow::StartClock(Seconds time) {
  _clock.Start(time);
  _is_clock_watched = true;
  _view.Refresh();
}

void MatchFlow::CheckTime() {
  WatchSilence();
  if (!_is_clock_watched || !_clock.IsTimeUp()) return;
  QtrLogger::Info("[Time over]");
  // Cleared first, so that the end of the time is queued once and not at each call.
  _is_clock_watched = false;
  _view.Refresh();
  // Goes through the queue, so a play that is being shown finishes before the turn ends.
  _queue.AddTask([this] { return GoOn(); });
}

}  // namespace Glintara::Views::Game
