/*
 * Parses a prize of 3000000000 coins from JSON and expects it back unchanged, as a signed 32-bit
 * number ends at 2147483647.
 */
#include "game/protocol/web/league_records.h"

#include <gtest/gtest.h>

#include "core/json/record_json.h"

namespace Glintara::Data {
namespace {

TEST(LeagueRecords, APrizeMayBeMoreCoinsThan32BitsHold) {
  const auto prizes = Qorvel::FromJson<LeagueRewardDefinitionResponse>(
      R"({"l":[{"r":1,"c":4,"b":[{"b":0,"a":3000000000}]}]})");
  EXPECT_EQ(prizes->LeagueRewardDefinitions.at(0).Reward.at(0).Amount, 3'000'000'000);
}

}  // namespace
}  // namespace Glintara::Data
