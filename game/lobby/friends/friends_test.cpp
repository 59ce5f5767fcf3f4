/*
 * Checks the friends page from the outside: the tests open it in a small layout, play the server's
 * part and read what the rows and buttons show. The friends come from `list` through
 * FriendsSystem, while who is online and whether a challenge is refused comes in as heard
 * responses. Taps go through the real touch input, so a challenge counts only if the tapped row
 * let it through to the server.
 */
#include "engine/device/local_social_login.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/touch/touches.h"
#include "framework/adapters/facebook_service.h"
#include "game/lobby/friends/friend_view.h"
#include "game/protocol/messages/friend_responses.h"
#include "game/protocol/messages/requests.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/systems/challenge_system.h"
#include "game/systems/friends_system.h"
#include "game/systems/systems_fixture.h"

namespace Glintara::Views::Lobby::Friends {
namespace {

using namespace std::chrono_literals;
using Network::Socket::Request::FriendChallengeRequest;
using Network::Socket::Request::GetOnlineFriendsRequest;
using Network::Socket::Response::ChallengeErrors;
using Network::Socket::Response::FriendChallengeResponse;
using Network::Socket::Response::GetOnlineFriendsResponse;
using testing::ElementsAre;

// The sizes in the layout matter to the tests. Rows are 400 high in a list of 1000, so the third
// is cut off and a fourth has no place. The second row lies from 400 to 800, under the middle of
// the screen where Challenges taps.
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
        <Object name="Fetching"/>
        <Object name="NoFriends"><Text name="Reason"/><Button name="LogIn"/><Button name="Retry"/></Object>
      </Canvas>)");
  }

  // Loads the scene anew on each call, so a test can change the login or `list` and open the page
  // again. The signal comes after the first frame, since the page has to be there to hear it.
  void Open() {
    page = stage.LoadScene("Page");
    main.Frame();
    EXPECT_FALSE(page->Child("Retry")->IsShown()) << "nothing was tried yet";
    Pennoro::Core::Signals::SignalBus::Get<Config::LobbyPageChangeStartSignal>().Emit(
        Config::LobbyPage::Friends);
    main.Frame();
  }

  // Gives the rows from top to bottom as a player would see them. A hidden list gives no rows, and
  // hidden rows are left out.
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

  /// Taps the middle of the screen. True when that has challenged this friend.
  bool Challenges(std::int64_t user_id) {
    // The same request may be there from an earlier tap. Only together with a grown number of
    // requests does it prove that this tap has sent it.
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
  // Without a value the friends couldn't be fetched; an empty vector means that there are none.
  // The page gives different reasons for the two.
  std::optional<std::vector<Data::FriendModel>> list;
  // The function reads `list` when it is called, so what a test sets before Open is what the page
  // gets.
  Systems::FriendsSystem friends{
      [this] { return Engine::Task<std::optional<std::vector<Data::FriendModel>>>::Done(list); }};
  Systems::ChallengeSystem challenges;
  Engine::Object* page = nullptr;
};

TEST_F(FriendsTest, WhoIsOnlineOrHasMoreTrophiesComesFirstAndCanBeChallengedOnceInAWhile) {
  list = {{.UserId = 9, .Name = "Sam", .Trophy = 7},
          {.UserId = 10, .Name = "Ada", .Trophy = 5},
          {.UserId = 8, .Name = "Mira", .Trophy = 8},
          {.UserId = 7, .Name = "Noah Birch", .Trophy = 9}};
  Open();
  // Nobody is known to be online yet, so trophies alone decide: 9, 8, 7. Ada with 5 would be the
  // fourth row, starting at 1200, below the end of the list.
  EXPECT_THAT(Rows(), ElementsAre("Noah Birch", "Mira", "Sam")) << "and no row that isn't seen";
  // The ids go out in the order of `list`, not in that of the rows.
  EXPECT_TRUE(HasSent(GetOnlineFriendsRequest{.FriendUids = {{9, 10, 8, 7}}}));
  // Mira is under the tap, but her row is offline and has no button to press.
  EXPECT_FALSE(Challenges(8));

  GetOnlineFriendsResponse online;
  online.OnlineFriends = {8, 10};
  Hear(online);
  main.Frame();
  // Ada has the fewest trophies, yet being online lifts her above Noah Birch, and into the middle
  // where the next taps land.
  EXPECT_THAT(Rows(), ElementsAre("Mira online", "Ada online", "Noah Birch"));
  EXPECT_TRUE(Challenges(10));
  EXPECT_THAT(Rows(), ElementsAre("Mira online", "Ada online, challenge sent", "Noah Birch"));
  // The first challenge is still marked as sent, so the second tap sends nothing until the 5
  // seconds below are over.
  EXPECT_FALSE(Challenges(10));
  main.Run(5s);
  EXPECT_TRUE(Challenges(10));
  FriendChallengeResponse refusal;
  refusal.Error = ChallengeErrors::FriendRefuses;
  Hear(refusal);
  // A refusal takes the mark away at once, without the wait.
  EXPECT_THAT(Rows(), ElementsAre("Mira online", "Ada online", "Noah Birch"));
}

TEST_F(FriendsTest, WhoSeesNoFriendsReadsWhyAndWhatToDo) {
  // Opens the page afresh and joins the reason with the buttons on offer. The reasons appear as
  // text keys, as this test writes no texts.
  const auto offer = [this] {
    Open();
    EXPECT_TRUE(page->Child("NoFriends")->IsShown());
    std::string offer = page->Child("Reason")->Get<Engine::Text>()->GetText();
    if (page->Child("LogIn")->IsShown()) offer += ", log in";
    if (page->Child("Retry")->IsShown()) offer += ", try again";
    return offer;
  };
  EXPECT_EQ(offer(), "Friends/log_in_to_find, log in");
  // Logged in, but without the permission to see friends.
  facebook.Login({"public_profile"});
  EXPECT_EQ(offer(), "Friends/not_allowed, try again");
  // Now the permission is there, but `list` still has no value, which stands for a failed fetch.
  facebook.GetReadPermission({"user_friends"});
  EXPECT_EQ(offer(), "Friends/not_found, try again");
  // An empty list is a proper answer, so there is nothing to try again.
  list.emplace();
  EXPECT_EQ(offer(), "Friends/nobody");
}

}  // namespace
}  // namespace Glintara::Views::Lobby::Friends
