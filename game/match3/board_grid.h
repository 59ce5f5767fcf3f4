#pragma once

#include <array>
#include <initializer_list>

#include "game/match3/tile_set.h"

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
