#pragma once

#include <optional>

#include "game/match3/tiles/tile.h"

/// A tile is sent as one number. 10010011 is a red stone under ice: the item (1) and the obstacle
/// (1) padded to 100 each, then how many digits of each are not padding (1 and 1).
namespace Glintara::Core::Match3::TileSerializeUtils {

int Serialize(EItemType item, EObstacleType obstacle);
inline int Serialize(const Tile& tile) {
  return Serialize(tile.ItemType, tile.ObstacleType);
}

/// Puts the received item and obstacle on `tile`. A number that doesn't have eight digits is a
/// plain item. None when there is no such item or obstacle.
std::optional<Tile> Deserialize(int serialized_value, Tile tile);

}  // namespace Glintara::Core::Match3::TileSerializeUtils
