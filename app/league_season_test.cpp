/*
 * Leads a player through league seasons by tapping what the screen shows, while a second client on
 * the same backend plays the rival. Steer changes the servers' side directly, and the tests then
 * compare popups, prices and coins on the screen with what the servers hold. SeeTheNews is the
 * link between the steps: it taps the lobby's popups away and gives their names in order. Waiting
 * has to go through Frame, since that moves both the game and the rival.
 */
#include <algorithm>
#include <gmock/gmock.h>
#include <map>
#include <string>
#include <vector>

#include "app/game.h"
#include "app/served_game_fixture.h"
#include "backend/world/league.h"
#include "core/text/type_name.h"
#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/touch/tap.h"
#include "framework/screens/popup_system.h"
#include "game/session/random_client_fixture.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/models/league_model.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/systems/league_system.h"
#include "game/systems/user_ui_system.h"

namespace Glintara {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Popups::PopupSystem;
using testing::ElementsAre;
using testing::IsEmpty;

// The player's id on the servers. The Steer commands below spell out the same number, so both have
// to change together.
constexpr int Me = 1000;

/// A player's way through the leagues, on the screen.
class LeagueSeasonTest : public testing::Test, protected ServedGame {
 protected:
  LeagueSeasonTest() {
    game.drawing.SetWatched(false);
    FirstTimeConfig::CompleteAllForNext();
  }

  void Frame() override {
    main.Frame(0.05s);
    rival.Update();
  }
  // Stops at the first frame that reaches the end: with steps of 0.05 s, one second takes about 20
  // frames.
  void Run(Seconds time) {
    for (const auto end = main.clock.RealTime() + time; main.clock.RealTime() < end;) Frame();
  }

  /// In the popup on top, or else in the scene.
  const Object* Find(const std::string& path) const {
    // While a popup is there but not visible, nothing is found, not even in the scene beneath it.
    // A wait then goes on until the popup can be seen.
    const auto popup = PopupSystem::Current().CurrentPopup();
    if (popup && !popup->IsVisible()) return nullptr;
    const Object* found = popup ? popup->Owner().Child(path) : game.stage.ActiveScene().Child(path);
    return found && found->IsShown() ? found : nullptr;
  }
  std::string Read(const std::string& path) const {
    const Object* text = Find(path);
    // What isn't shown reads as empty, so a wait for a certain price can begin before its popup is
    // there. The object at the path must have a Text.
    return text ? text->Get<Text>()->GetText() : "";
  }
  void Tap(const std::string& path) {
    Run(1s);  // people need time
    WaitFor([&] { return Find(path) != nullptr; }, path);
    Testing::Tap(*Find(path));
    Run(0.1s);
  }

  /// Looks at everything that the lobby has to show, and gives the popups' names.
  std::vector<std::string> SeeTheNews() {
    static const std::map<std::string, const char*> Buttons = {
        {"ComebackBonus", "Claim"},   {"DailyBonus", "Claim"},   {"FacebookConnect", "Close"},
        {"LeagueWelcome", "Enter"},   {"League", "Close"},       {"LeagueEnd", "Continue"},
        {"LeagueRewardPopup", "Tap"}, {"SaveMultiplier", "Save"}};
    std::vector<std::string> seen;
    Ref<Qtr::Popups::PopupBase> last;
    // Ends after about 200 frames in a row without a visible popup, which is 200 * 0.05 s = 10 s.
    // Each visible popup starts the count again.
    for (int quiet = 0; quiet < 200; ++quiet) {
      Frame();
      const auto popup = PopupSystem::Current().CurrentPopup();
      if (!popup || !popup->IsVisible()) continue;
      quiet = 0;
      const Qtr::Popups::PopupBase& shown = *popup;
      const std::string name = Qorvel::Core::ShortName(typeid(shown));
      // A popup that stays for several rounds is named once. FacebookConnect is closed like the
      // others but left out, so the expected lists needn't mention it.
      if (popup != last && name != "FacebookConnect") seen.push_back(name);
      last = popup;
      if (name == "League") CompareTable();
      if (name == "LeagueEnd") EXPECT_EQ(Read("Message"), "You move up to the next league!");
      // A popup missing from the table makes at() throw, so an unexpected one fails the test
      // instead of being passed over.
      const Object* button = Find(Buttons.at(name));
      const bool takes_taps = shown.Owner().Get<CanvasGroup>()->IsTouchable();
      // If the popup doesn't take taps yet, a later round tries again.
      if (button && takes_taps) Testing::Tap(*button);
      Run(0.8s);
    }
    return seen;
  }

