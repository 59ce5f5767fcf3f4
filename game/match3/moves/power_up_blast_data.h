#pragma once

#include "game/match3/tiles/tile.h"

namespace Glintara::Core::Match3 {

/// One tile hit by a power-up, combo or booster, and what lay there.
struct PowerUpBlastData {
  EItemType ItemType = EItemType::None;
  EObstacleType ObstacleType = EObstacleType::None;
  int TileIndex = -1;

  bool IsBlocked() const { return ObstacleUtils::BlocksTile(ObstacleType); }
};

}  // namespace Glintara::Core::Match3
