#include "services/accounts/authentication_flow.h"

#include "services/accounts/sign_in_fixture.h"

namespace Qorvel::Authentication {
namespace {

using Qdk::Services::Identity::AuthenticationMethod;
using testing::EndsWith;
using testing::HasSubstr;

class AuthenticationFlowTest : public SignInFixture {};

TEST_F(AuthenticationFlowTest, AGuestComesBackWithWhatTheDeviceKnows) {
  const int guest = PlayerOf(Start({.Locale = "de_DE"}).flow.Login().Result());
  EXPECT_EQ(guest, IdentityWorld::FirstPlayer);
  EXPECT_THAT(LastRequest().url, EndsWith("qis/v2/app/5000001/account/create"));
  EXPECT_EQ(LastRequest().body,
            R"({"locale":"en_US","custom_attributes":{"request.client.client_id":"3"}})");
  EXPECT_FALSE(LastHeaders().contains("Authorization"));

  Game game = Start();
  EXPECT_EQ(PlayerOf(game.flow.Login().Result()), guest);
  EXPECT_THAT(LastRequest().url, EndsWith("qis/v2/app/5000001/token/refresh/v2"));
  EXPECT_EQ(LastRequest().body, R"({"install_credentials":{"id":"70001","secret":"s3cret-0"},)"
                                R"("token":"s3cret-token-1798027201",)"
                                R"("custom_attributes":{"request.client.client_id":"3"}})");
  EXPECT_EQ(client->Session()->PlayerId.Value(), guest);
  EXPECT_TRUE(game.flow.Account()->IsAnonymous());
}

TEST_F(AuthenticationFlowTest, ASocialLoginCreatesAnAccountOnceAndRecoversItElsewhere) {
  const int player = PlayerOf(Start().flow.Login(AuthenticationMethod::Facebook, true).Result());
  EXPECT_EQ(player, IdentityWorld::FirstPlayer);
  EXPECT_THAT(LastRequest().body,
              HasSubstr(R"("login":{"type":"FB","secret":"local-token"},"loc)"));

  std::filesystem::remove(folder.Path() / "preferences");
  Game other_device = Start();
  EXPECT_EQ(PlayerOf(other_device.flow.Login(AuthenticationMethod::Facebook, true).Result()),
            player);
  EXPECT_THAT(LastRequest().url, EndsWith("/account/recover"));
  EXPECT_FALSE(other_device.flow.Account()->IsAnonymous());
}

}  // namespace
}  // namespace Qorvel::Authentication
