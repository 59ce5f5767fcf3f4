#pragma once

#include <array>
#include <string>

#include "game/match3/tiles/match_pattern_type.h"
#include "game/match3/tiles/tile.h"
#include "game/match3/tiles/tile_set.h"

namespace Glintara::Core::Match3 {

/// A shape of equal stones on the board.
struct MatchResult {
  EItemType MatchItemType = EItemType::None;
  int Priority = 0;
  EMatchPatternType PatternType = EMatchPatternType::None;
  EItemType SpawnedItem = EItemType::None;
  int PivotTile = -1;                                // where the spawned item appears
  std::array<int, 6> Tiles{-1, -1, -1, -1, -1, -1};  // -1 after the last one

  bool ContainsTileIndex(int tile) const;
  TileSet CoveredTiles() const;

  std::string ToString() const;
};

}  // namespace Glintara::Core::Match3
