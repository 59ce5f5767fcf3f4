#include "framework/adapters/qis_authentication.h"

#include <gmock/gmock.h>

#include "core/packages/qdk_dependency_core_util.h"
#include "core/web/engine_web_client.h"
#include "engine/device/local_social_login.h"
#include "engine/storage/configuration.h"
#include "engine/storage/temporary_folder.h"
#include "framework/log/qtr_logger.h"
#include "services/accounts/identity_world_fixture.h"
#include "services/accounts/qdk_dependency_authentication.h"
#include "testing/fake_http.h"
#include "testing/stepped_loop.h"

namespace Qtr::Systems::Authentication {
namespace {

using Logging::QtrLogger;
using Qorvel::Core::Qdk;
using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

// Gives each test a fresh world, social login and data folder. The members are built before the
// constructor's body runs, so `services` and `authentication` exist before the log is initialized.
// The destructor's body ends the log before the members go.
class QisAuthenticationTest : public testing::Test {
 protected:
  QisAuthenticationTest() { QtrLogger::Initialize({}); }
  ~QisAuthenticationTest() override { QtrLogger::Terminate(); }

  // Runs as the initializer of `services`, so it may use just the members declared above that one:
  // `http` and `network` are handed over here, and `told` is filled later through the captured
  // `this`.
  Qdk Build() {
    Qdk::Builder builder({"5000001", "1.0"});
    builder.Register<Qorvel::Core::QdkDependencyCoreUtilEngine>();
    builder.Register<Qorvel::Authentication::QdkDependencyAuthenticationFacebook>();
    builder.Set<Qorvel::Core::Net::WebClientBase>(
        std::make_shared<Qorvel::Core::Net::EngineWebClient>(Qorvel::Core::Net::NetSettings{},
                                                             http));
    builder.Set<Engine::SocialLogin>(network);
    using Qorvel::Qdk::Services::Track::LogCount;
    // Takes the place of the counting service. Counts of other kingdoms are dropped, so `told`
    // isn't mixed with what login and attaching report. A count without a class is kept as an
    // empty text.
    builder.Set<LogCount>(LogCount([this](const std::string&, auto, const auto& step) {
      if (step.Kingdom == "settings_manage") told.push_back(step.Class.value_or(""));
    }));
    return builder.Build();
  }

