/*
 * Checks that players keep their accounts, and hear the right error, when the identity service
 * turns them down. The fixture stands in front of the simulated service: while `refusals` is above
 * zero it answers requests itself and counts down, and after that it passes them on. The tests
 * first sign in undisturbed, then call `Refuse`, and compare errors and player ids. The last test
 * makes the service forget its accounts instead.
 */
#include "core/text/enum_name.h"
#include "services/accounts/sign_in_fixture.h"

namespace Qorvel::Authentication {
namespace {

using Engine::HttpResponse;
using Engine::Task;
using Qdk::Services::Identity::AuthenticationMethod;
using Qdk::Services::Identity::CodeOf;
using Qdk::Services::Identity::IdentityServiceErrorCategory;
using testing::EndsWith;
using testing::HasSubstr;

/// The identity service refuses requests for a while.
class RefusedAccountTest : public SignInFixture {
 protected:
  // A request is refused whatever it asks for, and doesn't reach `world`, so nothing changes
  // there.
  Task<HttpResponse> Answer(const Engine::HttpRequest& request) override {
    if (refusals == 0) return SignInFixture::Answer(request);
    --refusals;
    // Only the category differs from one refusal to the next, so different errors in the tests
    // come from the category alone. The doubled braces come out as single ones.
    return Task<HttpResponse>::Done(
        {.status = 400,
         .body = Core::Format(R"({{"http_code":400,"error_data":{{"code":400,"category":"{0}",)"
                              R"("message":"No","detail":"not JSON"}}}})",
                              category),
         .error = "HTTP/1.1 400"});
  }
  // The default is meant to outlast a test, or until `refusals` is set to 0. A small number lets
  // later requests through: with 1, only the next request is refused.
  void Refuse(std::string_view code, int times = 1000) {
    category = code;
    refusals = times;
  }

