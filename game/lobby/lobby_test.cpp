/*
 * Plays the lobby as a player would meet it: layouts written into the test's assets are loaded as
 * scenes, simulated time runs, the screen is tapped, and popups, objects and noted signals are
 * compared with what is expected. LobbyTest holds the shared layouts, the systems around the lobby
 * and the steps for opening it and tapping Play. Tests put the player, the episodes or the league
 * into a state before they load a scene, or send a signal afterwards to bring the change to it.
 * Some leave the lobby out and load just the view they examine.
 */
#include <algorithm>
#include <vector>

#include "core/device/device_info.h"
#include "core/text/text.h"
#include "core/web/engine_web_client.h"
#include "engine/device/local_haptics.h"
#include "engine/stage/graphics/canvas.h"
#include "engine/stage/graphics/drawing.h"
#include "engine/stage/graphics/image.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/tap.h"
#include "engine/stage/touch/touches.h"
#include "engine/storage/texts.h"
#include "framework/web/game_version.h"
#include "framework/web/web_service.h"
#include "game/boosters/booster_selection.h"
#include "game/meta/league/league_tasks.h"
#include "game/shell/info_popup.h"
#include "game/shell/models/daily_bonus_model.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/signals/league_signals.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/player_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/systems/challenge_system.h"
#include "game/systems/facebook_connect_system.h"
#include "game/systems/systems_fixture.h"
#include "game/systems/unseen_end.h"
#include "game/systems/user_ui_system.h"
#include "game/tracking/sumo_logic_tracker.h"
#include "testing/fake_http.h"

namespace Glintara::Views::Lobby {
namespace {

using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using testing::ElementsAre;
using testing::IsEmpty;

// Members are initialised in the order of their declaration, after the base class, so main and
// screen exist before touches and drawing take them, and http before web. Keep that order when
// adding a system.
class LobbyTest : public Systems::SystemsFixture {
 protected:
  LobbyTest() {
    // Just the badge test compares pixels, and it turns this on again before it captures the
    // screen.
    drawing.SetWatched(false);
    // The tags Says, Streak and Table stand for the layouts of those names written further down,
    // so a change to one of them reaches each place that uses it, such as the speech bubbles of
    // the table and of the chest.
    assets.Write("layouts/LobbyScene.xml", R"(
      <Canvas with="LobbyController">
        <Object name="PlayPage" with="BookView TableTalk FirstEpisodeGreeting">
          <Image name="Book" size="200 248"/><Image name="Badge" offset="0 400" size="90 90"/><Particles name="Effects"/>
          <Table/>
        </Object>
        <Button name="Play" size="400 200"/>
        <Streak name="Streak" offset="0 800"/>
        <Image name="Dusk" active="false"/>
        <Says name="StreakNews"/>
        <Template name="FirstBook">
          <Object with="FirstBookView">
            <Image name="Veil"/><Object name="Light"/><Image name="Cover" size="400 496"/>
            <Object name="Pages"/><Object name="Photo"/><Text name="Title"/>
            <Says name="Speech"/><Particles name="Effects"/>
          </Object>
        </Template>
        <Object name="EpisodeChest" with="CanvasGroup EpisodeChestView" active="false">
          <Object name="Light"/>
          <Image name="Chest"/>
          <Image name="AttackBooster"/>
          <Image name="ScoreBooster"/>
          <Object name="Coins"><Text name="Count"/></Object>
          <Particles name="Effects"/>
          <Says name="Speech"/>
        </Object>
      </Canvas>)");
    assets.Write("layouts/Says.xml", R"(
      <Object with="CanvasGroup SpeechBubble" active="false"><Text name="Words"/></Object>)");
    assets.Write("layouts/Streak.xml", R"(
      <Button with="StreakView Canvas">
        <Image name="Flame"/><Text name="Count"/><Image name="Fill"/><Text name="State"/>
        <Object name="Tooltip" with="Tooltip" active="false"><Text name="Text"/></Object>
      </Button>)");
    assets.Write("layouts/Table.xml", R"(
      <Object>
        <Object name="Girl"/><Object name="Boy"/><Object name="Bird"/>
        <Says name="GirlSays"/><Says name="BoySays"/><Says name="BirdSays"/>
      </Object>)");
    assets.Write("layouts/Popup - Booster Selection.xml", R"(
      <BoosterSelection>
        <Button name="Play"/><Button name="Close"/><TimeLeft><Text name="Seconds"/></TimeLeft>
      </BoosterSelection>)");
    assets.Write("layouts/Popup - LeagueTutorial.xml", R"(
      <LeagueTutorial><Image name="Plaque"/><Object name="Rules"/><Button name="Continue"/></LeagueTutorial>)");
    // Note writes down its label when the signal comes, followed by the signal's value if it
    // carries one, as in "scene MatchMakeScene". TakeNotes hands over what has gathered and starts
    // afresh.
    Note<Config::LobbyTasksCompleteSignal>("complete");
    Note<Config::ChangeSceneSignal>("scene");
  }

