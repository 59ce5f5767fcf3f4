/*
 * Runs the league page against a fake server and reads its texts. League news arrives as socket
 * responses through Hear, whereas the number of batteries comes from a web request that opening
 * the page starts. Tests therefore set `answer` before they open the page or send news to a page
 * in view.
 */
#include "core/web/engine_web_client.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/graphics/text.h"
#include "framework/web/web_service.h"
#include "game/shell/signals/league_signals.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/systems/friends_system.h"
#include "game/systems/league_system.h"
#include "game/systems/systems_fixture.h"
#include "testing/fake_http.h"

namespace Glintara::Views::League {
namespace {

using namespace std::chrono_literals;
using namespace Network::Socket::Response;
using Pennoro::Core::Signals::SignalBus;
using Qorvel::Core::Net::EngineWebClient;

// The faces of the page all start inactive in the layout, so whichever one is shown has been
// chosen by LeagueView.
class LeagueTest : public Systems::SystemsFixture {
 protected:
  LeagueTest() {
    drawing.SetWatched(false);
    assets.Write("texts/English.txt",
                 "[Language]\nthousands = ,\ndays_hours = {0}d {1}h\n"
                 "[League]\njunior = Lagoon League\n");
    assets.Write("layouts/Page.xml", R"(
      <Canvas with="LeagueView CanvasGroup">
        <Object name="League" active="false">
          <Image name="Badge"/>
          <Image name="Plaque"><Text name="Name"/></Image>
          <Object name="Batteries" with="BatteryCount">
            <Text name="Count"/><Template name="Gain"><Text/></Template>
          </Object>
          <Object name="EndsIn" with="Countdown"><Text name="Time"/></Object>
          <Object name="Multipliers" with="MultiplierTable">
            <Object name="Places"><Text/><Text offset="0 90"/></Object>
            <Object name="Current"><Text name="CurrentText"/></Object>
          </Object>
          <Button name="Rankings"/>
        </Object>
        <Object name="Closed" active="false">
          <Object name="OpensIn" with="Countdown"><Text name="Time"/></Object>
        </Object>
        <Object name="Invitation" active="false"/>
        <Object name="FarAway" active="false"/>
      </Canvas>)");
    // The same id as "i" in the table's row that CountAfter writes.
    user.Update(Network::Rest::Response::WebLoginResponse{.UserId = 1});
    // The last episode ends at 500 trophies: 499 are too few for the leagues, 500 are enough.
    episodes.SetEpisodes({{.TrophyUpper = 49}, {.TrophyUpper = 199}, {.TrophyUpper = 500}});
  }

  void SetTrophies(std::int64_t trophies) {
    AuthenticateResponse login;
    login.Trophy = trophies;
    user.Update(login);
  }

  // Puts the player in a league with this much time left. Index 1 picks the second multiplier, the
  // 2.
  void Join(std::chrono::seconds time_left) {
    LeagueInfoResponse info;
    info.LeagueName = "junior";
    info.RemainingTimeInSeconds = time_left.count();
    info.Multipliers = {1, 2};
    info.MultiplierIndex = 1;
    Hear(info);
  }

  void Load() {
    page = stage.LoadScene("Page");
    main.Frame();
  }
  // Sends the signal that also tells the page it is in view, then gives the fetch and the
  // animations time to run.
  void Open(Engine::Seconds time) {
    SignalBus::Get<Config::LobbyPageChangeStartSignal>().Emit(Config::LobbyPage::League);
    main.Run(time);
  }

  /// Opens the page. Returns the name of the part that it shows.
  std::string Face() {
    Open(0.1s);
    for (const Engine::Object* face : page->Children()) {
      if (face->IsShown()) return face->Name();
    }
    return "";
  }

  // A hidden text reads as empty, which is how the tests notice a countdown that has gone.
  std::string Read(const char* text) const {
    const Engine::Object* found = page->Child(text);
    return found->IsShown() ? found->Get<Engine::Text>()->GetText() : "";
  }

  /// Opens the page with this number of batteries in the league's table. Returns the number that it
  /// shows after `time`.
  std::string CountAfter(Engine::Seconds time, int batteries) {
    // Has to be set before Open, whose fetch reads it.
    answer.body =
        R"({"error":0,"l":[{"i":1,"r":1,"n":"Me","s":)" + std::to_string(batteries) + "}]}";
    Open(time);
    return Read("Count");
  }

