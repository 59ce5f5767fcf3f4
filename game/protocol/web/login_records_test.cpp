/*
 * Feeds JSON text to FromJson and checks the records that come out. The first test covers the
 * short keys and the values left when a key is missing; the second writes a full welcome back with
 * ToJson and compares the texts.
 */
#include "game/protocol/web/login_records.h"

#include <gtest/gtest.h>

#include "core/json/record_json.h"

namespace Glintara::Network::Rest::Response {
namespace {

using Qorvel::FromJson;

TEST(LoginRecords, AreReadByTheirShortKeys) {
  // The key "r" occurs at two levels: outside it is the reason, inside "i" the streak mode, so 500
  // and 2 must not change places.
  const auto response = FromJson<LoginRewardResponse>(R"({"r":500,"i":{"a":250,"r":2},"x":[]})");
  ASSERT_TRUE(response && response->Reward);
  EXPECT_EQ(response->Reason, ELoginRewardReason::FbAttachBonus);
  EXPECT_EQ(response->Reward->Amount, 250);
  EXPECT_EQ(response->Reward->StreakMode, 2);
  EXPECT_FALSE(FromJson<LoginRewardResponse>("{}")->Reward);

  EXPECT_EQ(FromJson<ServerList>(R"({"host":"game.example","port":7070})")->ToString(),
            "Host: game.example, Port: 7070");
  EXPECT_EQ(FromJson<ServerList>(R"({"host":"game.example"})")->Port, 0);
}

TEST(LoginRecords, TheWelcomeIsReadToItsLastWord) {
  const std::string welcome =
      R"({"error":3,"game_token":"s3cret","web_token":"s3cret","user_uid":7,"user_new_user":true,)"
      R"("user_days_since_install":4,"servers":[{"host":"game.example","port":7070}],)"
      R"("attach_bonus":250,"o":{"r":500,"i":{"a":250,"r":2}},"e":1,"has_version_update":true,)"
      R"("store_url":"a","title":"b","description":"c","force_update":true,"text_title":"d",)"
      R"("text_message":"e","text_footer_message":"f","text_accept_button":"g",)"
      R"("text_tos_button":"h","tos_url":"i","text_pp_button":"j","pp_url":"k",)"
      R"("tos_upd_mandatory":true,"pp_upd_mandatory":true})";
  // Comparing whole texts also checks the order of the keys, and a member that is not read or not
  // written shows up as a difference.
  EXPECT_EQ(Qorvel::ToJson(*FromJson<WebLoginResponse>(welcome)), welcome);
}

}  // namespace
}  // namespace Glintara::Network::Rest::Response
