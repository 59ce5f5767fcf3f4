#include "game/match3/moves/booster_calculator.h"

namespace Glintara::Core::Match3 {

namespace {

bool TryToFill(int& collected, int size) {
  if (collected >= size) return false;
  ++collected;
  return true;
}

}  // namespace

bool BoosterCalculator::TryToCollect(EItemType item) {
  switch (item) {
    case EItemType::Red:
      return TryToFill(_collected.Red, _sizes.Red);
    case EItemType::Blue:
      return TryToFill(_collected.Blue, _sizes.Blue);
    case EItemType::Yellow:
      return TryToFill(_collected.Yellow, _sizes.Yellow);
    default:
      return false;
  }
}

}  // namespace Glintara::Core::Match3