  std::string category;
  int refusals = 0;
};

TEST_F(RefusedAccountTest, NoRefusalLosesAnAccount) {
  const std::pair<const char*, std::function<void(Game&)>> states[] = {
      {"a guest", [](Game& game) { game.flow.Login(); }},
      {"a guest with a login",
       [](Game& game) {
         game.flow.Login();
         game.flow.Attach(AuthenticationMethod::Facebook);
       }},
      {"the newer one of two", [](Game& game) {
         game.flow.Login();
         game.flow.Login(AuthenticationMethod::Facebook, true);
       }}};
  for (const auto& [state, play] : states) {
    // Without its preferences the device has no accounts, so each state begins afresh. `world` and
    // the key file stay.
    std::filesystem::remove(folder.Path() / "preferences");
    Game first = Start();
    play(first);
    const auto player = client->PlayerId();
    for (const auto refusal : Core::EnumValues<IdentityServiceErrorCategory>) {
      // Values without a name are passed over. The others are tried on the same stored accounts
      // one after another, so harm done by one refusal would show in the following ones too.
      if (Core::EnumName(refusal).empty()) continue;
      SCOPED_TRACE(Core::Format("{0}, {1}", refusal, state));
      Game game = Start();
      // In the first round the game has just started and has no session. The login at the end of
      // that round makes the second one start signed in.
      for (const bool is_signed_in : {false, true}) {
        Refuse(CodeOf(refusal));
        EXPECT_FALSE(game.flow.Login().Result().IsSuccessful()) << is_signed_in;
        EXPECT_FALSE(game.flow.Attach(AuthenticationMethod::Facebook).Result().IsSuccessful());
        // The service answers again. If a refusal had removed the account, this login would end
        // with another player.
        refusals = 0;
        game.flow.Login();
        EXPECT_EQ(client->PlayerId(), player) << is_signed_in;
      }
    }
  }
}

TEST_F(RefusedAccountTest, AGuestWhoseTokenIsRefusedComesBackWithTheSecretOfTheInstallation) {
  const int guest = PlayerOf(Start().flow.Login().Result());
  // The one refusal hits the first request. The next one, the recovery with the install
  // credentials, gets through and finds the same guest.
  Refuse("qis.token.invalid", 1);
  EXPECT_EQ(PlayerOf(Start().flow.Login().Result()), guest);
  EXPECT_THAT(LastRequest().url, EndsWith("/account/recover_with_credentials"));
  // The attribute comes from the settings that `SignInFixture::Start` gives to each game.
  EXPECT_THAT(LastRequest().body,
              HasSubstr(R"("custom_attributes":{"request.client.client_id":"3"})"));

  // Now the recovery is refused as well, so the login fails and the error reaches the caller.
  Refuse("qis.token.invalid", 2);
  const auto refused = Start().flow.Login().Result();
  EXPECT_EQ(refused.ErrorValue().LoginError, LoginError::InvalidAuthToken);
  EXPECT_EQ(refused.ErrorInfo()->Message(),
            "Token issue failed: InvalidQisToken Can't verify qis auth token.");
}

TEST_F(RefusedAccountTest, WhoeverSignsInWithANetworkHearsWhyItIsRefused) {
  const std::pair<IdentityServiceErrorCategory, LoginError> refused[] = {
      {IdentityServiceErrorCategory::AccountBanned, LoginError::AccountBanned},
      {IdentityServiceErrorCategory::Inactive, LoginError::AccountInactive},
      {IdentityServiceErrorCategory::InvalidExtToken, LoginError::InvalidExtToken},
      {IdentityServiceErrorCategory::RequestDenied, LoginError::RequestDenied},
      {IdentityServiceErrorCategory::ServerInternal, LoginError::ServerInternal}};
  Game game = Start();
  for (const auto& [refusal, error] : refused) {
    // One refusal has to be enough: if the login were tried again, the second request would
    // succeed and there would be no error.
    Refuse(CodeOf(refusal), 1);
    const auto login = game.flow.Login(AuthenticationMethod::Facebook, true).Result();
    EXPECT_EQ(login.ErrorValue().LoginError, error) << Core::EnumName(refusal);
  }
}

TEST_F(RefusedAccountTest, ARefusedAccountLeavesTheCurrentOneSignedIn) {
  Game game = Start();
  const AccountDetails guest = game.flow.Login().Result().SuccessValue();
  game.flow.Login(AuthenticationMethod::Facebook, true);
  const auto player = client->PlayerId();
  Refuse("qis.account.accountNotFound");
  // The session of the Facebook player has to stay in place when the change to the guest fails.
  EXPECT_FALSE(game.flow.Login(guest).Result().IsSuccessful());
  EXPECT_EQ(client->PlayerId(), player);
}

TEST_F(RefusedAccountTest, WhoeverTriesAgainGoesOnWithAnotherAccount) {
  Game game = Start();
  const int first = PlayerOf(game.flow.Login().Result());
  // The service no longer knows the guest, but the device still has the account stored.
  world->ForgetAll();
  const auto refused = game.flow.Login().Result();
  EXPECT_EQ(refused.ErrorValue().LoginError, LoginError::AccountNotFound);
  EXPECT_EQ(refused.ErrorInfo()->Message(), "Token issue failed: NotFound");
  EXPECT_FALSE(client->HasUserAuth());

  // After the refusal there is no stored account left to sign in with, so only `Login`, which can
  // create one, helps the player on.
  EXPECT_EQ(game.flow.LoginExisting().Result().ErrorValue().LoginError,
            LoginError::NoLoginAvailable);
  const int second = PlayerOf(game.flow.Login().Result());
  // A failed login would give 0, which also differs from `first`. That is why both are checked.
  EXPECT_NE(second, 0);
  EXPECT_NE(second, first);
  EXPECT_EQ(PlayerOf(Start().flow.Login().Result()), second);
}

}  // namespace
}  // namespace Qorvel::Authentication
