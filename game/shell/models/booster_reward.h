/*
 * Holds a kind and number of boosters, and names its members "i" and "c" to whatever visits them.
 */
#pragma once

#include "game/match3/moves/booster_type_fwd.h"

namespace Glintara::Data {

/// The servers know these numbers.
enum class ERewardType { Coin, Booster, Streak };

struct BoosterReward {
  Core::Match3::EBoosterType BoosterType{};
  int Count = 0;

  static void Members(auto& r, auto&& member) {
    member("i", r.BoosterType);
    member("c", r.Count);
  }
};

}  // namespace Glintara::Data
