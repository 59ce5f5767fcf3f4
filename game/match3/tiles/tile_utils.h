#pragma once

/// Where a tile lies on its board. Index 0 is the bottom left tile, and indexes go row by row.
namespace Glintara::Core::Match3::TileUtils {

constexpr int IndexToRow(int index, int column_count) {
  return index / column_count;
}
constexpr int IndexToColumn(int index, int column_count) {
  return index % column_count;
}

constexpr bool HasTilesBelow(int index, int column_count, int tile_count) {
  return IndexToRow(index, column_count) >= tile_count;
}
constexpr bool HasTilesOnTheLeft(int index, int column_count, int tile_count) {
  return IndexToColumn(index, column_count) >= tile_count;
}
constexpr bool HasTilesAbove(int index, int column_count, int row_count, int tile_count) {
  return IndexToRow(index, column_count) + tile_count < row_count;
}
constexpr bool HasTilesOnTheRight(int index, int column_count, int tile_count) {
  return IndexToColumn(index, column_count) + tile_count < column_count;
}

}  // namespace Glintara::Core::Match3::TileUtils
