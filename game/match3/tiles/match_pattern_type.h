#pragma once

#include "game/match3/tiles/tile.h"

namespace Glintara::Core::Match3 {

/// The shapes that equal stones can lie in. Command logs carry their numbers.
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
/// Whether its stones disappear without leaving a power-up.
bool CanBlast(EMatchPatternType pattern);
/// Whether its stones merge into a power-up.
bool CanMerge(EMatchPatternType pattern);

}  // namespace MatchPatternUtils

}  // namespace Glintara::Core::Match3
