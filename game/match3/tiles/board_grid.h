#pragma once

#include "game/match3/tiles/tile_set.h"

namespace Glintara::Core::Match3 {

/// A place on the board, or the way from one place to another. Row 0 is the bottom row.
struct Cell {
  int Column = 0;
  int Row = 0;

  friend constexpr Cell operator+(Cell a, Cell b) { return {a.Column + b.Column, a.Row + b.Row}; }
};

/// How the tiles of a board are numbered: row by row, from the bottom left.
struct BoardGrid {
  int RowCount = 0;
  int ColumnCount = 0;

  constexpr int TileCount() const { return RowCount * ColumnCount; }
  constexpr TileSet AllTiles() const { return TileSet::FirstTiles(TileCount()); }

  constexpr Cell CellOf(int tile) const { return {tile % ColumnCount, tile / ColumnCount}; }
  constexpr int IndexOf(Cell cell) const { return cell.Row * ColumnCount + cell.Column; }
  constexpr bool Contains(Cell cell) const {
    return 0 <= cell.Column && cell.Column < ColumnCount && 0 <= cell.Row && cell.Row < RowCount;
  }
};

/// The board of every match.
inline constexpr BoardGrid MatchGrid{8, 8};

}  // namespace Glintara::Core::Match3
