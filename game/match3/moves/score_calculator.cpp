/*
 * Turns the stones a move removes into points and meter fills: three free stones at a multiplier
 * of 10 add 30 points.
 */
#include "game/match3/moves/score_calculator.h"

namespace Glintara::Core::Match3 {

void ScoreCalculator::Reset() {
  _total_score = 0;
  _meters.Reset({});
}

TileSet ScoreCalculator::Count(const BoardState& board, TileSet tiles) {
  const TileSet stones = (tiles & board.Stones()) - board.WithObstacle();
  _total_score += stones.Count() * _score_multiplier;
  for (const int tile : stones) _meters.TryToCollect(board.Item(tile));
  return stones;
}

}  // namespace Glintara::Core::Match3
