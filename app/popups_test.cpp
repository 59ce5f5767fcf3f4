/*
 * Plays the whole game against a test backend and checks what popups show, where their buttons
 * lead, and that the lobby still works after random taps. Nothing moves between two lines of a
 * test: taps and openings take effect while `main.Run`, `main.Frame` or `WaitFor` let frames pass.
 * Tests find the topmost popup with `Popup`, and its parts by their names in the layout.
 */
#include <algorithm>
#include <filesystem>
#include <gmock/gmock.h>
#include <map>
#include <string>
#include <vector>

#include "app/every_popup_fixture.h"
#include "app/game.h"
#include "app/served_game_fixture.h"
#include "core/files/preferences.h"
#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/touch/button.h"
#include "engine/stage/touch/tap.h"
#include "engine/storage/folders.h"
#include "framework/adapters/browser.h"
#include "framework/screens/scene_loading_system.h"
#include "game/boosters/booster_selection.h"
#include "game/duel/game_manager.h"
#include "game/shell/models/daily_bonus_model.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/scene_signals.h"
#include "game/systems/user_ui_system.h"

namespace Glintara {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Views::Popup;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Popups::PopupBase;
using Qtr::Popups::PopupSystem;
using Qtr::Systems::SceneLoading::SceneLoadingSystem;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::MatchesRegex;
using testing::Not;

// `ServedGame` is a base, so what it brings is made before `screen` and `game` and outlives them.
class PopupsTest : public testing::Test, protected ServedGame {
 protected:
  PopupsTest() {
    game.drawing.SetWatched(false);
    FirstTimeConfig::CompleteAllForNext();
  }

  void Frame() override { main.Frame(); }
  void WaitFor(const std::function<bool()>& condition) { ServedGame::WaitFor(condition, "that"); }

  // Empty when no popup is open. Tests ask anew after a tap, as it may have closed the popup or
  // put another above it.
  static Ref<PopupBase> Popup() { return PopupSystem::Current().CurrentPopup(); }

  static bool IsInLobby() {
    return SceneLoadingSystem::Current().CurrentSceneName() == "LobbyScene";
  }

  /// Taps every button of the popup, and of those that it opens, in any order.
  void TapEverything() {
    // What is left to tap is kept for each popup, so that one which was covered for a while goes
    // on where it stopped. The loop ends when no popup is open, when the topmost has nothing left,
    // or after 20 taps.
    std::map<const Object*, std::vector<Ref<Object>>> left;
    for (int taps = 0; Popup() && taps < 20; ++taps) {
      Object& popup = Popup()->Owner();
      if (!left.contains(&popup)) left[&popup] = Touchable(popup);
      auto& touchable = left[&popup];
      if (touchable.empty()) return;
      const auto chosen = touchable.begin() + Below(touchable.size());
      // An earlier tap may have removed this object, which leaves its reference empty.
      if (*chosen) Testing::Tap(**chosen);
      touchable.erase(chosen);
      // Waits up to half a second, so that some taps come while things are still moving.
      main.Run(Seconds{main.random.Unit() / 2});
    }
  }

  // A random index: with a count of 3, the unit 0.5 gives 1. The count must not be 0, since there
  // would be nothing to point at.
  std::ptrdiff_t Below(std::size_t count) {
    return static_cast<std::ptrdiff_t>(main.random.Unit() * static_cast<double>(count));
  }

  /// Brings the player to the lobby from any scene, and closes the popups that it shows at first.
  void EnterLobby() {
    // The condition does the work itself: whenever it is checked, it takes the next step from the
    // scene it finds. An empty name means that there is no scene to act on yet.
    WaitFor([this] {
      const auto& scene = SceneLoadingSystem::Current().CurrentSceneName();
      if (scene == "LoginScene") {
        const Object& guest = *game.stage.ActiveScene().Child("Guest");
        if (guest.IsShown()) Testing::Tap(guest);
      } else if (!scene.empty() && !IsInLobby()) {
        SignalBus::Get<Config::ChangeSceneSignal>().Emit("LobbyScene");
        // Gives the change of scene time, before the next check could ask for it again.
        main.Run(3s);
      }
      return IsInLobby();
    });
    // The lobby may open popups one after the other, so it counts as quiet only after about 60
    // frames in a row without one.
    for (int quiet = 0; quiet < 60; ++quiet) {
      if (Popup()) quiet = 0;
      PopupSystem::Current().ClearAndDismiss();
      main.Frame();
    }
    Data::DailyBonusModel::Current().ResetDailyBonus();  // nobody has claimed it
  }

