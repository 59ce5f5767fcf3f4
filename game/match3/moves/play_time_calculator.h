#pragma once

#include "game/match3/moves/booster_type.h"

namespace Glintara::Core::Match3::PlayTimeCalculator {

/// How many milliseconds the animation of a score booster takes; 0 for any other booster.
constexpr int GetBoosterDuration(EBoosterType booster) {
  switch (booster) {
    case EBoosterType::Meteor:
    case EBoosterType::LineBomb:
      return 2500;
    case EBoosterType::Lightning:
      return 1500;
    case EBoosterType::Hammer:
      return 2200;
    case EBoosterType::SlingShot:
      return 3500;
    case EBoosterType::Triceratops:
      return 2000;
    default:
      return 0;
  }
}

}  // namespace Glintara::Core::Match3::PlayTimeCalculator
