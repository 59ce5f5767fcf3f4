#pragma once

#include "game/match3/moves/booster_type.h"

namespace Glintara::Core::Match3::PlayTimeCalculator {

/// How many milliseconds the screen takes to play a booster. Only those that score have a say in
/// it.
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
