/*
 * Checks that the login records are read from JSON by their keys, and what becomes of missing and
 * unknown ones.
 */
#include "game/protocol/messages/login_records.h"

#include <gtest/gtest.h>

#include "core/json/record_json.h"

namespace Glintara::Network::Rest::Response {
namespace {

using Qorvel::FromJson;

TEST(LoginRecords, AreReadByTheirShortKeys) {
  // The key "r" stands for the reason outside, here 500, and for the streak mode inside "i", here
  // 2. The unknown "x" does no harm.
  const auto response = FromJson<LoginRewardResponse>(R"({"r":500,"i":{"a":250,"r":2},"x":[]})");
  ASSERT_TRUE(response && response->Reward);
  EXPECT_EQ(response->Reason, ELoginRewardReason::FbAttachBonus);
  EXPECT_EQ(response->Reward->Amount, 250);
  EXPECT_EQ(response->Reward->StreakMode, 2);
  // An empty object still gives a response, only without a reward.
  EXPECT_FALSE(FromJson<LoginRewardResponse>("{}")->Reward);

  EXPECT_EQ(FromJson<ServerList>(R"({"host":"game.example","port":7070})")->ToString(),
            "Host: game.example, Port: 7070");
  EXPECT_EQ(FromJson<ServerList>(R"({"host":"game.example"})")->Port, 0);
}

}  // namespace
}  // namespace Glintara::Network::Rest::Response
