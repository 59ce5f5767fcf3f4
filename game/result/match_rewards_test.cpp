/*
 * Checks the reward arithmetic on plain values. A table runs one server response through wins and
 * losses under different terms, and the shorter tests cover a response without amounts, a league
 * win without batteries, the correction by a known total, and the rounding while counting.
 */
#include "game/result/match_rewards.h"

#include <gmock/gmock.h>
#include <vector>

namespace Glintara::Views::Game {
namespace {

TEST(MatchRewardsTest, DependOnTrophiesAndStreak) {
  const Network::Socket::Response::GameEndResponse end{.BaseTrophyIncrease = 30,
                                                       .BaseTrophyDecrease = 20,
                                                       .BaseCoinChange = 50,
                                                       .BaseBatteryChange = 4,
                                                       .StreakModeMultiplier = 3};
  using Reward = std::optional<MatchReward>;
  struct Case {
    const char* What;
    bool HasWon;
    RewardTerms Terms;
    Reward Trophies, Batteries, Coins;
  };
  // The response is the same in each case, so the outcome and the terms alone make the difference.
  // Cases without an active streak expect multiplier 1, although the response says 3. In the
  // league, 4 * 3 * 2 stands for 24 batteries.
  const Case cases[] = {
      {"won", true, {100, 500}, {{30, 1}}, {}, {{50, 1}}},
      {"won in a streak", true, {100, 500, true}, {{30, 3}}, {}, {{50, 3}}},
      {"won the last trophies", true, {440, 500, true}, {{20, 3}}, {}, {{50, 3}}},
      {"won a last few that no streak explains", true, {495, 500, true}, {{5, 1}}, {}, {{50, 3}}},
      {"won in a league", true, {500, 500, true, 2}, {}, {{4, 3, 2}}, {{50, 3}}},
      {"lost", false, {100, 500, true}, {{-20, 1}}, {}, {}},
      {"lost the only trophies", false, {7, 500}, {{-7, 1}}, {}, {}},
      {"lost without any", false, {0, 500}, {}, {}, {}},
      {"lost in a league", false, {500, 500}, {}, {}, {}},
  };
  for (const Case& one : cases) {
    SCOPED_TRACE(one.What);
    const MatchRewards rewards = MatchRewards::Of(end, one.HasWon, one.Terms);
    EXPECT_EQ(rewards.Trophies, one.Trophies);
    EXPECT_EQ(rewards.Batteries, one.Batteries);
    EXPECT_EQ(rewards.Coins, one.Coins);
  }
}

TEST(MatchRewardsTest, ADuelOfFriendsBringsAndCostsNothing) {
  for (const bool has_won : {true, false}) {
    // 500 of 500 trophies takes the league path, 100 the trophy path.
    for (const int trophies : {100, 500}) {
      const auto rewards = MatchRewards::Of({}, has_won, {trophies, 500});
      EXPECT_FALSE(rewards.Trophies || rewards.Batteries || rewards.Coins);
    }
  }
}

TEST(MatchRewardsTest, BetweenTwoLeaguesThereAreNoBatteries) {
  // The coins keep this from counting as a match for fun, which would bring nothing at all.
  const auto rewards = MatchRewards::Of({.BaseCoinChange = 50}, true, {500, 500});
  EXPECT_FALSE(rewards.Batteries);
  EXPECT_TRUE(rewards.Coins);
}

TEST(MatchRewardsTest, TheServersTotalDecides) {
  MatchReward batteries{.Base = 20, .StreakMultiplier = 2};
  batteries.SetTotal(120);
  EXPECT_EQ(batteries, (MatchReward{20, 2, 3}));
  // The league multiplier 3 set above plays no part: 50 is compared with 20 * 2 again, doesn't
  // divide by 40, and replaces the multipliers too.
  batteries.SetTotal(50);
  EXPECT_EQ(batteries, (MatchReward{50}));
}

TEST(MatchRewardsTest, AreCountedUpInEvenSteps) {
  std::vector<std::int64_t> seen;
  // Each step adds 2.5, and halves go to the even neighbour in the default rounding mode: 12.5
  // gives 12, but 17.5 gives 18.
  for (int step = 1; step <= CountSteps; ++step) seen.push_back(CountUp(10, 30, step));
  EXPECT_THAT(seen, testing::ElementsAre(12, 15, 18, 20, 22, 25, 28, 30));
}

}  // namespace
}  // namespace Glintara::Views::Game
