/*
 * Runs the service against a local network that records its requests and can be told to cancel or
 * fail. The tests compare these requests with the calls made, to show which calls are answered
 * without asking the player. The log is read back as well, for its wording and for secrets that
 * mustn't be in it. Logins are remembered in the key-value store, which is made current for each
 * test.
 */
#include "framework/adapters/facebook_service.h"

#include <gmock/gmock.h>

#include "engine/device/local_social_login.h"
#include "engine/storage/key_value_store.h"
#include "framework/log/qtr_logger.h"

namespace Qtr::Systems::Authentication {
namespace {

using Answer = Engine::LocalSocialLogin::Answer;
using Logging::QtrLogger;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

class FacebookServiceTest : public testing::Test {
 protected:
  FacebookServiceTest() { QtrLogger::Initialize({}); }
  ~FacebookServiceTest() override { QtrLogger::Terminate(); }

  Engine::KeyValueStore store;
  // Stands before `service`, so that the store is current by the time the service is built.
  const Engine::MakeCurrent<Engine::KeyValueStore> current_store{store};
  const std::shared_ptr<Engine::LocalSocialLogin> network =
      std::make_shared<Engine::LocalSocialLogin>();
  FacebookService service{network, "1234"};
};

TEST_F(FacebookServiceTest, AsksThePlayerOnlyWhenItHasTo) {
  // The second setup is done at once and never reaches the network, whose requests list "Init
  // 1234" alone.
  EXPECT_TRUE(service.Init("5678").IsDone());
  EXPECT_FALSE(service.HasPermission("user_friends"));
  EXPECT_THAT(QtrLogger::ReadLogs().value(), HasSubstr("user_friends - Access Token Missing!\n"));
  EXPECT_FALSE(service.GetReadPermission({"user_friends"}).Result().access_token);

  const auto token = service.Login({"public_profile"}).Result().access_token;
  // The same token comes back and no further request is made: "Login public_profile" is listed
  // once.
  EXPECT_EQ(service.Login({"public_profile"}).Result().access_token->text, token->text);
  EXPECT_FALSE(service.HasPermission("user_friends"));
  // "user_friends" is new, so this one does reach the network, as a login with both permissions.
  service.GetReadPermission({"public_profile", "user_friends"});
  EXPECT_TRUE(service.HasPermission("user_friends"));
  service.Logout();
  EXPECT_FALSE(service.IsLoggedIn());
  EXPECT_THAT(network->Requests(), ElementsAre("Init 1234", "Login public_profile",
                                               "Login public_profile user_friends", "Logout"));
}

TEST_F(FacebookServiceTest, RemembersTheLoginInTheNextLaunch) {
  // Each call builds a new service on a new network, as a launch would. A true answer therefore
  // can't come from what `network` remembers.
  const auto is_logged_in = [] {
    return FacebookService(std::make_shared<Engine::LocalSocialLogin>(), "1234")
        .HasPermission("user_friends");
  };
  EXPECT_FALSE(is_logged_in());
  service.Login({"public_profile", "user_friends"});
  EXPECT_TRUE(is_logged_in());
  service.Logout();
  EXPECT_FALSE(is_logged_in());
}

TEST_F(FacebookServiceTest, LogsHowALoginEndedWithoutItsSecrets) {
  network->SetAnswer(Answer::Cancel);
  EXPECT_TRUE(service.Login({}).Result().is_cancelled);
  network->SetAnswer(Answer::Fail);
  EXPECT_FALSE(service.Login({}).Result().error.empty());
  // The answer is still `Fail`, so logging out fails too and leaves the third line that is looked
  // for.
  service.Logout();
  EXPECT_THAT(QtrLogger::ReadLogs().value(),
              AllOf(HasSubstr("| INFO | [FacebookService]::Login Cancelled.\n"),
                    HasSubstr("| ERROR | [FacebookService]::Login Failed with error= The network"),
                    HasSubstr("| ERROR | [FacebookService]::Logout Could not log out"),
                    Not(HasSubstr("local-token"))));
}

}  // namespace
}  // namespace Qtr::Systems::Authentication
