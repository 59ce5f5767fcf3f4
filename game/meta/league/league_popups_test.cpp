/*
 * Runs the league popups through their tasks, with simulated touches and time, and checks what is
 * on the screen. A test puts server data into the league model, executes a task, lets time pass
 * with main.Run, and then reads the open popup. Table turns the visible rows into one line of
 * text, so that order, bars and the player's own row can be compared at once. The tests cover the
 * table, the chest's tooltip, the end of a league with its gifts, and the welcome with the rules.
 */
#include <algorithm>
#include <functional>
#include <gmock/gmock.h>

#include "core/json/record_json.h"
#include "engine/device/local_haptics.h"
#include "engine/stage/touch/scroll.h"
#include "engine/storage/texts.h"
#include "framework/adapters/tracked_events_fixture.h"
#include "game/meta/league/leaderboard_view.h"
#include "game/meta/league/league_tasks.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/player_preferences.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/popup_fixture.h"
#include "game/systems/user_ui_system.h"
#include "testing/console_texts.h"

namespace Glintara::Views::League {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using Data::ELeague;
using testing::IsEmpty;

class LeaguePopupsTest : public PopupTest {
 protected:
  // Id 1 makes this user the local player: Players gives the same id to the row at `mine`, and the
  // preferences below are made with it.
  LeaguePopupsTest() { user.Update(Network::Rest::Response::WebLoginResponse{.UserId = 1}); }

  // Makes the places 1 to count with falling batteries: 20, 15, 10, 5 and 0 for five players. No
  // place equals 0, so `mine` = 0 gives a table without the local player.
  static std::vector<Data::LeaderboardData> Players(int count, int mine) {
    std::vector<Data::LeaderboardData> players;
    for (int place = 1; place <= count; ++place) {
      players.push_back({.UserId = place == mine ? 1 : 1000 + place,
                         .Ranking = place,
                         .UserName = "Player",
                         .BatteryCount = 5 * (count - place)});
    }
    return players;
  }

  // Call it only while a popup is open.
  Object& Popup() const { return popups.CurrentPopup()->Owner(); }
  // Presses and releases at the same place. Time runs after each step, so that the press is
  // handled before the release, and the release before the test goes on.
  void Tap(const char* button) {
    const Vector2 place = Testing::PixelOf(Popup().Child(button)->Position());
    touches.Begin(0, place);
    main.Run(0.1s);
    touches.End(0, place);
    main.Run(0.1s);
  }

  /// The places in view, from top to bottom: "1 2 [3] ^ 4", with the player's own in brackets.
  std::string Table() const {
    std::vector<std::pair<float, std::string>> rows;
    // Entries without a text are left out, like the empty one that keeps the place of the player's
    // own row. The player therefore appears once, as "Mine".
    const auto read = [&rows](const Object& row) {
      if (!row.IsShown()) return;
      std::string text;
      if (row.Get<LeaderboardItem>()) {
        text = row.Child("Medal/Place")->Get<Text>()->GetText();
        if (row.Name() == "Mine") text = "[" + text + "]";
      } else if (const Object* bar = row.Child("Text")) {
        text = bar->Get<Text>()->GetText() == "Up one league" ? "^" : "v";
      }
      // y grows upwards, so its negative sorts the rows from top to bottom.
      if (!text.empty()) rows.emplace_back(-row.Position().y, text);
    };
    const Object& list = *Popup().Child("Table");
    // "Mine" is a child of the table itself and not of "Rows", so the loop below wouldn't find it.
    read(*list.Child("Mine"));
    for (const Object* row : list.Child("Rows")->Children()) read(*row);
    std::ranges::sort(rows);
    std::string table;
    for (const auto& [place, text] : rows) table += (table.empty() ? "" : " ") + text;
    return table;
  }

  // Opens the popup for a table without the local player, reads it and closes it again. The second
  // run lets the popup go, so that several calls can follow each other in one test.
  std::string TableOf(int players, int promotion, int demotion) {
    league.InitializeLeagueLeaderboard(
        {.Leaderboard = Players(players, 0), .Promotion = promotion, .Demotion = demotion});
    Tasks::ShowLeagueTask::Execute();
    main.Run(0.5s);
    std::string table = Table();
    popups.ClearAndDismiss();
    main.Run(0.5s);
    return table;
  }

