#pragma once

#include <cstdint>

#include "game/match3/tiles/tile.h"

namespace Glintara::Core::Match3 {

/// What two power-ups do together when one is swiped onto the other.
enum class EComboType : std::uint8_t {
  None,
  DoubleBomb,
  BombAndHorizontalRocket,
  BombAndVerticalRocket,
  PropellerAndPowerUp,
  DoublePropeller,
  DoubleRocket,
  SuperStoneAndPowerUp,
  DoubleSuperStone,
};

namespace ComboUtils {

/// The order of the two doesn't matter.
EComboType GetComboType(EItemType item1, EItemType item2);

}  // namespace ComboUtils

}  // namespace Glintara::Core::Match3
