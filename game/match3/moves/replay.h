#pragma once

#include <span>
#include <string>
#include <vector>

#include "core/results/result.h"
#include "game/match3/moves/board_command.h"
#include "game/match3/moves/score_calculator.h"
#include "game/match3/tiles/board_state.h"
#include "game/match3/tiles/match_finder.h"
#include "game/match3/tiles/move_finder.h"

namespace Glintara::Core::Match3 {

/// What the commands of one play did, and what they earned.
struct ReplayedPlay {
  BoardState Board;
  bool IsValid = false;  // the play changed the board
  bool HasExtraMove = false;
  bool HitsMine = false;  // the play has touched a mine, and earned nothing
  int Score = 0;
  MeterCounts BoosterFillCounts;
  /// The tiles whose stones have earned something: first those before any fall, then those after
  /// each fall.
  std::vector<TileSet> Earning{{}};
  EBoosterType UsedBooster{};
  bool RemovesObstacles = false;  // at the end of a turn; earned nothing
};

/// Plays the commands of another client on a board, and counts what they earn. Commands that can't
/// have happened there are an error with the reason.
class Replay {
 public:
  Replay(int score_multiplier, MeterCounts meter_sizes);

  /// `is_rest`: the commands are the rest of a play whose last matches still stand on the board.
  Qorvel::Core::Util::Result<ReplayedPlay, std::string> Run(const BoardState& board,
                                                            std::span<const BoardCommand> commands,
                                                            bool is_rest = false);

 private:
  MatchFinder _match_finder;
  MoveFinder _move_finder;
  ScoreCalculator _score_calculator;
};

}  // namespace Glintara::Core::Match3
