/*
 * Keeps the tiles of a board and lets others read and change their items, obstacles and locks by
 * index. A negative index means no tile: reads then give None or false, and changes do nothing.
 * There is no such check at the upper end, so callers must stay below TotalTileCount.
 */
#include "game/match3/tiles/board.h"

#include <algorithm>
#include <cassert>
#include <utility>

#include "game/match3/tiles/tile_serialize_utils.h"

namespace Glintara::Core::Match3 {

Board::Board(const BoardGrid& grid, std::vector<Tile> tiles)
    : _grid(grid), _tiles(std::move(tiles)) {
  assert(std::ssize(_tiles) == TotalTileCount());
}

void Board::SetTiles(const std::vector<Tile>& tiles) {
  assert(std::ssize(tiles) == TotalTileCount());
  _tiles = tiles;
}

EItemType Board::GetItemAtIndex(int index) const {
  return index < 0 ? EItemType::None : _tiles[index].ItemType;
}

void Board::SetItemAtIndex(int index, EItemType item) {
  if (index >= 0) _tiles[index].ItemType = item;
}

// Only the items change places; obstacles and locks stay with their tiles.
void Board::SwipeItems(int index1, int index2) {
  if (index1 >= 0 && index2 >= 0) std::swap(_tiles[index1].ItemType, _tiles[index2].ItemType);
}

EObstacleType Board::GetObstacleAtIndex(int index) const {
  return index < 0 ? EObstacleType::None : _tiles[index].ObstacleType;
}

void Board::SetObstacle(int index, EObstacleType obstacle) {
  if (index >= 0) _tiles[index].ObstacleType = obstacle;
}

void Board::RemoveAllObstacles() {
  for (Tile& tile : _tiles) tile.ObstacleType = EObstacleType::None;
}

bool Board::HasAnyObstacles() const {
  return std::ranges::any_of(_tiles, &Tile::HasObstacle);
}

bool Board::IsTileBlocked(int index) const {
  return index >= 0 && _tiles[index].IsBlocked();
}

// Locks are counted, so a tile locked twice needs two calls of UnlockTile.
void Board::LockTile(int index) {
  if (index >= 0) ++_tiles[index].LockValue;
}

void Board::UnlockTile(int index) {
  if (IsTileLocked(index)) --_tiles[index].LockValue;
}

void Board::LockAllTiles() {
  for (int index = 0; index < TotalTileCount(); ++index) LockTile(index);
}

// Takes one lock from each locked tile, so a tile with two locks stays locked.
void Board::UnlockAllTiles() {
  for (int index = 0; index < TotalTileCount(); ++index) UnlockTile(index);
}

bool Board::IsTileLocked(int index) const {
  return index >= 0 && _tiles[index].IsLocked();
}

bool Board::AnyTilesLocked() const {
  return std::ranges::any_of(_tiles, &Tile::IsLocked);
}

// Tiles are written in index order with commas between them, none at the end.
std::string Board::ToString() const {
  std::string text;
  for (const Tile& tile : _tiles) {
    if (!text.empty()) text += ',';
    text += std::to_string(TileSerializeUtils::Serialize(tile));
  }
  return text;
}

}  // namespace Glintara::Core::Match3