  /// In the topmost popup.
  void Tap(const char* button) {
    // The popup must have a button of this name. Tests that have to act within the following
    // second call `Testing::Tap` directly.
    Testing::Tap(*Popup()->Owner().Child(button));
    main.Run(1s);
  }

  Screen screen = Screen::InMemory(270, 480);
  Game game{main.loop, screen};
  bool has_browser = true;
  std::vector<std::string> pages;
  // Takes the place of the device's browser. A page is noted even when `has_browser` is false, so
  // tests can see which one was wanted.
  const Qtr::Web::Browser browser{[this](const std::string& page) {
    pages.push_back(page);
    return Task<bool>::Done(has_browser);
  }};
};

TEST_F(PopupsTest, ANewerVersionIsOffered) {
  backend.Steer("build 0 999999");
  // Other popups may come first. They are dismissed one by one until the title is the right one.
  WaitFor([] {
    if (!IsInLobby() || !Popup()) return false;
    const Object* title = Popup()->Owner().Child("Title");
    if (title && title->Get<Text>()->GetText() == "A NEW VERSION IS HERE") return true;
    Popup()->Dismiss();
    return false;
  });
}

TEST_F(PopupsTest, ConnectingAnAccountBringsCoins) {
  EnterLobby();
  const auto coins = Data::UserDataModel::Current().Coins();
  OpenPopup("Popup - FacebookConnect");
  main.Run(0.5s);
  EXPECT_THAT(Popup()->Owner().Child("Award")->Get<Text>()->GetText(), HasSubstr(" 250 coins"));
  Tap("Connect");
  WaitFor([] { return IsInLobby() && Popup() && Popup()->Owner().Child("Coins"); });
  main.Run(0.5s);

  const auto& counters = Systems::UserUISystem::Current();
  // The model has the 250 coins at once, but the counter on the screen keeps the old number until
  // the player claims them.
  EXPECT_EQ(Data::UserDataModel::Current().Coins(), coins + 250);
  EXPECT_EQ(counters.Coin(), coins);
  Tap("Claim");
  main.Run(2s);
  EXPECT_EQ(counters.Coin(), coins + 250);
  // Entering the lobby once more must not offer the award again.
  SignalBus::Get<Config::ChangeSceneSignal>().Emit("LobbyScene");
  main.Run(5s);
  EXPECT_FALSE(Popup());
}

TEST_F(PopupsTest, WhoLogsOutChoosesTheNextLoginEvenIfTheGameIsKilled) {
  EnterLobby();
  OpenPopup("Popup - Settings");
  main.Run(0.5s);
  EXPECT_TRUE(Popup()->Owner().Child("ForGuests")->IsShown());
  Tap("Connect");
  // The name of the scene isn't enough, as the change may still be under way.
  WaitFor([] { return IsInLobby() && !SceneLoadingSystem::Current().IsTransitioning(); });
  EnterLobby();

  OpenPopup("Popup - Settings");
  main.Run(0.5s);
  EXPECT_FALSE(Popup()->Owner().Child("ForGuests")->IsShown());
  // Runs for only 0.1 seconds after the tap, where `Tap` would take a whole one: the choice has to
  // be on disk almost at once to survive a kill.
  Testing::Tap(*Popup()->Owner().Child("LogOut"));
  main.Run(0.1s);
  const TemporaryFolder next_start;
  // A second store reads a copy of the files, as the next start would, so nothing that is only in
  // the memory of the running game can make this pass.
  std::filesystem::copy(DataFolder() / "preferences", next_start.Path() / "preferences");
  KeyValueStore kept(next_start.Path() / "preferences");
  EXPECT_TRUE(Qorvel::Core::Util::Preferences(kept).GetBool("LoggedOutKey"));
}

TEST_F(PopupsTest, PlayersReachThePagesOfTheirRights) {
  EnterLobby();
  OpenPopup("Popup - LegalAbout");
  main.Run(0.5s);
  Tap("PrivacyPolicy");
  Tap("Terms");
  Testing::Tap(*Popup()->Owner().Child("DeleteAccount"));
  Tap("DataRequest");  // has no effect while the other button is still busy
  WaitFor([this] { return pages.size() == 3; });
  // Leaves time for a fourth page, which the exact list below would then reveal.
  main.Run(1s);
  const std::string site = *configuration.Get("legal.website");
  EXPECT_THAT(pages, ElementsAre(site + "/privacy/policy", site + "/legal/terms-of-service",
                                 MatchesRegex(site + "/portal/#/app/5000001/player/3001000/request/"
                                                     "delete\\?playerPin=[0-9]+&locale=en_US")));
  Tap("Close");
  EXPECT_FALSE(Popup());
}

TEST_F(PopupsTest, WithoutABrowserPlayersReadWhereAPageIs) {
  has_browser = false;
  EnterLobby();
  OpenPopup("Popup - LegalAbout");
  main.Run(0.5s);
  // Opens the message, reads and closes it. The text is copied, as its popup is gone afterwards.
  const auto message = [this](const char* button) {
    Tap(button);
    WaitFor([] { return Popup()->Owner().Child("Message") != nullptr; });
    main.Run(0.5s);
    std::string text = Popup()->Owner().Child("Message")->Get<Text>()->GetText();
    Tap("Close");
    main.Run(1s);
    return text;
  };
  const std::string words = message("Terms");
  EXPECT_THAT(words, HasSubstr(pages.back()));
  // `PlayersReachThePagesOfTheirRights` shows that this address contains the player's pin, so the
  // message must not repeat it.
  EXPECT_THAT(message("DeleteAccount"), Not(HasSubstr("http"))) << "this address is a secret";
}

TEST_F(PopupsTest, FeedbackFromTheLobbyComesWithAPictureOfIt) {
  EnterLobby();
  Testing::Tap(*Stage::Current().Root().Child("Settings"));
  main.Run(1s);
  Tap("Feedback");
  Popup()->Owner().Child("Email")->Get<TextField>()->SetText("robin@example.org");
  Popup()->Owner().Child("Message")->Get<TextField>()->SetText("Lovely");
  Tap("Category");
  Tap("List/Categories");
  // The first attempt is answered with an error, to see that the form keeps its text and can be
  // sent again.
  backend.Steer("answer /game/feedback 500 {}");
  Tap("Send");
  // A popup with "Close" but without "Send" is the answer lying over the form.
  WaitFor([] { return Popup()->Owner().Child("Close") && !Popup()->Owner().Child("Send"); });
  main.Run(1s);
  Tap("Close");  // what was written is still there
  Tap("Send");
  // Has no value until feedback with a picture is in the database. Three bytes in hex are six
  // characters.
  const auto picture_begins = [this] {
    return backend.Shared().database.Get<std::string>(
        "SELECT hex(substr(picture, 1, 3)) FROM feedback WHERE picture IS NOT NULL");
  };
  WaitFor([&] { return picture_begins().has_value(); });
  EXPECT_EQ(picture_begins(), "FFD8FF");  // as every JPEG file does
}

TEST_F(PopupsTest, APracticeDuelFollowsTheSettings) {
  EnterLobby();
  OpenPopup("Popup - Settings");
  main.Run(0.5s);
  Tap("HowToPlay");
  Tap("Close");
  // Closing the explanation doesn't lead back to the settings.
  EXPECT_FALSE(Popup());

  OpenPopup("Popup - Settings");
  main.Run(0.5s);
  Tap("HowToPlay");
  Tap("Action");
  main.Run(2s);
  EXPECT_EQ(SceneLoadingSystem::Current().CurrentSceneName(), "GameScene");
  EXPECT_TRUE(Data::GameManager::Current().InTutorial());
}

TEST_F(PopupsTest, TheLobbyAnswersAfterAMinuteOfTapsOnEverythingInThem) {
  const std::vector<std::string> popups = PopupNames();

  int clicks = 0;
  // The handle keeps the count going, so it has to live as long as the taps.
  const Handle counting = Button::OnAnyClick([&](const Button&) { ++clicks; });
  Seconds time{0};
  // Goes round the names until 60 seconds are spent in `TapEverything`; the way back to the lobby
  // isn't counted. After the last popup, the first one is next.
  for (std::size_t next = 0; time < 60s; ++next) {
    SCOPED_TRACE(popups[next % popups.size()]);
    EnterLobby();
    OpenPopup(popups[next % popups.size()]);
    main.Run(0.5s);
    const Seconds begin = main.clock.RealTime();
    TapEverything();
    time += main.clock.RealTime() - begin;
  }
  // Without this, the test could pass although hardly any tap met a button.
  EXPECT_GT(clicks, 100);

  // An account that was connected on the way may still lead through the login once more, and
  // another page may be open.
  WaitFor([this] {
    // Each try starts from a quiet lobby, goes to the tab and then taps "Play". A button that
    // can't be touched at that moment is skipped, and the next try makes up for it.
    EnterLobby();
    for (const auto& [name, number] : {std::pair("LobbyTab", 3), std::pair("Play", 1)}) {
      if (const Object* button = Engine::Touchable(name, number)) Testing::Tap(*button);
      main.Run(0.5s);
    }
    return Popup() && Popup()->Owner().Get<BoosterSelection>();
  });
}

}  // namespace
}  // namespace Glintara
