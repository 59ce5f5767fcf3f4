/*
 * Splits a reward into single bonuses: coins first, then one for each booster entry, then the
 * streak.
 */
#include "backend/world/reward.h"

#include "backend/world/boosters.h"

namespace Glintara::Servers {

std::vector<Data::Bonus> PartsOf(const Reward& reward) {
  using enum Data::ERewardType;
  std::vector<Data::Bonus> parts;
  // Without coins there is no coin part, so the list can be empty.
  if (reward.CoinAward > 0) parts.push_back({.BonusType = Coin, .Amount = reward.CoinAward});
  for (const auto& [booster, count] : reward.BoosterRewards) {
    parts.push_back({.BonusType = Booster, .Type = FindBooster(booster)->Class(), .Count = count});
  }
  if (reward.IsStreakMode) parts.push_back({.BonusType = Streak});
  return parts;
}

}  // namespace Glintara::Servers
