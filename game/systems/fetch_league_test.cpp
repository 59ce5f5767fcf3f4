/*
 * Tests the league requests against scripted web answers, with the real web service and
 * `FriendsSystem` in between. A test puts a task for each path into `answers`, starts a fetch and
 * moves the time on with `main`. Tasks that are done from the start stand for quick servers, and
 * completion sources for slow or silent ones. The results are read from the league model, the
 * popups and the list of requests.
 */
#include "game/systems/fetch_league.h"

#include <map>

#include "core/web/engine_web_client.h"
#include "engine/stage/graphics/text.h"
#include "engine/storage/texts.h"
#include "framework/web/web_service.h"
#include "game/systems/friends_system.h"
#include "game/systems/systems_fixture.h"
#include "testing/fake_http.h"

namespace Glintara::Systems {
namespace {

using namespace std::chrono_literals;
using Engine::HttpResponse;
using Engine::Task;
using testing::IsEmpty;

// The lobby is on screen from the start, since a failed table is told only there.
class FetchLeagueTest : public SystemsFixture {
 protected:
  /// By the last word of the path.
  std::map<std::string, Task<HttpResponse>> answers;
  const std::shared_ptr<Testing::FakeHttp> http =
      std::make_shared<Testing::FakeHttp>([this](const Engine::HttpRequest& request) {
        // "league/claim" is looked up as "claim". A request that no test has prepared throws here,
        // as `at` finds no entry.
        return answers.at(request.url.substr(request.url.rfind('/') + 1));
      });
  Qtr::Web::WebService web{
      {.BaseUrl = "https://game.example"},
      std::make_shared<Qorvel::Core::Net::EngineWebClient>(Qorvel::Core::Net::NetSettings(), http)};
  // Has no function to fetch with, so `Initialize` must not be called. Without friends, everyone
  // but the player is a stranger.
  FriendsSystem friends{{}};

  FetchLeagueTest() {
    assets.Write("layouts/LobbyScene.xml", "<Object/>");
    assets.Write("layouts/GameScene.xml", "<Object/>");
    scenes.LoadAndShowScene("LobbyScene");
  }

