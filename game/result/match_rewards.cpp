/*
 * Works out what a match brings or costs from the server's base amounts and the player's terms,
 * and keeps each amount as a base with its multipliers. SetTotal later fits such a reward to a
 * total that is already known.
 */
#include "game/result/match_rewards.h"

#include <algorithm>
#include <cmath>

namespace Glintara::Views::Game {

void MatchReward::SetTotal(std::int64_t total) {
  const std::int64_t without_league = Base * StreakMultiplier;
  // With base 20 and streak 2, a total of 120 is 3 times 40, so the league multiplier becomes 3. A
  // total of 50 doesn't divide by 40 and becomes a bare base.
  if (without_league > 0 && total > 0 && total % without_league == 0) {
    LeagueMultiplier = total / without_league;
  } else {
    *this = {.Base = total};
  }
}

MatchRewards MatchRewards::Of(const Network::Socket::Response::GameEndResponse& end, bool has_won,
                              const RewardTerms& terms) {
  const bool is_for_league = terms.Trophies >= terms.MaxTrophies;
  MatchRewards rewards;
  const bool is_for_fun = end.BaseTrophyIncrease == 0 && end.BaseTrophyDecrease == 0 &&
                          end.BaseCoinChange == 0 && end.BaseBatteryChange == 0;
  if (is_for_fun) return rewards;
  if (!has_won) {
    const auto loss = std::min(terms.Trophies, end.BaseTrophyDecrease);
    if (!is_for_league && loss > 0) rewards.Trophies = {-loss};
    return rewards;
  }
  const std::int64_t streak = terms.IsStreakActive ? std::max(end.StreakModeMultiplier, 1) : 1;
  if (!is_for_league) {
    // A win stops at the maximum: from 440 of 500, 30 * 3 is cut to 60 and kept as 20 * 3. From
    // 495, the 5 that remain don't divide by 3, so the streak is dropped.
    const auto won = std::min(end.BaseTrophyIncrease * streak, terms.MaxTrophies - terms.Trophies);
    rewards.Trophies = won % streak == 0 ? MatchReward{won / streak, streak} : MatchReward{won};
  } else if (end.BaseBatteryChange > 0) {  // between two leagues there are none
    rewards.Batteries = {end.BaseBatteryChange, streak, terms.LeagueMultiplier};
  }
  rewards.Coins = {end.BaseCoinChange, streak};
  return rewards;
}

std::int64_t CountUp(std::int64_t from, std::int64_t to, int step) {
  const double part = static_cast<double>(step) / CountSteps;
  return std::llrint(std::lerp(static_cast<double>(from), static_cast<double>(to), part));
}

}  // namespace Glintara::Views::Game
