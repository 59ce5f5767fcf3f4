#pragma once

#include <string>
#include <vector>

#include "game/match3/tiles/board_grid.h"
#include "game/match3/tiles/tile.h"

namespace Glintara::Core::Match3 {

/// The tiles of a duel, row by row from the bottom left. Index -1 stands for "no tile": it reads as
/// empty, and changing it does nothing.
class Board {
 public:
  Board(const BoardGrid& grid, std::vector<Tile> tiles);

  const BoardGrid& Grid() const { return _grid; }
  int RowCount() const { return _grid.RowCount; }
  int ColumnCount() const { return _grid.ColumnCount; }
  int TotalTileCount() const { return _grid.TileCount(); }

  const std::vector<Tile>& Tiles() const { return _tiles; }
  void SetTiles(const std::vector<Tile>& tiles);

  EItemType GetItemAtIndex(int index) const;
  void SetItemAtIndex(int index, EItemType item);
  void RemoveItemAtIndex(int index) { SetItemAtIndex(index, EItemType::None); }
  /// Only the items change places: obstacles, spawners and locks stay.
  void SwipeItems(int index1, int index2);

  EObstacleType GetObstacleAtIndex(int index) const;
  void SetObstacle(int index, EObstacleType obstacle);
  void RemoveObstacleAtIndex(int index) { SetObstacle(index, EObstacleType::None); }
  void RemoveAllObstacles();
  bool HasAnyObstacles() const;
  bool IsTileBlocked(int index) const;

  /// Locks are counted: a tile that was locked twice has to be unlocked twice.
  void LockTile(int index);
  void UnlockTile(int index);
  void LockAllTiles();
  void UnlockAllTiles();
  bool IsTileLocked(int index) const;
  bool AnyTilesLocked() const;

  /// The encoded tiles, separated by commas.
  std::string ToString() const;

 private:
  BoardGrid _grid;
  std::vector<Tile> _tiles;
};

}  // namespace Glintara::Core::Match3
