#pragma once

#include "game/match3/moves/booster_calculator.h"
#include "game/match3/tiles/board_state.h"
#include "game/match3/tiles/tile_set.h"

namespace Glintara::Core::Match3 {

/// What a move earns: points for the stones that it removes, and meter fills for the red, blue and
/// yellow ones. Stones under an obstacle earn nothing. Count them before they are removed.
class ScoreCalculator {
 public:
  ScoreCalculator(int score_multiplier, MeterCounts meter_sizes)
      : _score_multiplier(score_multiplier), _meters(meter_sizes) {}

  /// To be called when a new move begins.
  void Reset();

  /// Counts the stones on these tiles. Returns the tiles whose stones earn something.
  TileSet Count(const BoardState& board, TileSet tiles);

  int TotalScore() const { return _total_score; }
  const MeterCounts& MeterFills() const { return _meters.Collected(); }

 private:
  int _score_multiplier;
  int _total_score = 0;
  BoosterCalculator _meters;
};

}  // namespace Glintara::Core::Match3