  const Engine::TemporaryDataFolder data;
  Engine::Configuration configuration{"services.address = https://services.example/"};
  const Engine::MakeCurrent<Engine::Configuration> current{configuration};
  Testing::SteppedLoop main;
  Qorvel::Authentication::IdentityWorld world;
  // The answer is computed at once and returned as a finished task. `world` must be declared
  // before this member, as the lambda reaches it through `this`.
  const std::shared_ptr<Testing::FakeHttp> http =
      std::make_shared<Testing::FakeHttp>([this](const Engine::HttpRequest& request) {
        return Engine::Task<Engine::HttpResponse>::Done(world.Answer(request));
      });
  const std::shared_ptr<Engine::LocalSocialLogin> network =
      std::make_shared<Engine::LocalSocialLogin>();
  /// What telemetry hears of each wish to log out.
  std::vector<std::string> told;
  const Qdk services = Build();
  // Comes last because it takes the finished `services`.
  QisAuthentication authentication{services};
};

// Follows one account through its whole life: nobody, guest, secured by Facebook, logged out. The
// steps build on each other, so they can't be reordered.
TEST_F(QisAuthenticationTest, AGuestSecuresTheAccountAndLogsOut) {
  EXPECT_EQ(authentication.PlayerId(), "");
  EXPECT_FALSE(authentication.HasAnyAccount());
  EXPECT_EQ(authentication.Login(AuthenticationMethod::LegacyAnon).Result(), LoginState::Success);
  EXPECT_EQ(authentication.PlayerId(), "3001000");
  // Proves that the token really contains this text. Without it, the check at the end that the log
  // doesn't contain it would mean nothing.
  EXPECT_THAT(authentication.QisToken(), HasSubstr("s3cret"));
  EXPECT_TRUE(authentication.HasAnonymousAccount());
  EXPECT_FALSE(authentication.IsAccountSecured());
  EXPECT_EQ(authentication.GetLoginMethod(), "guest");

  const auto preferences = services.Get<Qorvel::Core::Util::Preferences>();
  const auto attach = [&] {
    return authentication.AttachAccount(AuthenticationMethod::Facebook).Result().State;
  };
  EXPECT_EQ(attach(), AttachState::Success);
  EXPECT_TRUE(authentication.IsAccountSecuredByFacebook());
  EXPECT_EQ(authentication.GetLoginMethod(), "facebook");
  // Attaching turns the guest into a secured account, so the same player no longer counts as
  // anonymous.
  EXPECT_FALSE(authentication.HasAnonymousAccount());
  EXPECT_EQ(preferences->GetString("FirstTimeAccountAttachMethod"), "Facebook");
  // The key is removed to see whether a second attach writes it again. It succeeds but leaves the
  // key absent, since the account was secured before.
  preferences->DeleteKey("FirstTimeAccountAttachMethod");
  EXPECT_EQ(attach(), AttachState::Success);
  EXPECT_FALSE(preferences->HasKey("FirstTimeAccountAttachMethod"));

  authentication.Logout();
  EXPECT_FALSE(authentication.HasAnyAccount());
  EXPECT_FALSE(network->IsLoggedIn());
  // Nobody is logged in any more, so this second wish is submitted and fails. Together the two
  // calls give the four entries in `told`.
  authentication.Logout();
  EXPECT_THAT(told, testing::ElementsAre("submit", "success", "submit", "fail"));
  EXPECT_THAT(QtrLogger::ReadLogs().value(),
              AllOf(HasSubstr("[QisAuthentication]::AttachAccount Facebook successful."),
                    HasSubstr("| ERROR | [QisAuthentication]::Logout NotLoggedIn"),
                    Not(HasSubstr("s3cret"))));
}

TEST_F(QisAuthenticationTest, TellsWhyALoginCouldNotBeAttached) {
  // This player already owns the login that `network` hands out, so the guest's attempt to attach
  // it must end in a conflict.
  const int mira = world.AddPlayer("local-token");
  authentication.Login();
  const auto attach = [&] {
    return authentication.AttachAccount(AuthenticationMethod::Facebook).Result();
  };
  // A conflict is no error: the state asks for a popup, `Error` stays empty, and `Conflict` names
  // the other player and carries the credentials to log in as that player.
  const AttachResult conflict = attach();
  EXPECT_EQ(conflict.State, AttachState::WaitingForPopup);
  EXPECT_EQ(conflict.Conflict->PlayerId->Value(), mira);
  EXPECT_EQ(conflict.Error, "");
  // Choosing the other account means logging in with the credentials from the conflict, after
  // which the player id is the other player's.
  EXPECT_EQ(authentication.Login(conflict.Conflict->LoginCredentials).Result(),
            LoginState::Success);
  EXPECT_EQ(authentication.PlayerId(), Qorvel::Core::ToText(mira));

  // The network's own login is ended first, so that the answers set below decide how the next
  // attempts end.
  network->Logout();
  network->SetAnswer(Engine::LocalSocialLogin::Answer::Cancel);
  EXPECT_EQ(attach().State, AttachState::Cancelled);
  network->SetAnswer(Engine::LocalSocialLogin::Answer::Fail);
  EXPECT_EQ(attach().State, AttachState::Error);
  // This is a new attempt, not the result of the one before; the same answer makes it fail again,
  // now checked for its text.
  EXPECT_EQ(attach().Error, "login Facebook failed to login");
}

}  // namespace
}  // namespace Qtr::Systems::Authentication
