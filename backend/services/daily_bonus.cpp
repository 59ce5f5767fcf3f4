/*
 * Works out the day's reward on a copy of the player, books it, and describes the whole week in
 * the same answer. A second call on the same day books nothing and leaves `TodayBonus` empty.
 */
#include "backend/services/daily_bonus.h"

#include <array>
#include <cstdint>

#include "game/match3/moves/booster_type.h"

namespace Glintara::Servers {

namespace {

constexpr auto Lightning = Core::Match3::EBoosterType::Lightning;
constexpr int DaysAway = 7;

const std::array<Reward, 7> Week{
    {{.CoinAward = 50},
     {.BoosterRewards = {{Lightning, 1}}},
     {.CoinAward = 100},
     {.IsStreakMode = true},
     {.CoinAward = 150},
     {.BoosterRewards = {{Lightning, 2}}},
     {.BoosterRewards = {{Lightning, 3}}, .CoinAward = 300, .IsStreakMode = true}}};
const Reward WelcomeBack{.BoosterRewards = {{Lightning, 2}}, .CoinAward = 200};

}  // namespace

Data::DailyBonusResponse GiveDailyBonus(World& world, int id) {
  Player player = world.players.Get(id);
  const std::int64_t today = player.DayOf(world.Now());
  Data::DailyBonusResponse answer{.CurrentDay = player.BonusDays, .Status = "new"};
  for (const Reward& reward : Week) answer.Bonuses.push_back(PartsOf(reward));
  if (today > player.LastBonusDay.value_or(0)) {
    // The week repeats without end: after 9 earlier bonuses, 9 % 7 = 2 picks the third entry, 100
    // coins.
    answer.TodayBonus = Week[static_cast<std::size_t>(player.BonusDays) % Week.size()];
    // Without an earlier bonus the difference is 0, so newcomers aren't welcomed back. Day 100
    // followed by day 107 gives 7, which is enough.
    if (today - player.LastBonusDay.value_or(today) >= DaysAway) {
      answer.ComebackReward = WelcomeBack;
    }
    ++player.BonusDays;
    player.LastBonusDay = today;
    world.players.Give(player, *answer.TodayBonus, world.Now());
    if (answer.ComebackReward) world.players.Give(player, WelcomeBack, world.Now());
    world.players.TellOfChange(id);
  }
  return answer;
}

}  // namespace Glintara::Servers
