#include "engine/device/local_social_login.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/touch/touches.h"
#include "framework/adapters/facebook_service.h"
#include "game/lobby/friends/friend_view.h"
#include "game/protocol/messages/requests.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/systems/friends_system.h"
#include "game/shell/systems/systems_fixture.h"

namespace Glintara::Views::Lobby::Friends {
namespace {

using namespace std::chrono_literals;
using Network::Socket::Request::FriendChallengeRequest;
using Network::Socket::Request::GetOnlineFriendsRequest;
using Network::Socket::Response::GetOnlineFriendsResponse;
using testing::ElementsAre;

class FriendsTest : public Systems::SystemsFixture {
 protected:
  FriendsTest() {
    drawing.SetWatched(false);
    assets.Write("layouts/Page.xml", R"(
      <Canvas with="FriendsPanel">
        <Text name="You"/>
        <List name="Friends" size="900 1000">
          <Template name="Friend">
            <Object with="FriendView" size="900 400">
              <Object name="Player" with="CanvasGroup"><Text name="Name"/><Text name="Trophies"/></Object>
              <Object name="Online"><Button name="Challenge" size="900 400"><Text name="ToSend"/><Text name="Sent"/></Button></Object>
              <Object name="Offline"/>
            </Object>
          </Template>
        </List>
        <Object name="NoFriends"><Text name="Invitation"/><Button name="LogIn"/></Object>
      </Canvas>)");
  }

  void Open() {
    page = stage.LoadScene("Page");
    main.Frame();
    Pennoro::Core::Signals::SignalBus::Get<Config::LobbyPageChangeStartSignal>().Emit(
        Config::LobbyPage::Friends);
    main.Frame();
  }

  std::vector<std::string> Rows() const {
    std::vector<std::string> rows;
    if (!page->Child("Friends")->IsShown()) return rows;
    for (const Engine::Object* row : page->Child("Friends")->Child("Rows")->Children()) {
      if (!row->IsShown()) continue;
      rows.push_back(row->Child("Name")->Get<Engine::Text>()->GetText() +
                     (row->Child("Online")->IsShown() ? " online" : "") +
                     (row->Child("Sent")->IsShown() ? ", challenge sent" : ""));
    }
    return rows;
  }

  /// What a tap in the middle has sent, if anything.
  bool Challenges(std::int64_t user_id) {
    const std::size_t sent = servers.Received().size();
    touches.Begin(0, screen.Size() / 2);
    touches.End(0, screen.Size() / 2);
    main.Run(0.1s);
    return servers.Received().size() > sent &&
           HasSent(FriendChallengeRequest{.FriendUid = user_id});
  }

  Engine::Touches touches{main.loop};
  Engine::Drawing drawing{main.loop, screen};
  const std::shared_ptr<Engine::LocalSocialLogin> network =
      std::make_shared<Engine::LocalSocialLogin>();
  Qtr::Systems::Authentication::FacebookService facebook{network, "1"};
  std::optional<std::vector<Data::FriendModel>> list;
  Systems::FriendsSystem friends{
      [this] { return Engine::Task<std::optional<std::vector<Data::FriendModel>>>::Done(list); }};
  Engine::Object* page = nullptr;
};

TEST_F(FriendsTest, WhoIsOnlineCanBeChallengedOnceInAWhile) {
  list = {{.UserId = 7, .Name = "Noah Birch"},
          {.UserId = 8, .Name = "Mira"},
          {.UserId = 9, .Name = "Sam"},
          {.UserId = 10, .Name = "Ada"}};
  Open();
  EXPECT_THAT(Rows(), ElementsAre("Noah B.", "Mira", "Sam")) << "and no row that isn't seen";
  EXPECT_TRUE(HasSent(GetOnlineFriendsRequest{.FriendUids = {{7, 8, 9, 10}}}));
  EXPECT_FALSE(Challenges(8));

  GetOnlineFriendsResponse online;
  online.OnlineFriends = {8};
  Hear(online);
  EXPECT_THAT(Rows(), ElementsAre("Noah B.", "Mira online", "Sam"));
  EXPECT_TRUE(Challenges(8));
  EXPECT_THAT(Rows(), ElementsAre("Noah B.", "Mira online, challenge sent", "Sam"));
  EXPECT_FALSE(Challenges(8));
  main.Run(5s);
  EXPECT_THAT(Rows(), ElementsAre("Noah B.", "Mira online", "Sam"));
  EXPECT_TRUE(Challenges(8));
}

TEST_F(FriendsTest, OnlyThoseWhoAreNotLoggedInAreAskedTo) {
  const auto asks = [this] {
    Open();
    EXPECT_TRUE(page->Child("NoFriends")->IsShown());
    return page->Child("LogIn")->IsShown();
  };
  EXPECT_TRUE(asks());
  facebook.Login({"public_profile"});
  EXPECT_FALSE(asks());
}

}  // namespace
}  // namespace Glintara::Views::Lobby::Friends
