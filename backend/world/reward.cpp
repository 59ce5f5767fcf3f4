#include "backend/world/reward.h"

#include "backend/world/boosters.h"

namespace Glintara::Servers {

std::vector<RewardItem> ItemsOf(const Reward& reward) {
  using enum RewardItem::Type;
  std::vector<RewardItem> items;
  if (reward.Coins > 0) items.push_back({.Kind = Coins, .Coins = reward.Coins});
  for (const auto& [booster, count] : reward.Boosters) {
    items.push_back({.Kind = Booster, .Class = FindBooster(booster)->Class(), .Count = count});
  }
  if (reward.HasStreak) items.push_back({.Kind = Streak});
  return items;
}

}  // namespace Glintara::Servers
