/*
 * Runs FetchFriends() as the source of a FriendsSystem, with a local social login and a web
 * service that answers what the test has set. It checks which answers count as a list, and that
 * nothing is sent without a login or a fresh token.
 */
#include "game/systems/fetch_friends.h"

#include <algorithm>
#include <gmock/gmock.h>

#include "core/web/engine_web_client.h"
#include "engine/device/local_social_login.h"
#include "framework/web/web_service.h"
#include "game/systems/friends_system.h"
#include "game/systems/systems_fixture.h"
#include "testing/fake_http.h"

namespace Glintara::Systems {
namespace {

using Qorvel::Core::Net::EngineWebClient;
using Qtr::Systems::Authentication::FacebookService;

class FetchFriendsTest : public SystemsFixture {
 protected:
  /// How many friends there are; -1 when the list can't be had.
  int Fetch(int status, const std::string& body) {
    // Set before the fetch, because http reads this member when a request comes. The new
    // FriendsSystem below holds no friends from an earlier call.
    answer = {.status = status, .body = body};
    FriendsSystem friends([this] { return FetchFriends(login); });
    const auto fetch = friends.Initialize();
    while (!fetch.IsCompleted()) main.Frame();
    // Keeps a failure apart from an empty list, which gives 0.
    return fetch.Result() ? static_cast<int>(friends.Friends().size()) : -1;
  }

  Engine::HttpResponse answer;
  const std::shared_ptr<Testing::FakeHttp> http = std::make_shared<Testing::FakeHttp>(
      [this](const auto&) { return Engine::Task<Engine::HttpResponse>::Done(answer); });
  Qtr::Web::WebService web_service{
      {.BaseUrl = "https://game.example"},
      std::make_shared<EngineWebClient>(Qorvel::Core::Net::NetSettings(), http)};
  const std::shared_ptr<Engine::LocalSocialLogin> network =
      std::make_shared<Engine::LocalSocialLogin>();
  const std::shared_ptr<FacebookService> login = std::make_shared<FacebookService>(network, "1");
};

TEST_F(FetchFriendsTest, OnlyACompleteAnswerCounts) {
  EXPECT_EQ(Fetch(200, R"({"error":0,"l":[]})"), -1) << "a guest has no friends to ask for";
  EXPECT_TRUE(http->Requests().empty());

  // Leaves out user_friends, so the next fetch has to ask for that permission as well.
  login->Login({"public_profile"});
  // The second friend has no name and still counts.
  EXPECT_EQ(Fetch(200, R"({"error":0,"l":[{"u":7,"n":"Mira"},{"u":8}]})"), 2);
  EXPECT_EQ(http->Requests().back().url, "https://game.example/friends");
  EXPECT_THAT(http->Requests().back().body, testing::HasSubstr(R"({"t":"local-token)"));
  EXPECT_EQ(Fetch(200, R"({"error":0,"l":[]})"), 0);
  EXPECT_EQ(Fetch(200, R"({"error":0})"), -1) << "without a list";
  EXPECT_EQ(Fetch(200, R"({"error":5})"), -1);
  EXPECT_EQ(Fetch(200, "<html>"), -1);
  EXPECT_EQ(Fetch(200, ""), -1);
  EXPECT_EQ(Fetch(503, ""), -1);
}

TEST_F(FetchFriendsTest, TheApiSeesNoOldToken) {
  // With the permission already there, only the token is left to fail below.
  login->Login({"user_friends"});
  EXPECT_EQ(Fetch(200, R"({"l":[]})"), 0);
  EXPECT_THAT(network->Requests(), testing::Contains("Refresh"));
  const std::size_t asked = http->Requests().size();
  network->SetAnswer(Engine::LocalSocialLogin::Answer::Fail);
  EXPECT_EQ(Fetch(200, R"({"l":[]})"), -1);
  // No request went out, since the refresh comes before it.
  EXPECT_EQ(http->Requests().size(), asked);
  // One from the fetch that worked and three from the one that failed.
  EXPECT_EQ(std::ranges::count(network->Requests(), "Refresh"), 4) << "three attempts";
}

}  // namespace
}  // namespace Glintara::Systems
