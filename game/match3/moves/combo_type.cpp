/*
 * Finds the combo of two items by ruling out one power-up after another, so each test may rely on
 * the ones above it.
 */
#include "game/match3/moves/combo_type.h"

namespace Glintara::Core::Match3 {

EComboType ComboUtils::GetComboType(EItemType item1, EItemType item2) {
  using enum EItemType;
  if (!ItemUtils::HasPowerUp(item1) || !ItemUtils::HasPowerUp(item2)) return EComboType::None;

  const auto both = [&](EItemType item) { return item1 == item && item2 == item; };
  const auto either = [&](EItemType item) { return item1 == item || item2 == item; };
  if (both(SuperStone)) return EComboType::DoubleSuperStone;
  if (either(SuperStone)) return EComboType::SuperStoneAndPowerUp;
  if (both(Propeller)) return EComboType::DoublePropeller;
  if (either(Propeller)) return EComboType::PropellerAndPowerUp;
  if (both(Bomb)) return EComboType::DoubleBomb;
  // Only bombs and rockets are left by now, so without a bomb both are rockets, and their
  // directions make no difference.
  if (!either(Bomb)) return EComboType::DoubleRocket;
  return either(HorizontalRocket) ? EComboType::BombAndHorizontalRocket
                                  : EComboType::BombAndVerticalRocket;
}

}  // namespace Glintara::Core::Match3
