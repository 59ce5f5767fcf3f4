/*
 * Keeps the lookup by tile and the sets by kind in step while a board is loaded, changed and
 * written back. Each tile is in exactly one item set, the one for `None` if it is empty.
 */
#include "game/match3/tiles/board_state.h"

#include <cassert>

#include "game/match3/tiles/tile_serialize_utils.h"

namespace Glintara::Core::Match3 {

BoardState::BoardState(const Board& board) : _grid(board.Grid()) {
  assert(_grid.TileCount() <= TileSet::MaxTileCount);
  for (int index = 0; index < _grid.TileCount(); ++index) {
    const Tile& tile = board.Tiles()[index];
    _items[index] = tile.ItemType;
    Holding(tile.ItemType).Add(index);
    if (tile.ObstacleType != EObstacleType::None) SetObstacle(index, tile.ObstacleType);
    if (tile.TileType == ETileType::Refillable) _refillable.Add(index);
    if (tile.IsSpawner()) _spawners.Add(index);
  }
}

// Both tiles must be on the board: unlike `Board`, this has no check for -1.
void BoardState::SwapItems(int tile1, int tile2) {
  const EItemType item1 = Item(tile1);
  SetItem(tile1, Item(tile2));
  SetItem(tile2, item1);
}

// Leaves both sets before joining one, so that a mine replacing ivy no longer counts as blocked.
void BoardState::SetObstacle(int tile, EObstacleType obstacle) {
  _obstacles[tile] = obstacle;
  _blocked.Remove(tile);
  _mines.Remove(tile);
  if (ObstacleUtils::BlocksTile(obstacle)) _blocked.Add(tile);
  if (obstacle == EObstacleType::Mine) _mines.Add(tile);
}

void BoardState::AppendSerialized(std::vector<int>& numbers) const {
  for (int tile = 0; tile < _grid.TileCount(); ++tile) {
    numbers.push_back(TileSerializeUtils::Serialize(_items[tile], _obstacles[tile]));
  }
}

// Writes items and obstacles only, tile by tile, so the board needs the same grid.
void BoardState::CopyTo(Board& board) const {
  for (int tile = 0; tile < _grid.TileCount(); ++tile) {
    board.SetItemAtIndex(tile, _items[tile]);
    board.SetObstacle(tile, _obstacles[tile]);
  }
}

}  // namespace Glintara::Core::Match3