  void CompareTable() {
    // Held to the end, so that the servers' table can't change between the query and the
    // comparison with the screen.
    const std::lock_guard lock(backend.Shared().mutex);
    auto& database = backend.Shared().database;
    const int period = *database.Get<int>("SELECT max(id) FROM league_period");
    const int league = backend.Shared().players.Get(Me).League;
    const auto places = Servers::RankedPlaces(database, period, league);
    const auto mine = std::ranges::find(places, Me, &Servers::LeaguePlace::UserId);
    // Leaves only this method, before the iterator is read; the test itself goes on.
    ASSERT_NE(mine, places.end());
    // The place stands either in the medal or beside it, and the other one reads as empty, so
    // joining them gives one number. The first in the list has index 0 and place 1.
    EXPECT_EQ(Read("Table/Mine/Medal/Place") + Read("Table/Mine/Place"),
              std::to_string(mine - places.begin() + 1));
    EXPECT_EQ(Read("Table/Mine/Batteries"), std::to_string(mine->Batteries));
  }

  /// From the lobby to the end screen.
  void Play(bool wins) {
    Tap("Play");
    Tap("Play");
    rival.Search();
    Reach("GameScene");
    WaitFor([&] { return rival.Scene() == "GameScene"; }, "the rival");
    Run(3s);
    // Whoever leaves the match loses it: the rival goes to let the player win, and otherwise the
    // player leaves through the menu.
    if (wins) {
      rival.Leave();
    } else {
      Tap("MenuButton");
      Tap("Menu/Leave");
      Tap("Action");
    }
    Reach("GameEndScene");
    // Both must have arrived before the rival goes back to the lobby, where it has to be for the
    // next match.
    WaitFor([&] { return rival.Scene() == "GameEndScene"; }, "the rival's end");
    rival.ChangeScene("LobbyScene");
    Run(2s);
  }

  /// The player has too few coins, and buys some first.
  void BuyMultiplierBack() {
    // One coin short of the price, so that Save leads to the shop. After that the same offer must
    // still stand, and exactly 500 coins must pay for it and leave 0.
    backend.Steer("set 1000 coins 499");
    EXPECT_EQ(Read("Price"), "500");
    Tap("Save");
    WaitFor([&] { return Find("Bundles") != nullptr; }, "the shop");
    Tap("Close");
    WaitFor([&] { return Read("Price") == "500"; }, "the same offer");
    backend.Steer("set 1000 coins 500");
    Tap("Save");
    WaitFor([] { return Data::UserDataModel::Current().Coins() == 0; }, "the price");
  }

  std::int64_t Coins() const { return Systems::UserUISystem::Current().Coin(); }

