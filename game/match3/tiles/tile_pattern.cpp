/*
 * Prepares a pattern for one grid, so that FindIn() needs only index distances and the places
 * where the whole pattern fits. At most MaxSize steps are allowed.
 */
#include "game/match3/tiles/tile_pattern.h"

#include <algorithm>

namespace Glintara::Core::Match3 {

TilePattern::TilePattern(const BoardGrid& grid, std::initializer_list<Cell> steps)
    : _size(static_cast<int>(steps.size())) {
  std::transform(steps.begin(), steps.end(), _distances.begin(),
                 [&](Cell step) { return grid.IndexOf(step); });
  for (const int tile : grid.AllTiles()) {
    const Cell cell = grid.CellOf(tile);
    // Checks cells, as distances can't tell where a row ends: on a grid 4 wide, tile 3 plus 1 is
    // tile 4, in the next row.
    if (std::all_of(steps.begin(), steps.end(),
                    [&](Cell step) { return grid.Contains(cell + step); })) {
      _places.Add(tile);
    }
  }
}

std::array<int, TilePattern::MaxSize> TilePattern::TilesAround(int tile) const {
  std::array<int, MaxSize> tiles;
  tiles.fill(-1);
  // Doesn't check the board's edges, so the tile should be one that FindIn() can return.
  std::transform(_distances.begin(), _distances.begin() + _size, tiles.begin(),
                 [&](int distance) { return tile + distance; });
  return tiles;
}

}  // namespace Glintara::Core::Match3
