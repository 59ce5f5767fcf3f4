#pragma once

#include <array>
#include <initializer_list>

#include "game/match3/tiles/board_grid.h"
#include "game/match3/tiles/tile_set.h"

namespace Glintara::Core::Match3 {

/// A few tiles around one tile, which can be looked for on the whole board at once.
class TilePattern {
 public:
  static constexpr int MaxSize = 6;

  /// `steps` lead from the tile that the pattern lies around to each of its tiles.
  TilePattern(const BoardGrid& grid, std::initializer_list<Cell> steps);

  int Size() const { return _size; }

  /// The tiles around which all of the pattern belongs to `tiles`.
  TileSet FindIn(TileSet tiles) const {
    TileSet found = _places;
    for (int i = 0; i < _size; ++i) found &= tiles.SeenFrom(_distances[i]);
    return found;
  }

  /// The pattern's tiles around `tile`, in the order of its steps; -1 for those that it doesn't
  /// have.
  std::array<int, MaxSize> TilesAround(int tile) const;

 private:
  int _size;
  std::array<int, MaxSize> _distances{};
  TileSet _places;  // where the whole pattern lies on the board
};

}  // namespace Glintara::Core::Match3