  Core::Match3::Dice dice{1};
  Views::Game::RandomClient rival{backend, 102, dice};
  Screen screen = Screen::InMemory(270, 480);
  Game game{main.loop, screen};
};

TEST_F(LeagueSeasonTest, LeadsFromJoiningOverTenMatchesUpOneLeague) {
  Reach("LobbyScene");
  EXPECT_THAT(SeeTheNews(), ElementsAre("DailyBonus"));
  backend.Steer("set 1000 trophies 490 episode 2 games 20 coins 1000");
  Play(true);
  Tap("Exit");
  Reach("LobbyScene");
  EXPECT_THAT(SeeTheNews(), ElementsAre("LeagueWelcome", "League"));

  const auto& league = Data::LeagueModel::Current();
  // Grows by one with each match up to 5. Match 6 is lost, but its multiplier is bought back, so
  // match 7 still finds 5.
  const int multipliers[] = {1, 2, 3, 4, 5, 5, 5, 5, 5, 5};
  for (int match = 0; match < 10; ++match) {
    SCOPED_TRACE(match);
    EXPECT_EQ(league.TryGetActiveMultiplierData()->Multiplier, multipliers[match]);
    const bool wins = match != 6;
    Play(wins);
    if (!wins) BuyMultiplierBack();
    Tap("Exit");
    Reach("LobbyScene");
    EXPECT_THAT(SeeTheNews(), IsEmpty());
  }
  SignalBus::Get<Config::LobbyPageChangeStartSignal>().Emit(Config::LobbyPage::League);
  Tap("Rankings");
  Systems::LeagueSystem::ShowLeagueRankings(true);  // the player has tapped twice
  WaitFor([&] { return Find("Table") != nullptr; }, "the table");
  // Both requests together may open the table only once.
  EXPECT_THAT(SeeTheNews(), ElementsAre("League"));

  const std::int64_t coins = Coins();
  backend.Steer("league end");
  WaitFor([&] { return Find("Continue") != nullptr; }, "the end");
  EXPECT_THAT(SeeTheNews(), ElementsAre("LeagueEnd", "LeagueRewardPopup"));
  // The gift has to appear on the screen and be the same sum that the servers have stored.
  EXPECT_EQ(Coins(), coins + 500);
  EXPECT_EQ(Coins(), backend.Shared().players.Get(Me).Coins);
  EXPECT_EQ(league.UserLeague(), Data::ELeague::Senior);
  Tap("Rankings");
  WaitFor([&] { return Find("Table") != nullptr; }, "the table");
  EXPECT_THAT(SeeTheNews(), ElementsAre("League"));
}

TEST_F(LeagueSeasonTest, AfterWeeksTheNewestEndIsShownAndEachChestIsGivenOnce) {
  Reach("LobbyScene");
  SeeTheNews();
  // The computer sleeps with the game in front, while others play on: up, down, and up again.
  const auto sleep = [&](Seconds time) {
    // The date jumps by the whole time, but the loop's clock moves on by only 20 s, as if the
    // computer had slept.
    main.clock.SetUtcNow(main.clock.UtcNow() + round<std::chrono::seconds>(time));
    main.clock.Advance(20s);
  };
  backend.Steer("set 1000 league 1 coins 0");
  sleep(0s);
  // Three weeks end without a visit. The news below may still hold just one LeagueEnd, the newest.
  for (const char* batteries : {"1000", "0", "1000"}) {
    backend.Steer(std::string("set 1000 batteries ") + batteries);
    sleep(std::chrono::days(7));
  }
  Reach("LoginScene");
  Reach("LobbyScene");
  EXPECT_THAT(SeeTheNews(),
              ElementsAre("ComebackBonus", "DailyBonus", "LeagueEnd", "LeagueRewardPopup"));
  // From 0 coins this makes 1250, so a chest that is lost or given twice changes the sum.
  EXPECT_EQ(Coins(), 500 + 50 + 500 + 200) << "three chests, and the welcome";

  sleep(std::chrono::days(1));
  Reach("LoginScene");
  Reach("LobbyScene");
  EXPECT_THAT(SeeTheNews(), ElementsAre("DailyBonus"));
}

TEST_F(LeagueSeasonTest, WhoeverPutsThePhoneAsideStillSeesAllGiftsAndResults) {
  // Five minutes pass between Pause and Resume, and the player comes back by way of the login.
  // What was open at that moment must turn up again afterwards.
  const auto put_aside = [&] {
    game.Pause();
    main.clock.Advance(300s);
    game.Resume();
    Reach("LoginScene");
    Reach("LobbyScene");
    Run(0.5s);  // the last popup closes
  };
  Reach("LobbyScene");
  WaitFor([&] { return Find("Claim") != nullptr; }, "today's gifts");
  Run(2s);
  put_aside();
  EXPECT_THAT(SeeTheNews(), ElementsAre("DailyBonus"));
  // Gifts that were on the screen when the game was put aside may be counted neither twice nor
  // only on the screen.
  EXPECT_EQ(Coins(), backend.Shared().players.Get(Me).Coins);
  backend.Steer("set 1000 trophies 500 episode 2 games 20 league 1 away 8");
  put_aside();
  WaitFor([&] { return Find("Claim") != nullptr; }, "the welcome");
  put_aside();
  EXPECT_THAT(SeeTheNews(), ElementsAre("ComebackBonus", "DailyBonus"));
  EXPECT_EQ(Coins(), backend.Shared().players.Get(Me).Coins);

  backend.Steer("set 1000 batteries 999");
  backend.Steer("league end");
  WaitFor([&] { return Find("Continue") != nullptr; }, "the results");
  put_aside();
  Tap("Continue");  // the chest doesn't lie open yet
  put_aside();
  Tap("Continue");
  WaitFor([&] { return Find("Tap") != nullptr; }, "the chest");
  put_aside();
  EXPECT_THAT(SeeTheNews(), ElementsAre("LeagueEnd", "LeagueRewardPopup"));
  EXPECT_EQ(Coins(), backend.Shared().players.Get(Me).Coins);
  put_aside();
  // Once all has been seen, another return brings nothing back.
  EXPECT_THAT(SeeTheNews(), IsEmpty());
}

TEST_F(LeagueSeasonTest, ALostMultiplierIsOfferedOnceMoreAfterALostConnection) {
  Reach("LobbyScene");
  SeeTheNews();
  backend.Steer("set 1000 trophies 500 episode 2 games 20 league 1 multiplier_index 1 coins 1000");
  Play(false);
  for (const char* place : {"table", "lobby"}) {
    // The offer has to be there before each cut. The text from the list only names the wait.
    WaitFor([&] { return Read("Price") == "200"; }, place);
    backend.Steer("cut 1000");
    Run(5s);
  }
  EXPECT_THAT(SeeTheNews(), ElementsAre("SaveMultiplier"));
  // 1000 - 200: the price is taken once, although the offer was shown again after each lost
  // connection.
  EXPECT_EQ(Coins(), 800);
}

}  // namespace
}  // namespace Glintara
