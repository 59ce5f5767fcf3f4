/*
 * Builds the ordered list of a blast's tiles from steps around a center. All patterns pass through
 * Add(Cell), which drops what is off the board, and end in Add(int), which records the item and
 * obstacle of that moment.
 */
#include "game/match3/moves/blast_list.h"

namespace Glintara::Core::Match3 {

void BlastList::Add(int tile) {
  _entries[_size++] = {_board.Item(tile), _board.Obstacle(tile), tile};
}

// The check needs the cell, not the index: with 8 columns, column -1 of row 1 would become tile 7,
// at the far end of the row below.
void BlastList::Add(Cell cell) {
  if (_board.Grid().Contains(cell)) Add(_board.Grid().IndexOf(cell));
}

void BlastList::Add(TileSet tiles) {
  while (!tiles.IsEmpty()) {
    const int tile = tiles.Highest();
    tiles.Remove(tile);
    Add(tile);
  }
}

void BlastList::AddAround(Cell center, std::initializer_list<Cell> steps) {
  for (const Cell step : steps) Add(center + step);
}

void BlastList::AddNeighbors(Cell center) {
  AddAround(center, {{-1, 0}, {1, 0}, {0, -1}, {0, 1}});
}

void BlastList::AddBlockAround(Cell center) {
  AddAround(center, {{-1, 0}, {1, 0}, {0, -1}, {-1, -1}, {1, -1}, {0, 1}, {-1, 1}, {1, 1}});
}

void BlastList::AddRestOfRow(Cell center) {
  // From a tile at the edge, the farthest one is ColumnCount - 1 steps away. Steps past the nearer
  // edge add nothing.
  for (int distance = 1; distance < _board.Grid().ColumnCount; ++distance) {
    Add(center + Cell{-distance, 0});
    Add(center + Cell{distance, 0});
  }
}

void BlastList::AddRestOfColumn(Cell center) {
  for (int distance = 1; distance < _board.Grid().RowCount; ++distance) {
    Add(center + Cell{0, distance});
    Add(center + Cell{0, -distance});
  }
}

// Entries are copies, so they go stale when obstacles change after Add. Items stay as recorded.
void BlastList::RefreshObstacles() {
  for (PowerUpBlastData& entry : *this) entry.ObstacleType = _board.Obstacle(entry.TileIndex);
}

// `skipped` must not exceed the number of entries, as the loop stops only at the exact end. Tiles
// that were hit twice appear once.
TileSet BlastList::Tiles(int skipped) const {
  TileSet tiles;
  for (const auto* entry = begin() + skipped; entry != end(); ++entry) tiles.Add(entry->TileIndex);
  return tiles;
}

}  // namespace Glintara::Core::Match3