  // GoogleTest makes a new fixture for each test, so changes to these models don't reach the next
  // one.
  LocalHaptics haptics;
  Data::UserConfigModel settings;
  Data::UserDataModel user;
  Data::BoostersModel boosters;
  Data::LeagueModel league;
  Data::PlayerPreferences preferences{1};
  Systems::UserUISystem user_ui;
  Qtr::Tracking::TrackedEvents telemetry;
};

// With 3 players, 9 places to go up are cut to 3, so both bars follow the last row. With 2 players
// nobody goes up, and a zone of 3 to go down is larger than the table, so there is no bar at all.
TEST_F(LeaguePopupsTest, BarsLieBetweenThoseWhoGoUpStayAndGoDown) {
  EXPECT_EQ(TableOf(6, 2, 3), "1 2 ^ 3 v 4 5 6");
  EXPECT_EQ(TableOf(3, 9, 1), "1 2 3 ^ v");
  EXPECT_EQ(TableOf(5, 3, 3), "1 2 3 ^ v 4 5") << "who goes up doesn't go down";
  EXPECT_EQ(TableOf(2, 0, 3), "1 2");
  EXPECT_EQ(TableOf(0, 3, 3), "");
}

// Checks three positions of the list: where it opens, at its top and at its end. In the first the
// own row lies between its neighbours; in the others its place is out of view, so it stops at the
// lower or the upper edge.
TEST_F(LeaguePopupsTest, ThePlayersOwnRowIsInViewHoweverLongTheTable) {
  league.InitializeLeagueLeaderboard({.Leaderboard = Players(1000, 500), .Promotion = 3});
  Tasks::ShowLeagueTask::Execute();
  main.Run(1s);
  const Object& list = *Popup().Child("Table");
  EXPECT_THAT(Table(), testing::HasSubstr("499 [500] 501"));
  EXPECT_EQ(list.Children().back()->Name(), "Mine") << "the others pass below it";
  list.Get<Scroll>()->JumpTo(0);
  main.Run(0.1s);
  EXPECT_THAT(Table(), testing::StartsWith("1 2 3 ^ 4 5 6 7 8 [500]"));
  // Far more than the length of the table, so the list comes to rest at its end.
  list.Get<Scroll>()->GlideTo(1e6F);
  main.Run(1s);
  EXPECT_THAT(Table(), testing::HasSubstr("[500] 992"));
  EXPECT_THAT(Table(), testing::EndsWith("999 1000"));
  // The list keeps objects for only a few of the 1000 entries, which is why rows have to be filled
  // by callbacks.
  EXPECT_LT(list.Child("Rows")->Children().size(), 20U);
}

TEST_F(LeaguePopupsTest, AChestTellsWhatIsInItUntilThePlayerTouchesAnything) {
  league.InitializeLeagueLeaderboard({.Leaderboard = Players(5, 2)});
  // The definition is for rank 2, the player's own place, as ShowRewards opens no tooltip for a
  // place without one.
  league.InitializeLeagueRewardDefinition(
      {.LeagueRewardDefinitions = {{.Rank = 2,
                                    .ChestType = Data::EChestType::Chest4,
                                    .Reward = {{.Amount = 1500}, {.Count = 2}}}}});
  Tasks::ShowLeagueTask::Execute();
  main.Run(1s);
  Tap("Table/Mine/Chest");
  main.Run(0.5s);
  const Ref<Object> tooltip = Popup().Child("LeagueTooltip");
  ASSERT_TRUE(tooltip);
  EXPECT_EQ(tooltip->Child("Amount")->Get<Text>()->GetText(), "1,500");
  EXPECT_EQ(tooltip->Size().y, 180);
  EXPECT_GT(tooltip->Position().y, Popup().Child("Table/Mine/Chest")->Position().y)
      << "it points to the chest from above";
  Tap("Name");
  main.Run(0.2s);
  // The Ref turns false when the tooltip is gone, so no new search for it is needed.
  EXPECT_FALSE(tooltip);
}

/// Whatever the server puts into a chest, the player can empty it, and gets back to the lobby.
TEST_F(LeaguePopupsTest, EveryChestCanBeEmptied) {
  struct Case {
    const char* claim;
    int gifts;
  };
  const Data::LeagueRewardClaimResponse none;
  // The gifts are the amount "a", if there is one, and the entries of "g": 150 and one entry make
  // 2. The third case would make 1 + 7 = 8, but 6 is the most that is shown. The last two have
  // nothing to give, and the fourth also has a league beyond the known ones and no table.
  const std::vector<Case> cases = {
      {R"({"o":1,"n":1,"l":[{"i":1,"r":1}],"r":[{"c":2,"a":150}]})", 1},
      {R"({"o":1,"n":2,"l":[{"i":1,"r":1}],"r":[{"c":99,"a":150,"g":[{"i":13,"c":2}]}]})", 2},
      {R"({"o":3,"n":2,"l":[{"i":5,"r":1}],"r":[{"a":1,"g":[{"i":13,"c":2},{"i":13,"c":2},{"i":13,"c":2},
           {"i":13,"c":2},{"i":13,"c":2},{"i":13,"c":2},{"i":13,"c":2}]}]})",
       6},
      {R"({"o":0,"n":7,"r":[{}]})", 0},
      {R"({"o":1,"n":1})", 0}};
  for (const auto& [claim, gifts] : cases) {
    SCOPED_TRACE(claim);
    const Testing::ConsoleTexts errors;
    league.SaveRewardClaimResponse(*Qorvel::FromJson<Data::LeagueRewardClaimResponse>(claim));
    const auto seen = Tasks::ShowLeagueEndPopupTask::Execute();
    main.Run(1s);
    Tap("Continue");
    // Without gifts no chest opens, and this is also the time in which the task dismisses the
    // popup itself.
    main.Run(1.5s);
    if (gifts > 0) {
      ASSERT_TRUE(popups.CurrentPopup());
      int clicks = 0;
      // Counts clicks for as long as the handle lives, which is to the end of this block.
      const Handle counting = Button::OnAnyClick([&](const Button&) { ++clicks; });
      Tap("Tap");
      Tap("Tap");
      EXPECT_EQ(clicks, 1) << "nobody can hurry the gifts, so nothing clicks";
      main.Run(20s);
      EXPECT_EQ(std::ssize(Popup().Child("Gifts")->Children()), gifts);
      Tap("Tap");
      // Covers the closing of the chest and the 1.5 s that ShowChest waits afterwards; the task
      // isn't done before that.
      main.Run(3s);
    }
    EXPECT_TRUE(seen.IsDone());
    EXPECT_FALSE(popups.CurrentPopup());
    EXPECT_THAT(errors, IsEmpty());
  }
}