  Engine::Drawing drawing{main.loop, screen};
  Systems::FriendsSystem friends{{}};
  Systems::LeagueSystem leagues;
  // Read anew for each request, so a change takes effect from the next one on.
  Engine::HttpResponse answer{.status = 200};
  const std::shared_ptr<Testing::FakeHttp> http = std::make_shared<Testing::FakeHttp>(
      [this](const auto&) { return Engine::Task<Engine::HttpResponse>::Done(answer); });
  Qtr::Web::WebService web_service{
      {.BaseUrl = "https://game.example"},
      std::make_shared<EngineWebClient>(Qorvel::Core::Net::NetSettings(), http)};
  Engine::Object* page = nullptr;
};

TEST_F(LeagueTest, ThePageKnowsHowFarThePlayerIsFromTheLeagues) {
  Load();
  SetTrophies(499);
  EXPECT_EQ(Face(), "FarAway");
  SetTrophies(500);
  EXPECT_EQ(Face(), "Invitation");
  LeagueClosedResponse closed;
  closed.RemainingTime = 3726;
  Hear(closed);
  EXPECT_EQ(Face(), "Closed");
  // 3726 seconds are 01:02:06. Face has let 0.1s pass, and only whole seconds left are shown.
  EXPECT_EQ(Read("OpensIn/Time"), "01:02:05");
  // No signal tells that the closed time is over; the page has to notice it by itself in OnUpdate.
  main.Frame(3726s);
  main.Frame();
  EXPECT_TRUE(page->Child("Invitation")->IsShown()) << "without another look";
  EXPECT_EQ(Face(), "Invitation");
  Hear(closed);
  // The closed time heard just before must neither hide the joined league nor come back after its
  // end.
  Join(24h);
  EXPECT_EQ(Face(), "League");
  EXPECT_EQ(Read("CurrentText"), "×2");
  EXPECT_EQ(page->Child("Current")->Position(),
            page->Child("Places")->Children().back()->Position());
  Hear(LeagueEndResponse());
  EXPECT_EQ(Face(), "Invitation");

  episodes.SetEpisodes({});  // the server hasn't sent them
  SetTrophies(0);
  // Having no episodes mustn't count as having finished them all, or new players would be invited.
  EXPECT_EQ(Face(), "FarAway");
}

// The page is never opened here, so news reaches the countdown through Show alone, without a
// fetch.
TEST_F(LeagueTest, WhatIsLeftOfTheLeagueIsCountedDownAndHidesAtItsEnd) {
  Join(24h + 2s);
  Load();
  const auto time = [this] { return Read("EndsIn/Time"); };
  EXPECT_EQ(time(), "1d 0h");
  // One frame has already passed, so these 2 seconds lead just below 24 hours, where the clock
  // takes the place of days and hours.
  main.Run(2s);
  EXPECT_EQ(time(), "23:59:59");
  Join(1s);
  main.Run(2s);
  EXPECT_EQ(time(), "");
  Join(24h + 1s);
  EXPECT_EQ(time(), "1d 0h") << "the next league";
}

TEST_F(LeagueTest, WonBatteriesAreCountedUpInAFewSteps) {
  Join(24h);
  Load();
  EXPECT_EQ(CountAfter(0.1s, 100), "100") << "the first count is simply there";
  // From 100 to 250 there are ten steps of 15, one each 0.1s, the first without a wait: 115, 130,
  // 145 within 0.25s.
  EXPECT_EQ(CountAfter(0.25s, 250), "145");
  main.Run(1s);
  EXPECT_EQ(Read("Count"), "250");
  // Fewer than the 250 before, so there is no counting down.
  EXPECT_EQ(CountAfter(0.1s, 40), "40") << "a new league begins";
}

TEST_F(LeagueTest, WhoeverLooksOnWhileALeagueEndsSeesTheBatteriesOfTheNextOne) {
  Join(24h);
  Load();
  EXPECT_EQ(CountAfter(0.1s, 100), "100");
  // Set before the news, because a page in view fetches the table as soon as it hears it.
  answer.body = R"({"error":0,"l":[{"i":1,"r":1,"n":"Me","s":0}]})";
  Hear(LeagueEndResponse());
  Join(24h);
  // There is no second Open: the signals alone have to bring the new number.
  main.Run(0.1s);
  EXPECT_EQ(Read("Count"), "0");
}

TEST_F(LeagueTest, APlayerWhoCannotBeFoundReadsWhy) {
  assets.Write("layouts/LobbyScene.xml", "<Object/>");
  scenes.LoadAndShowScene("LobbyScene");
  Join(24h);
  Load();
  // LeagueView has no popup of its own, so the one expected below comes from the fetch that
  // opening starts.
  answer.status = 404;
  Open(0.5s);
  EXPECT_TRUE(popups.CurrentPopup());
}

}  // namespace
}  // namespace Glintara::Views::League
