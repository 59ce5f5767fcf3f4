#include "game/result/match_rewards.h"

#include <algorithm>

namespace Glintara::Views::Game {

MatchRewards MatchRewards::Of(const Network::Socket::Response::GameEndResponse& end, bool has_won,
                              const RewardTerms& terms) {
  const bool is_for_league = terms.Trophies >= terms.MaxTrophies;
  MatchRewards rewards;
  if (!has_won) {
    if (!is_for_league) rewards.Trophies = {-std::min(terms.Trophies, end.BaseTrophyDecrease)};
    return rewards;
  }
  const std::int64_t streak = terms.IsStreakActive ? std::max(end.StreakModeMultiplier, 1) : 1;
  if (is_for_league) {
    rewards.Batteries = {end.BaseBatteryChange, streak * terms.LeagueMultiplier};
  } else {
    const std::int64_t missing = terms.MaxTrophies - terms.Trophies;
    rewards.Trophies = {std::min(end.BaseTrophyIncrease, missing / streak), streak};
  }
  rewards.Coins = {end.BaseCoinChange, streak};
  return rewards;
}

}  // namespace Glintara::Views::Game
