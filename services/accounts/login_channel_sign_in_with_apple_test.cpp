/*
 * Runs the channel against fake phones and a prepared answer of the service. The fixture's answer
 * decides what the token request returns, and the recorded requests show what was sent. The tests
 * cover a full sign-in and logout, an authorisation that is cancelled or throws, and a platform
 * without its own sign-in.
 */
#include "services/accounts/login_channel_sign_in_with_apple.h"

#include "engine/storage/temporary_folder.h"
#include "services/services_fixture.h"

namespace Qorvel::Authentication::SignInWithApple {
namespace {

using Engine::Task;
using State = SignInWithAppleCredentialState;
using Authorisation = Task<Core::Util::Result<SiwaLoginInfo, LoginChannelFailure>>;

/// A phone whose owner is signed in.
class SignedInPhone final : public SignInWithAppleWrapper {
 public:
  Task<Core::Util::Result<SiwaLoginInfo, LoginChannelFailure>> Authenticate() override {
    return Task<Core::Util::Result<SiwaLoginInfo, LoginChannelFailure>>::Done(
        SiwaLoginInfo{.UserId = "sam", .AuthCode = "s3cret"});
  }
  Task<State> GetCredentialState(std::optional<std::string> user_id) override {
    // Only the id "sam" is authorized. An empty id doesn't equal it, so IsAuthenticated shows
    // whether the channel has stored the sign-in.
    return Task<State>::Done(user_id == "sam" ? State::Authorized : State::NotFound);
  }
};

class LoginChannelSignInWithAppleTest : public Qdk::Services::ServicesFixture {
 protected:
  // Has to be declared before the preferences, whose initialiser needs its path; it is also
  // destroyed after them.
  const Engine::TemporaryFolder folder;
  const std::shared_ptr<SecretPreferences> preferences = std::make_shared<SecretPreferences>(
      std::make_shared<Core::Util::Preferences>(), folder.Path() / "device.key");
};

TEST_F(LoginChannelSignInWithAppleTest, TradesTheCodeForATokenAndKeepsIt) {
  LoginChannelSignInWithApple channel(std::make_shared<SignedInPhone>(), client, preferences);
  // Nothing is stored yet, so the phone is asked with an empty id and answers NotFound.
  EXPECT_FALSE(channel.IsAuthenticated().Result());
  // The request succeeds here, but an empty token must not pass for a login.
  answer.body = R"({"accessToken":""})";
  EXPECT_EQ(channel.Login().Result().ErrorValue().LoginChannelFailure,
            LoginChannelFailure::ResponseParsing);

  answer.body = R"({"accessToken":"s3cret"})";
  const auto login = channel.Login().Result().SuccessValue();
  EXPECT_EQ(login.Type, LoginChannelBase::Method::SignInWithApple);
  EXPECT_EQ(channel.AuthenticationMethod(), login.Type);
  EXPECT_EQ(login.Identifier, "sam");
  EXPECT_EQ(login.Secret, "s3cret");
  EXPECT_EQ(LastRequest().url, "https://services.example/issuetoken");
  // This is the phone's code and not the token, though both have the same text in this test.
  EXPECT_EQ(LastHeaders()["auth-code"], "s3cret");
  EXPECT_EQ(LastHeaders()["network-id"], "54");
  // Proves that Login stored the user id: the channel has no other place to take it from.
  EXPECT_TRUE(channel.IsAuthenticated().Result());
  // Needs no wait, since the channel deletes the entry before it returns its finished task.
  channel.Logout();
  EXPECT_FALSE(channel.IsAuthenticated().Result());
}

TEST_F(LoginChannelSignInWithAppleTest, AnAuthorisationThatBreaksIsOnlyAFailedLogin) {
  // Returns the same prepared task at each call, so the channel meets a task that ended without a
  // result.
  struct BrokenPhone final : SignInWithAppleWrapper {
    explicit BrokenPhone(Authorisation outcome) : _outcome(std::move(outcome)) {}
    Authorisation Authenticate() override { return _outcome; }
    const Authorisation _outcome;
  };
  for (const auto& [outcome, failure] :
       {std::pair(Authorisation::Cancelled(), LoginChannelFailure::Canceled),
        std::pair(Authorisation::Failed(std::runtime_error("broken")),
                  LoginChannelFailure::Unknown)}) {
    LoginChannelSignInWithApple channel(std::make_shared<BrokenPhone>(outcome), client,
                                        preferences);
    // An exception that got out of Login would break the test at Result, before the failures are
    // compared.
    EXPECT_EQ(channel.Login().Result().ErrorValue().LoginChannelFailure, failure);
  }
}

TEST_F(LoginChannelSignInWithAppleTest, AsksNobodyOnOtherPhones) {
  LoginChannelSignInWithApple channel(std::make_shared<SignInWithAppleWrapper>(), client,
                                      preferences);
  EXPECT_EQ(channel.Login().Result().ErrorValue().LoginChannelFailure,
            LoginChannelFailure::NotSupported);
  EXPECT_FALSE(channel.IsAuthenticated().Result());
  // Login has to give up before the token request, because there is no code to trade.
  EXPECT_TRUE(http->Requests().empty());
  // The message tells the two wrappers apart, as the base class has another text with the same
  // failure.
  EXPECT_EQ(SignInWithAppleWrapperNoOp().Authenticate().Result().ErrorInfo()->Message(),
            "NoOp implementation");
}

}  // namespace
}  // namespace Qorvel::Authentication::SignInWithApple
