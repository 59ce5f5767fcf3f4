/*
 * Assigns red, blue and yellow stones to their meters and counts a stone only while its meter has
 * room.
 */
#include "game/match3/moves/booster_calculator.h"

namespace Glintara::Core::Match3 {

int MeterCounts::* MeterOf(EItemType stone) {
  switch (stone) {
    case EItemType::Red:
      return &MeterCounts::Attack;
    case EItemType::Blue:
      return &MeterCounts::Score;
    case EItemType::Yellow:
      return &MeterCounts::Defence;
    default:
      return nullptr;
  }
}

bool BoosterCalculator::TryToCollect(EItemType item) {
  const auto meter = MeterOf(item);
  // The null check has to come first, as a null member pointer can't be applied.
  if (!meter || _collected.*meter >= _sizes.*meter) return false;
  ++(_collected.*meter);
  return true;
}

}  // namespace Glintara::Core::Match3
