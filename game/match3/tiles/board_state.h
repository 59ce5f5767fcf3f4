#pragma once

#include <array>
#include <vector>

#include "game/match3/tiles/board.h"
#include "game/match3/tiles/board_grid.h"
#include "game/match3/tiles/tile_set.h"

namespace Glintara::Core::Match3 {

/// The items and obstacles of a board, quick to look up by tile and by kind. The rules play a move
/// out on it, while the board itself stays as it is.
class BoardState {
 public:
  BoardState(const Board& board);  // not explicit: searches take boards, too

  const BoardGrid& Grid() const { return _grid; }

  EItemType Item(int tile) const { return _items[tile]; }
  void SetItem(int tile, EItemType item) {
    Holding(_items[tile]).Remove(tile);
    Holding(item).Add(tile);
    _items[tile] = item;
  }
  void RemoveItem(int tile) { SetItem(tile, EItemType::None); }
  void SwapItems(int tile1, int tile2);

  EObstacleType Obstacle(int tile) const { return _obstacles[tile]; }
  void SetObstacle(int tile, EObstacleType obstacle);
  void RemoveObstacle(int tile) { SetObstacle(tile, EObstacleType::None); }

  TileSet TilesWith(EItemType item) const { return _tiles_by_item[static_cast<int>(item)]; }
  TileSet Empty() const { return TilesWith(EItemType::None); }
  /// The tiles with a stone of any color.
  TileSet Stones() const {
    TileSet stones;
    for (const EItemType color : Colors) stones |= TilesWith(color);
    return stones;
  }
  TileSet PowerUps() const { return _grid.AllTiles() - Empty() - Stones(); }

  /// The tiles under ice or ivy, whose items can't be moved.
  TileSet Blocked() const { return _blocked; }
  TileSet Unblocked() const { return _grid.AllTiles() - _blocked; }
  /// Holds an item that is free to move.
  bool CanMove(int tile) const { return Item(tile) != EItemType::None && !_blocked.Contains(tile); }
  TileSet Mines() const { return _mines; }
  TileSet WithObstacle() const { return _blocked | _mines; }

  /// Appends one encoded tile after the other.
  void AppendSerialized(std::vector<int>& numbers) const;

  /// Gives the board these items and obstacles.
  void CopyTo(Board& board) const;

  TileSet Refillable() const { return _refillable; }
  TileSet Spawners() const { return _spawners; }

 private:
  TileSet& Holding(EItemType item) { return _tiles_by_item[static_cast<int>(item)]; }

  BoardGrid _grid;
  std::array<EItemType, TileSet::MaxTileCount> _items{};
  std::array<EObstacleType, TileSet::MaxTileCount> _obstacles{};
  std::array<TileSet, static_cast<int>(EItemType::SuperStone) + 1> _tiles_by_item;
  TileSet _blocked;
  TileSet _mines;
  TileSet _refillable;
  TileSet _spawners;
};

}  // namespace Glintara::Core::Match3
