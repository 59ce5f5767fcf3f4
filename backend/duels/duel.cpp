/*
 * Keeps the state of a match and lets it change only through checked requests. A turn goes from
 * waiting to started, perhaps on to attack, and back to waiting for the other player. Each request
 * first passes the checks of phase, moves and meters, then `Replay` runs its log and compares the
 * outcome with the client's board. Only after that is the new board copied into the match, by
 * `Take` for plays and by `RemoveObstacles` for the rest.
 */
#include "backend/duels/duel.h"

#include <algorithm>
#include <utility>

#include "backend/world/boosters.h"
#include "game/match3/moves/board_command_reader.h"
#include "game/match3/moves/board_commands_generator.h"

namespace Glintara::Servers {

using namespace Core::Match3;
using namespace Network::Socket::Request;
using Qorvel::Core::Util::Result;

namespace {

constexpr int Unknown = ErrorCodes::Unknown;
constexpr int TieBreakRounds = 3;
/// How often stones may fall in one play. The mover's client chooses the new stones, and the rival
/// has to watch them. Of 187,600 random moves, none had more than 12 falls.
constexpr std::size_t MostFalls = 30;
/// The same in one turn, where each move may earn another. Nobody has the time for more.
constexpr int MostPlays = 20;

int StonesFor(EBoosterType booster) {
  return FindBooster(booster)->Stones;
}

// The first entry of `Earning` counts as the swap and each further one as a fall, so 3 entries
// take 0.8 + 2 * 0.4 = 1.6 seconds. The list must not be empty, as its unsigned size would wrap
// around.
Engine::Seconds TimeToWatch(const ReplayedPlay& play) {
  constexpr Engine::Seconds Swap{0.8};
  constexpr Engine::Seconds Fall{0.4};
  return Swap + Fall * (play.Earning.size() - 1);
}

}  // namespace

Duel::Duel(Core::Match3::Board board, const std::array<Data::ChosenBoosters, 2>& boosters)
    : _board(std::move(board)) {
  for (int position : {0, 1}) {
    const Data::ChosenBoosters& own = boosters[position];
    _sides[position] = {
        .Boosters = own,
        .Costs = {StonesFor(own.Attack), StonesFor(own.Score), StonesFor(own.Defence)}};
  }
}

Outcome Duel::StartTurn() {
  if (IsTurnStarted()) return Refuse(ErrorCodes::TurnAlreadyStarted);
  _phase = Phase::Started;
  return Outcome::Success();
}

Result<Engine::Seconds, int> Duel::Play(const MoveRequest& move) {
  TRY(CheckCanMove());
  const ReplayedPlay play = TRY(Replay(move.MoveData, move.FinalBoard));
  // Boosters and the removal of obstacles have their own requests with their own conditions, so a
  // plain move must not bring them in.
  if (play.UsedBooster != EBoosterType::None || play.RemovesObstacles) {
    return Refuse(Unknown, "No move");
  }
  if (play.IsValid != move.IsValid || play.HasExtraMove != move.HasExtraMove) {
    return Refuse(Unknown, "The move is worth something else");
  }
  // A valid move costs one and an extra move gives one back: with 2 left, a valid move that earns
  // another leaves 2. Such chains could go on, which is why `CheckCanMove` also limits the plays.
  if (play.IsValid) --_remaining_moves;
  if (play.HasExtraMove) ++_remaining_moves;
  Take(play);
  return TimeToWatch(play);
}

Result<Engine::Seconds, int> Duel::Play(const UseScoreBoosterRequest& use) {
  // The booster costs no move, but this check still wants one left, so it has to be used before
  // the last move is spent.
  TRY(CheckCanMove());
  Side& mover = Mover();
  if (mover.Fills.Score < mover.Costs.Score) return Refuse(ErrorCodes::BoosterNotFilled);
  const ReplayedPlay play = TRY(Replay(use.MoveData, use.FinalBoard));
  if (play.UsedBooster != mover.Boosters.Score) return Refuse(Unknown, "Another booster");
  // Emptied before `Take` adds what this play fills. In the other order, those stones would be
  // lost.
  mover.Fills.Score = 0;
  Take(play);
  return TimeToWatch(play);
}

Outcome Duel::StartAttackTurn(const AttackTurnStartRequest& start) {
  if (!IsTurnStarted()) return Refuse(ErrorCodes::TurnNotStarted);
  if (IsAttackTurn()) return Refuse(ErrorCodes::AttackTurnAlreadyStarted);
  if (Mover().Fills.Attack < Mover().Costs.Attack) return Refuse(ErrorCodes::BoosterNotFilled);
  // Must come before the change of phase: in an attack turn `RemoveObstacles` no longer insists
  // that obstacles go, so they could be left lying.
  TRY(RemoveObstacles(start.MoveData, start.FinalBoard));
  _phase = Phase::Attack;
  return Outcome::Success();
}

Result<bool, int> Duel::Play(const UseAttackBoosterRequest& use) {
  if (!IsTurnStarted()) return Refuse(ErrorCodes::TurnNotStarted);
  if (!IsAttackTurn()) return Refuse(ErrorCodes::AttackTurnNotStarted);
  Side& mover = Mover();
  if (mover.Fills.Attack < mover.Costs.Attack) return Refuse(ErrorCodes::BoosterNotFilled);
  const ReplayedPlay play = TRY(Replay(use.MoveData, use.FinalBoard));
  if (play.UsedBooster != mover.Boosters.Attack) return Refuse(Unknown, "Another booster");
  mover.Fills.Attack = 0;
  Take(play);

  Side& rival = _sides[1 - TurnPosition()];
  // The shield works by itself as soon as its meter is full. It is used up and clears the
  // obstacles from the board, including those that this attack has just left there.
  if (rival.Fills.Defence < rival.Costs.Defence) return false;
  rival.Fills.Defence = 0;
  _board.RemoveAllObstacles();
  return true;
}

Outcome Duel::EndTurn(const TurnEndRequest& end) {
  if (!IsTurnStarted()) return Refuse(ErrorCodes::TurnNotStarted);
  TRY(RemoveObstacles(end.MoveData, end.FinalBoard));
  GoToNextTurn();
  return Outcome::Success();
}

// Doesn't ask whether the turn has started, so it also ends one that the client never began.
// Obstacles are removed only outside an attack turn, as in a client's own request.
TurnEndRequest Duel::EndSilentTurn(Engine::Clock& clock, Engine::Random& random) {
  const MoveSettings settings{.ColorWeights = ColorWeights};
  BoardCommandsGenerator generator(_board, settings, clock, random);
  TurnEndRequest end;
  if (!IsAttackTurn() && _board.HasAnyObstacles()) {
    const PlayData& removal = generator.GetPlayDataToRemoveObstacles();
    end = {.FinalBoard = removal.BoardLastState, .MoveData = removal.Moves};
    // The server's own log goes through the same check as a client's. A failure here can't be the
    // client's fault, so it throws.
    TRY_OR(throw std::logic_error("The server's own removal of obstacles is wrong"),
           RemoveObstacles(end.MoveData, end.FinalBoard));
  } else {
    end.FinalBoard = generator.GetBoardLastState();
  }
  GoToNextTurn();
  return end;
}

std::optional<int> Duel::Winner() const {
  if (!IsAfterRound()) return {};
  const auto& [first, second] = _sides;
  if (first.Score != second.Score) return first.Score > second.Score ? 0 : 1;
  // Rounds end at even turns from 10 on. Equal scores at 10, 12 or 14 lead to another round, and
  // at 16 the tie is settled below.
  if (_turn < TurnCount + 2 * TieBreakRounds) return {};
  // With equal scores, whoever reached theirs first wins. Without points, the second player wins.
  return first.LastScoredTurn < second.LastScoredTurn ? 0 : 1;
}

Outcome Duel::CheckCanMove() const {
  if (!IsTurnStarted()) return Refuse(ErrorCodes::TurnNotStarted);
  if (IsAttackTurn()) return Refuse(ErrorCodes::AttackTurnAlreadyStarted);
  if (_remaining_moves == 0 || _plays == MostPlays) return Refuse(ErrorCodes::AlreadyMoved);
  return Outcome::Success();
}

Result<ReplayedPlay, int> Duel::Replay(const Log& log, const Log& final_board) {
  const auto commands = TRY_AS(Unknown, ReadBoardCommands(log.value_or(std::vector<int>())));
  // What each of the mover's meters still lacks, as the replay needs to know how many stones they
  // can take.
  const MeterCounts room = Mover().Costs - Mover().Fills;
  const ReplayedPlay play =
      TRY_AS(Unknown, Core::Match3::Replay(ScoreMultiplier, room).Run(_board, commands));
  // The first entry is no fall, so 31 entries are still accepted and 32 are not.
  if (play.Earning.size() > 1 + MostFalls) return Refuse(Unknown, "Stones fall for ever");
  std::vector<int> board;
  play.Board.AppendSerialized(board);
  // A missing final board is unequal to any list, even an empty one, so it is refused here.
  if (board != final_board) return Refuse(Unknown, "The play leads to another board");
  return play;
}

Outcome Duel::RemoveObstacles(const Log& log, const Log& final_board) {
  const ReplayedPlay play = TRY(Replay(log, final_board));
  // With obstacles to remove, the log must remove them. Without such a duty, a missing or empty
  // log is fine, but one that holds commands must still be a removal.
  const bool has_to_remove = !IsAttackTurn() && _board.HasAnyObstacles();
  if (!play.RemovesObstacles && (has_to_remove || (log && !log->empty()))) {
    return Refuse(Unknown, "No end of a turn");
  }
  play.Board.CopyTo(_board);
  return Outcome::Success();
}

void Duel::Take(const ReplayedPlay& play) {
  play.Board.CopyTo(_board);
  if (play.IsValid) ++_plays;
  Side& mover = Mover();
  mover.Score += play.Score;
  // Kept for `Winner`, which settles a lasting tie by it. A play without points must not move it.
  if (play.Score > 0) mover.LastScoredTurn = _turn;
  mover.Fills = mover.Fills + play.BoosterFillCounts;
}

// The next number also changes who the mover is. Scores and meters stay with their sides, while
// moves and plays start anew.
void Duel::GoToNextTurn() {
  ++_turn;
  _remaining_moves = MovesPerTurn;
  _plays = 0;
  _phase = Phase::Waiting;
}

}  // namespace Glintara::Servers