  static Task<HttpResponse> Answer(int status, std::string body) {
    return Task<HttpResponse>::Done({.status = status, .body = std::move(body)});
  }
};

// A refusal is told by its status or by the error in its body: 404 and error 70 give the same
// words. Answers that can't be read stay silent here, because nobody has asked.
TEST_F(FetchLeagueTest, EachFailureHasItsOwnWords) {
  assets.Write("texts/English.txt",
               "[League]\nuser_not_found = who\nserver_error = server\n"
               "complete_episodes = episodes\ncache_error = cache\nreward_error = reward\n"
               "unexpected_error = unexpected\n[Lobby]\nsorry = !\nunreachable = nobody there");
  Engine::Texts texts;
  const Engine::MakeCurrent<Engine::Texts> current_texts{texts};
  // The definitions never arrive, yet each fetch below ends: a failure of the rankings is returned
  // without waiting for them.
  const Engine::TaskCompletionSource<HttpResponse> never;
  answers.emplace("reward-definition", never.Task());
  // Gives the words of the popup, or an empty string if there is none. The text is copied before
  // the popup is dismissed, and the second run of the clock clears the screen for the next call.
  const auto words = [this](int status, const std::string& body, bool has_player_asked = false) {
    answers.insert_or_assign("rankings", Answer(status, body));
    const auto fetching = FetchLeagueLeaderboard(has_player_asked);
    main.Run(1s);
    EXPECT_FALSE(fetching.Result());
    const auto popup = popups.CurrentPopup();
    std::string text = popup ? popup->Owner().Child("Message")->Get<Engine::Text>()->GetText() : "";
    popups.ClearAndDismiss();
    main.Run(1s);
    return text;
  };
  EXPECT_EQ(words(404, ""), "who");
  EXPECT_EQ(words(500, ""), "server");
  EXPECT_EQ(words(503, ""), "unexpected");
  EXPECT_EQ(words(200, R"({"error":70})"), "who");
  EXPECT_EQ(words(200, R"({"error":71})"), "episodes");
  EXPECT_EQ(words(200, R"({"error":72})"), "cache");
  EXPECT_EQ(words(200, R"({"error":73})"), "reward");
  EXPECT_EQ(words(200, R"({"l":[)"), "");
  EXPECT_EQ(words(200, ""), "");
  EXPECT_EQ(words(0, "", true), "nobody there");
  // The same silence of the server as before, and the player has asked again, but outside the
  // lobby nothing may pop up.
  scenes.LoadAndShowScene("GameScene");
  EXPECT_EQ(words(0, "", true), "") << "a duel has begun meanwhile";
}

// The definitions are refused with error 1, and the table still counts as fetched, without a
// popup.
TEST_F(FetchLeagueTest, ATableNeedsNoRewards) {
  answers.emplace("reward-definition", Answer(200, R"({"error":1})"));
  answers.emplace("rankings", Answer(200, R"({"error":0,"l":[{"i":5,"r":1}]})"));
  const auto fetching = FetchLeagueLeaderboard();
  main.Run(0.1s);
  EXPECT_TRUE(fetching.Result());
  EXPECT_EQ(league.Leaderboard().Rows().size(), 1U);
  EXPECT_FALSE(popups.CurrentPopup());
}

// The rankings are there at once, but the fetch stays open until the definitions have come. Place
// 2 has c 1 in the answer, which is read as `Chest2`.
TEST_F(FetchLeagueTest, TheTableKnowsWhatEachPlaceWins) {
  const Engine::TaskCompletionSource<HttpResponse> definitions;
  answers.emplace("reward-definition", definitions.Task());
  answers.emplace("rankings", Answer(200, R"({"error":0,"l":[{"i":5,"r":1}]})"));
  const auto fetching = FetchLeagueLeaderboard();
  main.Run(0.1s);
  EXPECT_FALSE(fetching.IsDone()) << "the table would open without its chests";
  definitions.SetResult(
      {.status = 200, .body = R"({"error":0,"l":[{"r":1,"c":2},{"r":2,"c":1}]})"});
  main.Run(0.1s);
  EXPECT_TRUE(fetching.IsDone());
  ASSERT_TRUE(league.TryGetRewardDefinition(2));
  EXPECT_EQ(league.TryGetRewardDefinition(2)->ChestType, Data::EChestType::Chest2);
}

// The web answer alone doesn't end the claim. It takes the message of the game server, and then
// one frame for the wait to notice it. The second call finds the claim known and sends nothing, so
// there is one request in all.
TEST_F(FetchLeagueTest, AChestIsThereWhenThePlayerHasWhatWasInIt) {
  answers.emplace("claim", Answer(200, R"({"r":[{"a":50}]})"));
  const auto claiming = FetchLeagueRewardData();
  main.Run(1s);
  EXPECT_FALSE(claiming.IsDone());
  Hear(Network::Socket::Response::UserInfoChangeResponse());
  main.Frame();
  EXPECT_TRUE(claiming.IsDone());
  EXPECT_TRUE(FetchLeagueRewardData().IsDone());
  EXPECT_EQ(http->Requests().size(), 1U) << "once for each league";
}

// Checks both sides of the limit of 5 s: still waiting at 4.9 s, done at 5.1 s. The claim goes on
// behind it, so the late answer reaches the model, although no change of the player's possessions
// was ever reported.
TEST_F(FetchLeagueTest, NobodyWaitsLongForAChest) {
  const Engine::TaskCompletionSource<HttpResponse> late;
  answers.emplace("claim", late.Task());
  const auto claiming = FetchLeagueRewardData();
  main.Run(4.9s);
  EXPECT_FALSE(claiming.IsDone());
  main.Run(0.2s);
  EXPECT_TRUE(claiming.IsDone());
  EXPECT_FALSE(league.TryConsumeClaimResponse());
  late.SetResult(
      {.status = 200, .body = R"({"r":[{"a":50}],"l":[{"i":5,"r":1,"n":"Ada Lorenz"}]})"});
  main.Run(0.1s);
  const auto claim = league.TryConsumeClaimResponse();
  ASSERT_TRUE(claim) << "the next visit to the lobby shows it";
  EXPECT_EQ(claim->Leaderboard.at(0).UserName, "Ada L.") << "a stranger";
}

}  // namespace
}  // namespace Glintara::Systems
