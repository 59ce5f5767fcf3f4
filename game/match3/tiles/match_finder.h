#pragma once

#include <array>
#include <vector>

#include "game/match3/tiles/board_state.h"
#include "game/match3/tiles/match_result.h"
#include "game/match3/tiles/tile_pattern.h"

namespace Glintara::Core::Match3 {

/// Finds the lines, squares, Ts and Ls of equal stones. Obstacles don't matter: a stone under ice
/// matches like any other. Each search returns the same list, filled anew.
class MatchFinder {
 public:
  explicit MatchFinder(const BoardGrid& grid);

  /// The shapes that count: no two of them share a tile, and the most valuable come first.
  const std::vector<MatchResult>& FindMatches(const BoardState& board);

  /// Every shape on the board, including the smaller ones inside larger ones.
  const std::vector<MatchResult>& FindShapes(const BoardState& board);

 private:
  static constexpr int ShapeCount = 17;

  struct Shape {
    EMatchPatternType PatternType;
    TilePattern Pattern;
  };

  void LookFor(TileSet stones);
  void Report(const Shape& shape, int tile, const BoardState& board);
  void KeepMostValuable();

  const std::array<Shape, ShapeCount> _shapes;  // the most valuable first
  const std::array<TilePattern, 3> _smallest_shapes;

  // Results of the current search: the tiles around which each shape lies, and the list of matches.
  std::array<TileSet, ShapeCount> _found;
  std::vector<MatchResult> _results;
};

}  // namespace Glintara::Core::Match3