// `reached` is the image that shows the new league: the single badge for staying, the higher one
// after a rise, the lower one after a fall.
TEST_F(LeaguePopupsTest, TheEndOfALeagueShowsWhereThePlayerGoes) {
  struct Case {
    const char* claim;
    const char* words;
    const char* reached;
  };
  for (const auto& [claim, words, reached] :
       {Case{R"({"o":2,"n":2,"l":[{"i":1,"r":1}]})", "League/stayed", "Badge"},
        {R"({"o":1,"n":2,"l":[{"i":1,"r":1}]})", "League/moved_up", "Higher"},
        {R"({"o":2,"n":1,"l":[{"i":1,"r":1}]})", "League/moved_down", "Lower"}}) {
    SCOPED_TRACE(words);
    league.SaveRewardClaimResponse(*Qorvel::FromJson<Data::LeagueRewardClaimResponse>(claim));
    Tasks::ShowLeagueEndPopupTask::Execute();
    // Longer than both animations, which take 1.5 s up and 1.95 s down, so the badge has its final
    // scale.
    main.Run(4s);
    EXPECT_EQ(Popup().Child("Message")->Get<Text>()->GetText(), Texts::Current().Get(words));
    EXPECT_TRUE(Popup().Child(reached)->IsShown());
    EXPECT_EQ(Popup().Child(reached)->Scale().x, 1);
    popups.ClearAndDismiss();
    main.Run(1s);
  }
}

TEST_F(LeaguePopupsTest, ResultsThatWereNotReadComeBack) {
  league.SaveRewardClaimResponse(*Qorvel::FromJson<Data::LeagueRewardClaimResponse>(
      R"({"o":1,"n":2,"l":[{"i":1,"r":1},{"i":2,"r":2}],"r":[{"a":150}]})"));
  Tasks::ShowLeagueEndPopupTask::Execute();
  main.Run(1s);
  popups.ShowPopup<Qtr::Popups::PopupBase>("Popup - LeagueWelcome", {.IsStacking = true});
  main.Run(1s);
  // Closes the results without a tap on "Continue", so Continued gives false and the task puts the
  // claim back into the model for the next call.
  popups.ClearAndDismiss();
  main.Run(1s);
  ASSERT_FALSE(popups.CurrentPopup());

  Tasks::ShowLeagueEndPopupTask::Execute();
  main.Run(1s);
  ASSERT_TRUE(popups.CurrentPopup());
  EXPECT_EQ(Table(), "[1] 2");
  // A new answer of the server doesn't change the chest that is already being shown.
  league.SaveRewardClaimResponse({});
  Tap("Continue");
  main.Run(1s);
  EXPECT_TRUE(Popup().Child("Gifts"));
}

TEST_F(LeaguePopupsTest, WhoJoinsIsWelcomedOnceAndReadsTheRulesLater) {
  // Gives true only if the welcome was shown, left by its button and reported as shown by the
  // task.
  const auto join = [this] {
    league.UserJoinedLeague();
    const auto welcome = Tasks::ShowLeagueWelcomePopupTask::Execute();
    main.Run(0.5s);
    if (!popups.CurrentPopup()) return false;
    Tap("Enter");
    main.Run(1s);
    return welcome.IsDone() && welcome.Result();
  };
  EXPECT_TRUE(join());
  EXPECT_FALSE(league.ShowTutorial());
  // The task returns before it resets the tutorial flag, so the flag is still set for
  // ShowLeagueTutorialTask below.
  EXPECT_FALSE(join()) << "with as many trophies as before";
  // The user has 0 trophies here. The task reads -1 when nothing is stored, so even 0 counts as
  // new the first time.
  EXPECT_EQ(main.store.GetText("LastWelcomedTrophyCount_1"), "0")
      << "earlier versions have it there";
  Tasks::ShowLeagueTutorialTask::Execute();
  main.Run(1s);
  EXPECT_THAT(telemetry.Texts(), testing::Contains(testing::HasSubstr("rules_screen_seen")));
  Tap("Continue");
  main.Run(1s);
  EXPECT_FALSE(league.ShowTutorial());
  EXPECT_FALSE(popups.CurrentPopup());
}

}  // namespace
}  // namespace Glintara::Views::League