  // Calling this while the lobby is already in view loads it over itself, which is how the tests
  // play a lost connection.
  void Open() {
    scenes.LoadAndShowScene("LobbyScene");
    main.Run(1s);
  }

  // Play has no offset in the layouts of the lobby and the tutorial lobby, so it lies at the
  // middle of the screen. The tap goes through the touches and not straight to the button, so a
  // popup above Play or a locked button has its effect here too.
  void TapPlay() {
    touches.Begin(0, screen.Size() / 2);
    touches.End(0, screen.Size() / 2);
    main.Run(0.5s);
  }

  const Qtr::Build::GameVersion version{"missing"};
  const std::shared_ptr<Testing::FakeHttp> http =
      std::make_shared<Testing::FakeHttp>(Engine::HttpResponse{.status = 500});
  Qtr::Web::WebService web{
      {.BaseUrl = "https://game.example"},
      std::make_shared<Qorvel::Core::Net::EngineWebClient>(Qorvel::Core::Net::NetSettings(), http)};
  Tracking::SumoLogicTracker log_collector{{}, Qorvel::Core::Platform::DeviceInfo::Instance()};
  Engine::LocalHaptics haptics;
  Engine::Touches touches{main.loop};
  Engine::Drawing drawing{main.loop, screen};
  Systems::ChallengeSystem challenges;
  Systems::FacebookConnectSystem facebook_connect;
  Data::DailyBonusModel daily_bonus;
};

// The update is news with a popup of its own. While that popup is open the tasks of the lobby
// aren't complete, so no signal is noted and Play stays locked; dismissing it releases both.
TEST_F(LobbyTest, PlayWaitsUntilTheNewsHaveBeenSeen) {
  Network::Rest::Response::WebLoginResponse login;
  login.HasUpdate = true;
  user.Update(login);
  Open();
  const auto& play = *stage.ActiveScene().Child("Play")->Get<Engine::Button>();
  EXPECT_THAT(TakeNotes(), IsEmpty());
  EXPECT_FALSE(play.IsInteractable());
  ASSERT_TRUE(popups.CurrentPopup());
  popups.CurrentPopup()->Dismiss();
  main.Run(1s);
  EXPECT_THAT(TakeNotes(), ElementsAre("complete"));
  EXPECT_TRUE(play.IsInteractable());
}

TEST_F(LobbyTest, NewsWaitForWhoeverReadsSomethingElse) {
  Data::DailyBonusResponse gift;
  gift.TodayBonus.emplace();
  daily_bonus.SetResponse(gift);
  bool is_told = false;  // after the gifts, all coins are counted
  const auto listening = SignalBus::Get<Config::SetCoinDifferenceSignal>().AddListener(
      [&](std::int64_t) { is_told = true; });
  // Open would run a second before the popup could be shown. Here it is shown before any time has
  // passed, so it is already there when the lobby would begin with its news.
  scenes.LoadAndShowScene("LobbyScene");
  Popup::ShowInfo({});
  main.Run(1s);
  EXPECT_FALSE(is_told);
  popups.ClearAndDismiss();
  main.Run(1s);
  EXPECT_TRUE(is_told);
}

TEST_F(LobbyTest, PlayLeadsThroughTheBoostersToTheSearch) {
  Open();
  // Drops the "complete" noted while the lobby opened, so that the checks below see just what the
  // taps lead to.
  TakeNotes();
  using enum Popup::BoosterSelectionAnswer;
  // Exit comes first because it leaves the lobby usable: the second round can tap Play again, and
  // its check for empty notes also proves that Exit started no search.
  for (const auto answer : {Exit, Play}) {
    TapPlay();
    const auto popup = popups.CurrentPopup();
    ASSERT_TRUE(popup);
    EXPECT_THAT(TakeNotes(), IsEmpty());
    static_cast<Popup::BoosterSelection&>(*popup).Dismiss(answer);
    main.Run(0.5s);
  }
  EXPECT_THAT(TakeNotes(), ElementsAre("scene MatchMakeScene"));
  // The search has been asked for once, and another tap on Play must not ask a second time.
  TapPlay();
  EXPECT_THAT(TakeNotes(), IsEmpty());
}

/// Popups with news would lie over the search for a rival, and over the match.
TEST_F(LobbyTest, NewsDoNotFollowThePlayerOutOfTheLobby) {
  assets.Write("layouts/Elsewhere.xml", "<Canvas/>");
  // The model has to know of the league before the signal goes out, since listeners may look there
  // as soon as they are called.
  const auto join_league = [this] {
    league.UserJoinedLeague();
    SignalBus::Get<Config::UserJoinedLeagueSignal>().Emit();
    main.Run(0.5s);
  };
  using enum Popup::BoosterSelectionAnswer;
  // After Play the player is on the way to a match, so the news of the league must be dropped.
  // After Exit the player stays, and the same news must appear. The tutorial is reset after each
  // round, or the next joining would have nothing new to tell.
  for (const auto answer : {Play, Exit}) {
    Open();
    TapPlay();
    join_league();
    // This cast throws if another kind of popup is in front, so it also checks that the news
    // hasn't taken the place of the booster selection.
    dynamic_cast<Popup::BoosterSelection&>(*popups.CurrentPopup()).Dismiss(answer);
    main.Run(1s);
    EXPECT_EQ(popups.CurrentPopup() != nullptr, answer == Exit);
    popups.ClearAndDismiss();
    league.ResetTutorial();
  }
  Open();
  join_league();
  EXPECT_TRUE(popups.CurrentPopup());
  scenes.LoadAndShowScene("Elsewhere", 1s);
  // A single frame, so that the player is only just leaving when the league is joined.
  main.Frame();
  join_league();
  EXPECT_FALSE(popups.CurrentPopup());
  league.ResetTutorial();

  // The hardest case: the boosters are open and the news waits behind them when the scene changes.
  // The boosters close without an answer from the player, and that must not let the news through.
  Open();
  TapPlay();
  join_league();
  scenes.LoadAndShowScene("Elsewhere", 1s);  // a friend's duel begins
  main.Run(2s);
  EXPECT_FALSE(popups.CurrentPopup());
}

TEST_F(LobbyTest, NothingOpensOnceThePlayerLeaves) {
  assets.Write("layouts/Elsewhere.xml", "<Canvas/>");
  Open();
  // No time runs between this and the tap, so Play is tapped while the lobby is on its way out.
  scenes.LoadAndShowScene("Elsewhere", 1s);
  TapPlay();
  EXPECT_FALSE(popups.CurrentPopup());
}

TEST_F(LobbyTest, NothingFollowsAPopupThatClosesBecauseThePlayerLeaves) {
  assets.Write("layouts/Elsewhere.xml", "<Canvas/>");
  assets.Write("layouts/Popup - LeagueWelcome.xml", R"(<Object with="LeagueWelcome"/>)");
  // Waits for a popup, changes the scene under it and looks again two seconds later. If the lobby
  // took the closing for an answer and went on to its next task, another popup would be found at
  // the end.
  const auto leave = [this] {
    main.Run(1s);
    EXPECT_TRUE(popups.CurrentPopup());
    scenes.LoadAndShowScene("Elsewhere", 1s);
    main.Run(2s);
    EXPECT_FALSE(popups.CurrentPopup());
  };
  Systems::UnseenEnd::Remember();
  scenes.LoadAndShowScene("LobbyScene");
  Popup::ShowInfo({});  // the news wait for its end
  leave();
  // Clears the first half's state, so that the second half has the league as its news. There the
  // popup that closes belongs to the lobby's own tasks, while in the first half it was a foreign
  // one that the tasks were waiting for.
  Systems::UnseenEnd::Forget();
  league.UserJoinedLeague();
  scenes.LoadAndShowScene("LobbyScene");
  leave();
}

/// The scene begins anew, but what the player reads or writes there isn't interrupted.
TEST_F(LobbyTest, ALostConnectionClosesNothingButTheBoosters) {
  Open();
  popups.ShowPopup<Qtr::Popups::PopupBase>("Popup - LeagueTutorial");
  main.Run(0.5s);
  const auto reading = popups.CurrentPopup();
  Open();
  // Two checks, since the popup must have survived the loading and must also still be the one in
  // front.
  EXPECT_TRUE(reading);
  EXPECT_EQ(popups.CurrentPopup(), reading);
  popups.ClearAndDismiss();
  main.Run(0.5s);

  TapPlay();
  ASSERT_TRUE(popups.CurrentPopup());
  Open();
  EXPECT_FALSE(popups.CurrentPopup()) << "its lobby is gone, and would search for no rival";
  TakeNotes();
  // The new lobby has to open its own boosters, so nothing of the old, unanswered selection may
  // keep Play locked.
  TapPlay();
  EXPECT_TRUE(popups.CurrentPopup());
}

TEST_F(LobbyTest, WhatPlayersAreToldNowComesBeforeTheNews) {
  // The first popup is shown and the second waits behind it. The info popup comes third, yet must
  // be next once the first is dismissed.
  for (int i = 0; i < 2; ++i) {
    popups.ShowPopup<Qtr::Popups::PopupBase>("Popup - LeagueTutorial");
    main.Run(0.5s);
  }
  Popup::ShowInfo({.Title = "Lost"});
  popups.CurrentPopup()->Dismiss();
  main.Run(1s);
  // The layout of the league tutorial has no Title, so finding one tells that the info popup is in
  // front.
  ASSERT_TRUE(popups.CurrentPopup()->Owner().Child("Title"));
}

TEST_F(LobbyTest, NothingComesBeforeThePlayerHasDecidedOnTheirMultiplier) {
  assets.Write("layouts/Popup - MultiplierSave.xml", R"(
    <SaveMultiplier>
      <Object name="Multipliers" with="MultiplierTable">
        <Object name="Places"><Text/><Text offset="0 90"/></Object>
        <Object name="Current"><Text name="CurrentText"/></Object>
      </Object>
      <Text name="Price"/><Button name="Save" size="400 200"/><Button name="Close"/>
    </SaveMultiplier>)");
  assets.Write("layouts/Popup - Shop.xml", "<Popup/>");
  // The player has been given no coins in this test, so a cost of 200 can't be paid and tapping
  // Save leads to the shop.
  Network::Socket::Response::SaveMultiplierResponse offer;
  offer.Cost = 200;
  league.CacheSaveMultiplierResponse(offer);
  // The task must stay open along the whole way: question, shop, question again. It completes when
  // the question itself is dismissed, not when the shop above it is, so later tasks can't slip in
  // between.
  const auto deciding = Tasks::ShowSaveMultiplierPopupTask::Execute();
  main.Run(1s);
  EXPECT_FALSE(deciding.IsCompleted());
  const auto question = popups.CurrentPopup();
  Testing::Tap(*question->Owner().Child("Save"));
  main.Run(1s);
  ASSERT_NE(popups.CurrentPopup(), question) << "the shop, for those who have too few coins";
  popups.CurrentPopup()->Dismiss();
  main.Run(1s);
  ASSERT_TRUE(question);
  EXPECT_EQ(popups.CurrentPopup(), question);
  EXPECT_FALSE(deciding.IsCompleted());
  question->Dismiss();
  main.Run(1s);
  EXPECT_TRUE(deciding.IsCompleted());
}

TEST_F(LobbyTest, TheBadgeOnTheTableIsThatOfTheLeagueThatHasJustBegun) {
  // The digit becomes part of the colour: "1" gives the fill #100 and "2" gives #200, which are
  // #110000 and #220000 in full. The two dark reds look nearly alike, but the captured bitmaps are
  // compared exactly.
  for (const std::string picture : {"1", "2"}) {
    assets.Write("pictures/league_" + picture + ".svg",
                 R"(<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9" viewBox="0 0 9 9">
                    <path fill="#)" +
                     picture + R"(00" d="M0 0h9v9H0z"/></svg>)");
  }
  episodes.SetEpisodes({{}, {}, {}});
  Open();
  drawing.SetWatched(true);
  // The frame between the signal and the capture is needed for the new badge to be drawn.
  const auto look_in = [this](const char* name) {
    league.Update({.LeagueName = name});
    SignalBus::Get<Config::LeagueInfoUpdatedSignal>().Emit();
    main.Frame();
    return screen.Capture();
  };
  const Engine::Bitmap junior = look_in("Junior");
  EXPECT_FALSE(look_in("Senior") == junior);
  // Going back to the first league must give the first picture again. This shows that the badge
  // made the difference above, and not something that moved in the scene meanwhile.
  EXPECT_TRUE(look_in("Junior") == junior);
}

TEST_F(LobbyTest, CoinsOfALeagueAreCountedEvenWithoutItsChest) {
  // Exists before the lobby opens and before the signals are sent, so that it can hear them.
  const Systems::UserUISystem counters;
  Open();
  Network::Socket::Response::UserInfoChangeResponse change;
  change.Coins = 500;
  user.Update(change);
  SignalBus::Get<Config::UserInfoChangeResponseSignal>().Emit(change);
  // The player already owns 500 coins, but the counter holds them back until the league has ended.
  // No chest opens here to release them, so the end of the league alone has to do it.
  EXPECT_EQ(counters.Coin(), 0);
  SignalBus::Get<Config::LeagueEndedSignal>().Emit();
  main.Run(1s);
  EXPECT_EQ(counters.Coin(), 500);
}

TEST_F(LobbyTest, ANewEpisodeIsShownOnceToWhoeverLooks) {
  Note<Config::ShowBookTransitionCompleteSignal>("book");
  Network::Socket::Response::AuthenticateResponse wood;
  // The index counts from 0, so 1 is the second episode, "Wood", whose title the book must show.
  wood.EpisodeIndex = 1;
  wood.Coins = 100;
  user.Update(wood);
  Systems::UserUISystem counters;
  SignalBus::Get<Config::SetCoinDifferenceSignal>().Emit(30);  // the reward, until it is seen
  counters.Initialize();
  episodes.SetEpisodes({{.EpisodeTitle = "Sea"}, {.EpisodeTitle = "Wood"}, {}});
  // Both rounds announce a new episode, but the book opens in the first alone. The chest with the
  // rewards comes in both.
  for (const bool is_first_book : {true, false}) {
    episodes.SetEpisodeIncreaseInfo({});
    Open();
    const Engine::Object& chest = *stage.ActiveScene().Child("EpisodeChest");
    float first_size = 0;
    // Looks 50 times in 2.5 seconds, to catch the size of the cover at its first appearance,
    // before it has grown. Cover and Title are made from a template, so they may not exist yet and
    // are looked up anew each time.
    for (int i = 0; i < 50; ++i) {
      main.Run(0.05s);
      const Engine::Object* cover = stage.ActiveScene().Child("Cover");
      if (cover && cover->IsShown() && first_size == 0) first_size = cover->Scale().x;
      const Engine::Object* title = stage.ActiveScene().Child("Title");
      if (title && title->IsShown()) EXPECT_EQ(title->Get<Engine::Text>()->GetText(), "Wood");
    }
    // The size stays 0 if no cover was ever seen, so this tells whether the book was shown; the
    // next check then holds by itself in the second round.
    EXPECT_EQ(first_size > 0, is_first_book);
    EXPECT_LT(first_size, 0.9f) << "it rises from the smaller one on the table";
    // The chest must wait behind this popup however long it stays, here 20 seconds, and come
    // within a second of its closing.
    Popup::ShowInfo({});
    main.Run(20s);
    EXPECT_FALSE(chest.IsActive());
    popups.ClearAndDismiss();
    main.Run(1s);
    EXPECT_TRUE(chest.IsActive());
    main.Run(3.5s);
    for (const char* reward : {"AttackBooster", "ScoreBooster", "Coins"}) {
      EXPECT_GT(chest.Child(reward)->Scale().x, 0.9f) << reward << " has come out";
    }
    main.Run(20s);
    EXPECT_FALSE(chest.IsActive());
    EXPECT_FALSE(episodes.IsEpisodeIncreased());
    EXPECT_EQ(counters.Coin(), 100);
    // The end of the book is signalled in the second round too, although no book was seen, so
    // whoever waits for that signal isn't left waiting.
    EXPECT_THAT(TakeNotes(), ElementsAre("book", "complete"));
  }
}

TEST_F(LobbyTest, ANewEpisodeComesAgainWhenALostConnectionCutsItShort) {
  Network::Socket::Response::AuthenticateResponse wood;
  wood.EpisodeIndex = 1;
  user.Update(wood);
  episodes.SetEpisodes({{.EpisodeTitle = "Sea"}, {.EpisodeTitle = "Wood"}, {}});
  // Set once, before the loop. Each Open cuts off what the previous round had reached, so the
  // announcement must outlast the loading until the chest has been seen to its end.
  episodes.SetEpisodeIncreaseInfo({});
  // Waits until the object is shown, for at most 500 steps of 0.05 seconds, which is 25 seconds.
  // It is looked up after each step because the cover is made while the lobby runs.
  const auto has_come = [this](const char* what) {
    const Engine::Object* seen = stage.ActiveScene().Child(what);
    for (int i = 0; i < 500 && !(seen && seen->IsShown()); ++i) {
      main.Run(0.05s);
      seen = stage.ActiveScene().Child(what);
    }
    return seen && seen->IsShown();
  };
  for (const char* cut_short : {"Cover", "EpisodeChest", "EpisodeChest"}) {
    Open();
    EXPECT_TRUE(has_come(cut_short));
  }
}

TEST_F(LobbyTest, TheFriendsAtTheTableKnowHowThePlayersFirstMatchesWent) {
  struct Visit {
    int matches;
    std::optional<bool> has_won;
    std::vector<std::string> talk;
  };
  const std::vector<std::string> lost{"Talk/lost_girl", "Talk/lost_bird", "Talk/lost_girl_2"};
  const std::vector<std::string> without_boy{"Talk/without_boy_girl", "Talk/without_boy_girl_2"};
  // The number of matches chooses the talk, and for some numbers the last result does too: after 3
  // matches a loss is spoken of, but without a known result the boy is away. From 4 on he is away
  // whether the last match was won or lost.
  for (const auto& [matches, has_won, talk] :
       {Visit{0, false, {"Talk/first_girl", "Talk/first_boy", "Talk/first_bird"}},
        {1, true, {"Talk/won_girl", "Talk/won_boy"}},
        {2, true, {"Talk/won_again_girl", "Talk/won_again_bird", "Talk/won_again_girl_2"}},
        {3, false, lost},
        {3, {}, without_boy},
        {4, false, without_boy},
        {40, true, without_boy}}) {
    SCOPED_TRACE(matches);
    Network::Socket::Response::AuthenticateResponse login;
    login.GameCount = matches;
    user.Update(login);
    // The preferences outlive each round, so the result of the previous visit has to go before an
    // empty one can be tried.
    preferences.DeleteKey(Data::GameManager::HasWonKey);  // as after a duel that doesn't count
    if (has_won) preferences.SetBool(Data::GameManager::HasWonKey, *has_won);
    Open();
    const Engine::Object& page = *stage.ActiveScene().Child("PlayPage");
    EXPECT_EQ(page.Child("Boy")->IsActive(), talk != without_boy);
    std::vector<std::string> heard;
    // Listens for 12 seconds in steps of 0.1. A bubble is shown during many steps, so its words
    // are kept only the first time, and the list ends up in the order in which the friends spoke.
    for (int i = 0; i < 120; ++i) {
      for (const char* bubble : {"GirlSays", "BoySays", "BirdSays"}) {
        const std::string& words =
            page.Child(bubble)->Child("Words")->Get<Engine::Text>()->GetText();
        const bool is_new = heard.empty() || heard.back() != words;
        if (page.Child(bubble)->IsShown() && is_new && !std::ranges::count(heard, words)) {
          heard.push_back(words);
        }
      }
      main.Run(0.1s);
    }
    std::vector<std::string> expected;
    for (const std::string& key : talk) {
      // The texts may have a place for the player's name, so the expected words are filled in the
      // same way before they are compared.
      expected.push_back(Qorvel::Core::Format(Engine::Texts::Current().Get(key), user.Name()));
    }
    EXPECT_EQ(heard, expected);
    EXPECT_TRUE(page.Child("Bird")->IsShown()) << "it is back in its place";
  }
  EXPECT_TRUE(FirstTimeConfig::IsDone(FirstTime::Lobby));
}

TEST_F(LobbyTest, NewPlayersFindHelpBesideTheTableAndOthersTheirLeague) {
  assets.Write("layouts/Buttons.xml", R"(
    <Canvas with="LobbyButtons">
      <Button name="HowToPlay" offset="0 500" size="200 200"/>
      <Button name="Feedback" size="200 200"/>
      <Button name="LeagueTable" size="200 200"/>
    </Canvas>)");
  // Gives the names of the buttons in view in the order of the layout, each followed by a space,
  // so one comparison covers both what is shown and what is hidden.
  const auto buttons = [this](int episode) {
    Network::Socket::Response::AuthenticateResponse login;
    login.EpisodeIndex = episode;
    user.Update(login);
    std::string shown;
    for (const Engine::Object* button : stage.LoadScene("Buttons")->Children()) {
      if (button->IsShown()) shown += button->Name() + " ";
    }
    return shown;
  };
  EXPECT_EQ(buttons(1), "LeagueTable ");
  Note<Config::ShowLeagueSignal>("table, from the league's page:");
  main.Frame();
  Testing::Tap(*stage.ActiveScene().Child("LeagueTable"));
  main.Run(0.1s);
  EXPECT_THAT(TakeNotes(), ElementsAre("table, from the league's page: False"));

  EXPECT_EQ(buttons(0), "HowToPlay Feedback ");
  main.Frame();
  Testing::Tap(*stage.ActiveScene().Child("HowToPlay"));
  main.Run(0.1s);
  // This layout has no LobbyController and no signal of completed tasks has been sent, so help
  // must not depend on one.
  EXPECT_TRUE(popups.CurrentPopup()) << "also while the lobby still has news";
}

TEST_F(LobbyTest, HalfOfTheNewPlayersBeginWithAScriptedDuel) {
  assets.Write("layouts/TutorialLobbyScene.xml", R"(
    <Canvas with="FirstTimeController TableTalk">
      <Table/>
      <Object name="PlayPanel" active="false">
        <Image name="Belt"/><Button name="Play" size="400 200"/>
        <Object name="Goal"><Text name="Trophies"/></Object>
      </Object>
    </Canvas>)");
  // Plays the first visit as a member of the given group and tells whether the match became a soft
  // tutorial. Group 0 goes to GameScene without it, group 1 to MatchMakeScene with it.
  const auto play_as = [this](int group) {
    Network::Rest::Response::WebLoginResponse login;
    login.ABTestGroup = group;
    user.Update(login);
    Engine::Object& scene = *stage.LoadScene("TutorialLobbyScene");
    main.Run(0.7s);  // the friends are still talking
    TapPlay();
    // Otherwise the Play of the first round would still lie at the middle of the screen when the
    // second round taps there.
    scene.DestroyNow();
    return match.IsSoftTutorial();
  };
  EXPECT_FALSE(play_as(0));
  EXPECT_TRUE(play_as(1));
  EXPECT_THAT(TakeNotes(), ElementsAre("scene GameScene", "scene MatchMakeScene"));
}

TEST_F(LobbyTest, AStreakSaysWhetherItRunsAndForHowLong) {
  const Engine::Object& view = *stage.LoadScene("Streak");
  // There is no lobby around this view to send the signal, so the test does it.
  SignalBus::Get<Config::LobbyTasksCompleteSignal>().Emit();
  const auto words = [&](int wins, std::int64_t seconds) {
    Network::Socket::Response::UserInfoChangeResponse change;
    change.StreakModeProgress = wins;
    change.RemainingSecondsForEndOfStreak = seconds;
    streak.Update(change);
    return view.Child("Count")->Get<Engine::Text>()->GetText() + ' ' +
           view.Child("State")->Get<Engine::Text>()->GetText();
  };
  auto& texts = Engine::Texts::Current();
  // Three wins light the streak, so one win reads 1/3. Once lit, the factor replaces the progress.
  // With time remaining, the clock replaces the word: 3723 seconds are 1 hour, 2 minutes and 3
  // seconds, even though the wins are back at 0.
  EXPECT_EQ(words(1, 0), "1/3 " + texts.Get("Lobby/streak_off"));
  EXPECT_EQ(words(3, 0), "×2 " + texts.Get("Lobby/streak_on"));
  EXPECT_EQ(words(0, 3723), "×2 01:02:03");
}

TEST_F(LobbyTest, TheFirstStreakIsLitWhileTheBirdSpeaksOfIt) {
  Network::Socket::Response::UserInfoChangeResponse change;
  change.StreakModeProgress = 3;
  // Comes before Open, so that the lobby finds the streak already lit and tells of it among its
  // first news.
  streak.Update(change);
  Open();
  const Engine::Object& lobby = stage.ActiveScene();
  const auto& button = *lobby.Child("Streak")->Get<Engine::Canvas>();
  EXPECT_TRUE(lobby.Child("StreakNews")->IsShown());
  EXPECT_EQ(lobby.Child("Streak/Count")->Get<Engine::Text>()->GetText(), "×2");
  // With a sorting of its own the button stands out above the dusk. It must give that up again
  // once the bird has spoken, or it would go on lying over other things.
  EXPECT_TRUE(button.GetSorting()) << "the dusk covers it";
  main.Run(3s);
  EXPECT_FALSE(button.GetSorting());
}

TEST_F(LobbyTest, TheBarShowsTheWayToTheNextEpisodeAndGoesOnBeyondTheLast) {
  assets.Write("layouts/Panel.xml", R"(
    <Button with="PlayPanel">
      <Text name="Episode"/><Text name="Progress"/><Image name="Fill" size="800 26"/>
      <Particles name="Effects"/>
    </Button>)");
  struct Bar {
    std::string progress;
    float length;
  };
  const auto bar = [this](int episode, int trophies) {
    Network::Socket::Response::AuthenticateResponse login;
    login.EpisodeIndex = episode;
    login.Trophy = trophies;
    user.Update(login);
    const Engine::Object& panel = *stage.LoadScene("Panel");
    const Engine::Object& fill = *panel.Child("Fill");
    // Multiplies the width by the filled part, so the result is the visible length whether the bar
    // grows by one or by the other.
    return Bar{panel.Child("Progress")->Get<Engine::Text>()->GetText(),
               fill.Size().x * fill.Get<Engine::Image>()->FillAmount()};
  };
  EXPECT_EQ(bar(0, 0).length, 0);  // the episodes aren't loaded yet
  episodes.SetEpisodes({{.TrophyUpper = 99}, {.TrophyUpper = 299}, {.TrophyUpper = 600}});
  // The upper bound belongs to the episode itself, so the next one begins a trophy later: 99 gives
  // 100. With 25 trophies a quarter of the 800 is filled, which is 200.
  EXPECT_EQ(bar(0, 25).progress, "25 / 100");
  EXPECT_EQ(bar(0, 25).length, 200);
  // After the last episode nothing follows, so 600 is taken as it stands. 1200 trophies are twice
  // that, and the bar goes on to twice its width, 1600.
  EXPECT_EQ(bar(2, 1200).progress, "1,200 / 600");
  EXPECT_EQ(bar(2, 1200).length, 1600);
}

TEST_F(LobbyTest, WhoHasLeftTheFirstEpisodeSeesItWhereThereIsRoom) {
  assets.Write("layouts/Popups.xml", R"(
    <Canvas with="PopupsController">
      <Object name="Container" anchor="stretch"><Image name="Overlay"/></Object>
      <Object name="Loader" active="false"/>
      <Object name="Shield" active="false"/>
    </Canvas>)");
  popups.Init(*stage.LoadScene("Popups")->Get<Qtr::Popups::PopupsController>());
  assets.Write("layouts/Episode.xml", R"(
    <Object with="EpisodeView">
      <Object name="Photo"/><Image name="Picture"/><Image name="Lock"/><Image name="Fill"/>
      <Text name="Title"/><Text name="Trophies"/><Object name="Boosters"/>
      <Template name="Booster"><Image><Image name="Icon"/></Image></Template>
    </Object>)");
  constexpr const char* Layout = R"(
    <Object with="EpisodesPopup" anchor="stretch">
      <Image name="Background"/><Image name="Missing"/>
      <Scroll name="List" anchor="stretch">
        <Column name="Content">
          <Episode size="1080 {0}"/><Episode size="1080 {0}"/>
          <Episode size="1080 {0}"/><Episode size="1080 {0}"/>
        </Column>
      </Scroll>
    </Object>)";
  Network::Socket::Response::AuthenticateResponse login;
  login.EpisodeIndex = 1;
  user.Update(login);
  episodes.SetEpisodes({{}, {.EpisodeNumber = 1}, {.EpisodeNumber = 2}});
  // The two heights lie on either side of the limit. Four rows of 548 make 2192 and all are shown;
  // one more for each makes 2196, and a row has to go.
  for (const auto& [height, rows] : {std::pair{548, 4}, {549, 3}}) {
    const std::string name = "Popup - " + std::to_string(height);
    assets.Write("layouts/" + name + ".xml", Qorvel::Core::Format(Layout, height));
    popups.ShowPopup<Qtr::Popups::PopupBase>(name);
    main.Run(0.5s);
    const auto& shown = popups.CurrentPopup()->Owner().Child("Content")->Children();
    EXPECT_EQ(std::ranges::count_if(shown, &Engine::Object::IsShown), rows);
    // A picture in any colour but the default counts as dim. With the player at index 1, the
    // episode at index 2 is the locked one, in both layouts.
    const auto is_dim = [](const Engine::Object* row) {
      return row->Child("Picture")->Get<Engine::Image>()->GetColor() != Engine::Color();
    };
    EXPECT_EQ(std::ranges::count_if(shown, is_dim), 1) << "one is still locked";
    EXPECT_FALSE(popups.CurrentPopup()->Owner().Child("Missing")->IsShown());
    popups.ClearAndDismiss();
    main.Run(1s);
  }
}

}  // namespace
}  // namespace Glintara::Views::Lobby
