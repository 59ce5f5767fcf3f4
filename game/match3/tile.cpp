/*
 * Gives access to the spawn weight of a colour and checks that a preset can spawn something.
 */
#include "game/match3/tile.h"

#include <algorithm>
#include <cassert>

namespace Glintara::Core::Match3 {

// Returns a reference, so callers can change the weight. Orange has no case of its own: it is the
// default, which the assert keeps for real colours.
int& SpawnerPreset::WeightOf(EItemType color) {
  assert(ItemUtils::HasColor(color));
  switch (color) {
    case EItemType::Red:
      return RedWeight;
    case EItemType::Green:
      return GreenWeight;
    case EItemType::Blue:
      return BlueWeight;
    case EItemType::Yellow:
      return YellowWeight;
    case EItemType::Pink:
      return PinkWeight;
    default:
      return OrangeWeight;
  }
}

bool SpawnerPreset::IsValid() const {
  return std::max({RedWeight, GreenWeight, BlueWeight, YellowWeight, PinkWeight, OrangeWeight,
                   PropellerWeight, BombWeight, VerticalRocketWeight, HorizontalRocketWeight,
                   SuperStoneWeight}) > 0;
}

}  // namespace Glintara::Core::Match3
