/*
 * Runs the league model against a clock and a signed-in user with id 7. The tests hand it server
 * messages directly and check the zones of the table, what survives incomplete or extreme
 * messages, which multiplier a match counts, and what can be consumed once. Times are compared
 * exactly, which works because the clock stands still between the calls.
 */
#include "game/shell/models/league_model.h"

#include <gmock/gmock.h>
#include <limits>

#include "core/json/record_json.h"
#include "game/shell/models/user_data_model.h"
#include "testing/stepped_loop.h"

namespace Glintara::Data {
namespace {

using namespace std::chrono_literals;
using Network::Socket::Response::LeagueInfoResponse;
using testing::ElementsAre;

class LeagueModelTest : public testing::Test {
 protected:
  LeagueModelTest() { user.Update(Network::Rest::Response::WebLoginResponse{.UserId = 7}); }

  static LeagueRankingData Rankings(int count, int promotion, int demotion) {
    LeagueRankingData rankings{.Promotion = promotion, .Demotion = demotion};
    // User ids equal ranks, so user 7 is seventh in a table of 20 and absent from one of 4.
    for (int i = 1; i <= count; ++i) rankings.Leaderboard.push_back({.UserId = i, .Ranking = i});
    return rankings;
  }

  /// "^^...v" for two that go up and one that goes down.
  std::string Zones() const {
    std::string zones;
    for (const auto& row : league.Leaderboard().Rows()) {
      // The status serves as an index, which relies on idle, promoting and demoting being 0, 1 and
      // 2.
      zones += ".^v"[static_cast<std::size_t>(row.RankingStatus)];
    }
    return zones;
  }

  // Declared first, so the loop and its clock exist before the models and outlive them.
  Testing::SteppedLoop main;
  UserDataModel user;
  LeagueModel league;
};

TEST_F(LeagueModelTest, TheFirstOfTheTableGoUpAndTheLastGoDown) {
  league.InitializeLeagueLeaderboard(Rankings(20, 3, 5));
  EXPECT_EQ(Zones(), "^^^............vvvvv");
  ASSERT_TRUE(league.Leaderboard().LocalUserData());
  EXPECT_EQ(league.Leaderboard().LocalUserData()->Ranking, 7);

  league.InitializeLeagueLeaderboard(Rankings(4, 0, 0));
  EXPECT_EQ(Zones(), "....");
  EXPECT_FALSE(league.Leaderboard().LocalUserData());
  // Negative zones mean that nobody moves, and even the smallest int must not upset the
  // arithmetic.
  league.InitializeLeagueLeaderboard(Rankings(2, -3, std::numeric_limits<int>::min()));
  EXPECT_EQ(Zones(), "..");
}

TEST_F(LeagueModelTest, FollowsTheServerAndKeepsWhatItDoesNotSay) {
  LeagueInfoResponse info;
  info.LeagueName = "senior";
  info.RemainingTimeInSeconds = 600;
  info.LeagueDuration = 86400;
  league.Update(info);
  EXPECT_EQ(league.UserLeague(), ELeague::Senior);
  EXPECT_EQ(league.LeagueTotalDurationInMinutes(), 1440);
  EXPECT_EQ(league.ActiveUntil(), main.clock.UtcNow() + 10min);

  // "Legend" is no known league, so Senior stays. The longest possible time must still end in the
  // future instead of wrapping into the past.
  info.LeagueName = "Legend";
  info.RemainingTimeInSeconds = std::numeric_limits<std::int64_t>::max();
  league.Update(info);
  EXPECT_EQ(league.UserLeague(), ELeague::Senior);
  EXPECT_GT(league.ActiveUntil(), main.clock.UtcNow());
  info.LeagueName.reset();
  // A negative remaining time counts as zero, so the league ends right now.
  info.RemainingTimeInSeconds = -5;
  league.Update(info);
  EXPECT_EQ(league.UserLeague(), ELeague::Senior);
  EXPECT_EQ(league.ActiveUntil(), main.clock.UtcNow());
}

TEST_F(LeagueModelTest, AMatchCountsWhatWasActiveWhenItBegan) {
  league.CacheActiveMultiplier();
  EXPECT_EQ(league.CachedMultiplier(), 1);

  LeagueInfoResponse info;
  info.Multipliers = {1, 2, 3};
  info.MultiplierIndex = 1;
  league.Update(info);
  league.CacheActiveMultiplier();
  EXPECT_EQ(league.CachedMultiplier(), 2);
  Network::Socket::Response::LeagueWinResponse win;
  win.NewMultiplierIndex = 2;
  league.LeagueWin(win);
  // The win has made the third multiplier active, but the match under way keeps the 2 it began
  // with.
  EXPECT_EQ(league.CachedMultiplier(), 2);
  // Just outside the list of three on both sides; neither may disturb the active one.
  for (const int absent : {-1, 3}) league.UpdateMultiplierIndex(absent);
  league.CacheActiveMultiplier();
  EXPECT_EQ(league.CachedMultiplier(), 3);

  // A pending offer at the start of a match means the multiplier wasn't bought back, so the first
  // one, 1, becomes active.
  league.CacheSaveMultiplierResponse(Network::Socket::Response::SaveMultiplierResponse());
  league.CacheActiveMultiplier();
  EXPECT_EQ(league.CachedMultiplier(), 1) << "it was lost, and not bought back";
  league.UpdateMultiplierIndex(2);
  league.CacheActiveMultiplier();
  EXPECT_EQ(league.CachedMultiplier(), 3) << "the one of later matches isn't lost";

  // `Reset` empties the list of multipliers, while the win and the cached 3 are kept outside the
  // state it clears.
  league.Reset();
  EXPECT_TRUE(league.TryConsumeWinResult()) << "the end screen still has to show it";
  EXPECT_FALSE(league.TryConsumeWinResult());
  EXPECT_EQ(league.CachedMultiplier(), 3);
  EXPECT_FALSE(league.TryGetActiveMultiplierData());
}

TEST_F(LeagueModelTest, OnlyTheFirstRewardOfAClaimIsGiven) {
  // An empty claim still counts as fetched, and yields no rewards.
  league.SaveRewardClaimResponse({});
  EXPECT_TRUE(league.ClaimInfoFetched());
  EXPECT_THAT(RewardsOf(*league.TryConsumeClaimResponse()), testing::IsEmpty());

  // The first reward has zero coins and two kinds of boosters, so two entries are expected; the
  // 500 coins of the second reward must not appear.
  league.SaveRewardClaimResponse(*Qorvel::FromJson<LeagueRewardClaimResponse>(
      R"({"r":[{"a":0,"g":[{"i":13,"c":2},{"i":3,"c":1}]},{"a":500}],"o":1,"n":2})"));
  const auto amount = [](int number) { return testing::Field(&RewardData::Amount, number); };
  const auto claim = league.TryConsumeClaimResponse();
  EXPECT_THAT(RewardsOf(*claim), ElementsAre(amount(2), amount(1)));
  EXPECT_EQ(claim->NewLeague, ELeague::Senior);
  EXPECT_FALSE(league.TryConsumeClaimResponse());
}

}  // namespace
}  // namespace Glintara::Data
