#pragma once

#include <array>
#include <string>

#include "game/match3/board/tile.h"
#include "game/match3/board/tile_set.h"

namespace Glintara::Core::Match3 {

enum class EMatchPatternType {
  None,
  Horizontal3Match,
  Vertical3Match,
  Vertical4Match,
  Vertical5Match,
  Vertical6Match,
  Horizontal4Match,
  Horizontal5Match,
  Horizontal6Match,
  SquareMatch,
  TShapeMatch,
  LShapeMatch,
};

namespace MatchPatternUtils {

/// Of two shapes that share a tile, the one of higher priority counts.
int GetPriority(EMatchPatternType pattern);
/// The power-up that the shape merges into; none for a line of three.
EItemType GetSpawnedItem(EMatchPatternType pattern);
/// The stones just go.
bool CanBlast(EMatchPatternType pattern);
/// The stones merge into a power-up.
bool CanMerge(EMatchPatternType pattern);

}  // namespace MatchPatternUtils

/// A shape of equal stones on the board.
struct MatchResult {
  EItemType MatchItemType = EItemType::None;
  int Priority = 0;
  EMatchPatternType PatternType = EMatchPatternType::None;
  EItemType SpawnedItem = EItemType::None;
  int PivotTile = -1;                                // where the spawned item appears
  std::array<int, 6> Tiles{-1, -1, -1, -1, -1, -1};  // those that the shape has, then -1

  bool ContainsTileIndex(int tile) const;
  TileSet CoveredTiles() const;

  std::string ToString() const;
};

}  // namespace Glintara::Core::Match3
