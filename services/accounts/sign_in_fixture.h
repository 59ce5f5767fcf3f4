/*
 * Plays a game on a simulated device that a test can start several times. `Start` makes anew what
 * a running game has: the store, the secrets, the accounts, the context and the flow. The folder,
 * the client, the simulated services and the login channels belong to the fixture, so a second
 * start finds what the first has left. Requests of the client come to `Answer`, which hands them
 * to `world`. `AnsweringPlayer` keeps the prompts for the test to answer, and replies to the other
 * questions at once.
 */
#pragma once

#include <filesystem>
#include <memory>

#include "engine/device/local_social_login.h"
#include "engine/runtime/workers.h"
#include "engine/storage/temporary_folder.h"
#include "services/accounts/authentication_flow.h"
#include "services/accounts/facebook_wrapper.h"
#include "services/accounts/identity_world_fixture.h"
#include "services/accounts/login_channel_facebook.h"
#include "services/services_fixture.h"

namespace Qorvel::Authentication {

/// A game that shows prompts, and a player who answers when the test says so.
struct AnsweringPlayer : AuthenticationFlowCallbacks {
  // Keeping the pointer keeps the question open, because a prompt cancels itself when it is
  // destroyed. A second prompt of the same kind pushes out the first, which is cancelled if nobody
  // else holds it.
  void OnPromptUserAccountLogin(std::shared_ptr<QorvelAccountLoginFlow> prompt) override {
    email = std::move(prompt);
  }
  void OnPromptAuthCode(std::shared_ptr<QorvelAccountAuthCodeFlow> prompt) override {
    code = std::move(prompt);
  }
  // Shares `email` with the login prompt, so the later of the two replaces the earlier.
  void OnPromptEmailChange(std::shared_ptr<QorvelAccountLoginFlow> prompt) override {
    email = std::move(prompt);
  }
  void OnPromptCaptcha(std::shared_ptr<CaptchaChallengeFlow> prompt) override {
    captcha = std::move(prompt);
  }
  Engine::Task<SecurityMethodChoice> OnHandleSecurityChallenge(
      std::optional<std::string>, Qdk::Services::Identity::SecurityChallengeInfo) override {
    // The answer is what `choice` holds when the question comes, so a test has to change it
    // beforehand. The same goes for `confirmation`.
    return Engine::Task<SecurityMethodChoice>::Done(choice);
  }
  Engine::Task<ConfirmCreateResult> OnConfirmCreateAccount(std::string, bool) override {
    return Engine::Task<ConfirmCreateResult>::Done(confirmation);
  }

  Engine::Task<> OnVerificationLinkSent(std::string address) override {
    sent_link = std::move(address);
    return Engine::Task<>::Done();
  }

  std::string sent_link;
  std::shared_ptr<QorvelAccountLoginFlow> email;
  std::shared_ptr<QorvelAccountAuthCodeFlow> code;
  std::shared_ptr<CaptchaChallengeFlow> captcha;
  SecurityMethodChoice choice = SecurityMethodChoice::Captcha;
  ConfirmCreateResult confirmation{.Confirmed = true, .OptIn = true};
};

/// For tests: a game that can be started again and again on the same device.
class SignInFixture : public Qdk::Services::ServicesFixture {
 protected:
  /// What lasts from a start to the end of the game.
  struct Game {
    // The preferences are made from a reference to the store and don't own it, so the game has to.
    // As the first member it is destroyed last, after the accounts and the flow that use it.
    std::shared_ptr<Engine::KeyValueStore> store;
    std::shared_ptr<AuthenticationFlowContext> context;
    std::shared_ptr<AccountStore> accounts;
    AuthenticationFlow flow;
  };

  Game Start(AuthenticationFlowSettings settings = {}) {
    const auto store = std::make_shared<Engine::KeyValueStore>(folder.Path() / "preferences");
    const auto preferences = std::make_shared<Core::Util::Preferences>(*store);
    const auto secrets =
        std::make_shared<SecretPreferences>(preferences, folder.Path() / "device.key");
    const auto accounts = std::make_shared<AccountStore>(secrets, "5000001");
    // Replaces any custom attributes that the test has passed in.
    settings.CustomAttributes = {{"request.client.client_id", "3"}};
    // The client is shared by all games of a test. Without this, a new game would begin with the
    // session of the one before.
    client->SetSession(nullptr);
    const auto context = std::make_shared<AuthenticationFlowContext>(AuthenticationFlowContext{
        .Settings = settings,
        .AccountStore = accounts,
        .SsoTokenStore = std::make_shared<SsoTokenStore>(
            std::make_shared<SsoTokenStorePreferences>(secrets, "5000001")),
        .Tracking = std::make_shared<AuthenticationFlowTracking>(
            [told = told](const auto&, auto, const Qdk::Services::Track::Taxonomy& step) {
              // Joins the levels that are set with spaces. One without a value leaves no gap: `a`,
              // nothing and `b` become `a b`.
              std::string text;
              for (const auto& level :
                   {step.Kingdom, step.Phylum, step.Class, step.Family, step.Genus}) {
                if (level) text += (text.empty() ? "" : " ") + *level;
              }
              // The lambda has its own pointer to the list, and all starts add to the same one, so
              // it tells the steps of every game in order.
              told->push_back(text);
            }),
        .IdentityService = std::make_shared<Qdk::Services::Identity::IdentityService>(client),
        .MessagingService =
            std::make_shared<Qdk::Services::Messaging::MessagingService>(client, phone),
        .ServiceClient = client,
        .LoginChannels = channels});
    return {store, context, accounts, AuthenticationFlow(context)};
  }

  Engine::Task<Engine::HttpResponse> Answer(const Engine::HttpRequest& request) override {
    return Engine::Task<Engine::HttpResponse>::Done(world->Answer(request));
  }

  // A failed login gives the player id of a default account, which the tests recognize as 0.
  static int PlayerOf(const LoginResult& result) {
    return static_cast<int>(result.SuccessOrDefault().GameAccount.PlayerId.Value());
  }

  /// What telemetry hears of the way to an account.
  const std::shared_ptr<std::vector<std::string>> told =
      std::make_shared<std::vector<std::string>>();
  /// What one game has stored is on the disk when the next one starts.
  const Engine::Workers at_once{0};
  const Engine::TemporaryFolder folder;
  IdentityWorld own_world;
  // A pointer, so that a test can send the requests to another world than its own.
  IdentityWorld* world = &own_world;
  const std::shared_ptr<Engine::LocalSocialLogin> social_network =
      std::make_shared<Engine::LocalSocialLogin>();
  // Has to come after `social_network`, which it is made from: members are initialized in the
  // order of their declaration.
  LoginChannels channels = {std::make_shared<Facebook::LoginChannelFacebook>(
      std::make_shared<Facebook::FacebookWrapper>(social_network),
      Facebook::LoginChannelFacebookSettings{})};
};

}  // namespace Qorvel::Authentication
