#include "backend/world/reward.h"

#include <algorithm>

#include "backend/world/boosters.h"

namespace Glintara::Servers {

void Reward::Add(const Reward& chest) {
  Coins += chest.Coins;
  for (const BoosterCount& added : chest.Boosters) {
    const auto same = std::ranges::find(Boosters, added.Booster, &BoosterCount::Booster);
    if (same == Boosters.end()) {
      Boosters.push_back(added);
    } else {
      same->Count += added.Count;
    }
  }
  Chest = chest.Chest;
}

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
