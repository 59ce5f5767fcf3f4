#pragma once

#include "game/match3/moves/booster_type_fwd.h"

namespace Glintara::Data {

/// The boosters that a player brought, one of each class.
struct ChosenBoosters {
  Core::Match3::EBoosterType Attack = {};
  Core::Match3::EBoosterType Score = {};
  Core::Match3::EBoosterType Defence = {};

  friend bool operator==(const ChosenBoosters&, const ChosenBoosters&) = default;
};

}  // namespace Glintara::Data
