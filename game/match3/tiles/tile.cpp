#include "game/match3/tiles/tile.h"

#include <algorithm>
#include <cassert>

namespace Glintara::Core::Match3 {

int& SpawnerPreset::WeightOf(EItemType item) {
  assert(item != EItemType::None);
  switch (item) {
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
    case EItemType::Orange:
      return OrangeWeight;
    case EItemType::Propeller:
      return PropellerWeight;
    case EItemType::Bomb:
      return BombWeight;
    case EItemType::VerticalRocket:
      return VerticalRocketWeight;
    case EItemType::HorizontalRocket:
      return HorizontalRocketWeight;
    default:
      return SuperStoneWeight;
  }
}

bool SpawnerPreset::IsValid() const {
  return std::max({RedWeight, GreenWeight, BlueWeight, YellowWeight, PinkWeight, OrangeWeight,
                   PropellerWeight, BombWeight, VerticalRocketWeight, HorizontalRocketWeight,
                   SuperStoneWeight}) > 0;
}

}  // namespace Glintara::Core::Match3
