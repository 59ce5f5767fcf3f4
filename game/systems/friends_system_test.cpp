/*
 * Tests the list of friends with an answer that each test gives when it likes, so logins and
 * further calls can fall before or after it. Messages of the game server are played in with
 * `Hear`, and signals are written down with `Note` and compared as text.
 */
#include "game/systems/friends_system.h"

#include <stdexcept>

#include "game/protocol/messages/friend_responses.h"
#include "game/protocol/messages/requests.h"
#include "game/shell/signals/friend_signals.h"
#include "game/systems/systems_fixture.h"

namespace Glintara::Systems {
namespace {

using Network::Socket::Request::GetOnlineFriendsRequest;
using Network::Socket::Response::AuthenticateResponse;
using Network::Socket::Response::GetOnlineFriendsResponse;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

using FriendList = std::optional<std::vector<Data::FriendModel>>;

class FriendsSystemTest : public SystemsFixture {
 protected:
  Engine::TaskCompletionSource<FriendList> answer;
  int fetches = 0;
  // Reads `answer` anew at each fetch. A test that wants a second fetch with its own result must
  // put a fresh source there first.
  FriendsSystem friends{[this] {
    ++fetches;
    return answer.Task();
  }};
};

// Two calls come before the answer and one after it, and all share a single fetch. The new login
// then empties the list without fetching by itself.
TEST_F(FriendsSystemTest, TheListIsFetchedOnceForEachLogin) {
  const auto first = friends.Initialize();
  const auto second = friends.Initialize();
  answer.SetResult(FriendList({{.UserId = 7, .Name = "Mira"}}));
  EXPECT_TRUE(first.Result());
  EXPECT_TRUE(second.Result());
  EXPECT_TRUE(friends.Initialize().Result());
  EXPECT_EQ(fetches, 1);
  EXPECT_EQ(friends.TryGetFriendByUid(7)->Name, "Mira");
  EXPECT_EQ(friends.TryGetFriendByUid(8), nullptr);

  Hear(AuthenticateResponse());
  EXPECT_FALSE(friends.IsInitialized());
  EXPECT_THAT(friends.Friends(), IsEmpty());
}

// The friend's entry has no name, which shows that only the id decides. The player's own id, 1,
// isn't in the list and is still shown whole.
TEST_F(FriendsSystemTest, OnlyStrangersHaveShortNames) {
  user.Update(Network::Rest::Response::WebLoginResponse{.UserId = 1});
  friends.Initialize();
  answer.SetResult(FriendList({{.UserId = 7}}));
  EXPECT_EQ(friends.ShownName(1, "Mira Lind"), "Mira Lind");
  EXPECT_EQ(friends.ShownName(7, "Noah Birch"), "Noah Birch");
  EXPECT_EQ(friends.ShownName(8, "Noah Birch"), "Noah B.");
}

TEST_F(FriendsSystemTest, AFetchThatFailsCanBeRepeated) {
  const auto first = friends.Initialize();
  // Puts a fresh source in place and fails the old one. Otherwise the next fetch would get the
  // task that has already failed.
  std::exchange(answer, {}).SetError(std::runtime_error("no list"));
  EXPECT_FALSE(first.Result());

  // This fetch belongs to a login that ends before its answer. The friend 7 arrives, but the
  // result is false and the list stays empty.
  const auto of_the_last_login = friends.Initialize();
  Hear(AuthenticateResponse());
  std::exchange(answer, {}).SetResult(FriendList({{.UserId = 7}}));
  EXPECT_FALSE(of_the_last_login.Result());
  EXPECT_THAT(friends.Friends(), IsEmpty());

  friends.Initialize();
  // An empty list is a success: the player has no friends, and that is known.
  answer.SetResult(FriendList(std::vector<Data::FriendModel>()));
  EXPECT_TRUE(friends.IsInitialized());
}

// With no friends there is nobody to ask for, so the first call sends nothing.
TEST_F(FriendsSystemTest, TellsWhoComesAndGoes) {
  friends.RefreshFriends();
  EXPECT_THAT(servers.Received(), IsEmpty());
  friends.Initialize();
  answer.SetResult(FriendList({{.UserId = 7}, {.UserId = 8}}));
  friends.RefreshFriends();
  EXPECT_TRUE(HasSent(GetOnlineFriendsRequest{.FriendUids = {{7, 8}}}));

  Note<Config::FriendOnlineSignal>("online");
  Note<Config::FriendOfflineSignal>("offline");
  GetOnlineFriendsResponse online;
  // 99 is no friend and leaves no note.
  online.OnlineFriends = {8, 99};
  Hear(online);
  EXPECT_THAT(TakeNotes(), ElementsAre("online 8"));
  Hear(online);
  EXPECT_THAT(TakeNotes(), IsEmpty());
  online.OnlineFriends = {7};
  Hear(online);
  EXPECT_THAT(TakeNotes(), UnorderedElementsAre("offline 8", "online 7"));
  // Neither an error, even with a list beside it, nor a reply without a list may change who is
  // online.
  online.Error = 1;
  online.OnlineFriends = {8};
  Hear(online);
  Hear(GetOnlineFriendsResponse());
  EXPECT_THAT(notes, IsEmpty());
  EXPECT_TRUE(friends.TryGetFriendByUid(7)->IsOnline);
}

}  // namespace
}  // namespace Glintara::Systems
