/*
 * Tests how won coins and boosters travel to the newest place that takes them, and how claimed
 * gifts gather before they leave. The tests on the fixture send a signal or start a flight
 * directly, step the clock with `main.Run`, and then read texts, sorting orders, positions or
 * captured pixels. Landings, completed flights and haptics are counted from the start of a test
 * and never reset, so later checks expect running totals. The durations given to `Run` are
 * checkpoints within the animations and add up in the same way.
 */
#include <cmath>
#include <gmock/gmock.h>
#include <map>
#include <string>
#include <vector>

#include "core/signals/signal_bus.h"
#include "engine/device/local_haptics.h"
#include "engine/stage/graphics/canvas.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/template.h"
#include "engine/stage/touch/stepped_stage_fixture.h"
#include "framework/screens/popup_system.h"
#include "game/flights/claimed_gifts.h"
#include "game/flights/flight_target.h"
#include "game/flights/rows_of_three.h"
#include "game/match3/moves/booster_type.h"
#include "game/protocol/messages/player_responses.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/user_config_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/player_signals.h"
#include "game/shell/sounds/haptic_system.h"
#include "game/systems/user_ui_system.h"
#include "testing/temporary_assets.h"

namespace Glintara::Views {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using testing::_;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

class FlightsTest : public testing::Test, protected Testing::SteppedStage {
 protected:
  FlightsTest() {
    drawing.SetWatched(false);
    listening += SignalBus::Get<Config::AnimationLandedSignal>().AddListener(
        [this](EEffectType) { ++landed; });
    listening += SignalBus::Get<Config::AnimationCompletedSignal>().AddListener(
        [this](EEffectType) { ++completed; });
    listening += device.OnPlayed([this](const Haptic&) { ++felt; });
  }

  /// Sets what the player has, as after a message from the server.
  void Own(std::int64_t coins, std::int64_t trophies) {
    // The model is updated before the signal goes out, so that a listener which reads the model
    // finds the new numbers.
    Network::Socket::Response::UserInfoChangeResponse change;
    change.Coins = coins;
    change.Trophies = trophies;
    user.Update(change);
    SignalBus::Get<Config::UserInfoChangeResponseSignal>().Emit(change);
  }

  static void Fly(EEffectType type) {
    SignalBus::Get<Config::PlayCurrencyAnimationSignal>().Emit(type, Vector2{});
  }

  Object& Show(const char* counter) { return Template(counter).Make(screen_canvas); }

  // Draws one frame without letting time pass, so that two captures differ only by what has
  // changed on the stage. Watching is switched on just for this frame, as the constructor leaves
  // it off.
  Bitmap Look() {
    drawing.SetWatched(true);
    main.Frame(0s);
    drawing.SetWatched(false);
    return screen.Capture();
  }

  static Object& AddCanvas(Object& parent) {
    Object& canvas = parent.AddChild("Canvas");
    canvas.Add<Canvas>();
    return canvas;
  }

  static std::string CountOf(const Object& counter) {
    return counter.Child("Count")->Get<Text>()->GetText();
  }

  LocalHaptics device;
  Systems::HapticSystem haptics;
  Data::UserConfigModel settings;
  Data::UserDataModel user;
  Systems::UserUISystem shown;
  // `stage` comes from the base class, which is constructed before this member, so it can be used
  // here.
  Object& screen_canvas = AddCanvas(stage.Root());
  int felt = 0;
  int landed = 0;
  int completed = 0;
  // Declared last, so it is destroyed first: the listeners write to the counters above.
  Lifetime listening;
};

TEST_F(FlightsTest, CountersGrowAsWhatIsWonArrives) {
  Own(12'250, 45);
  shown.Initialize();
  const Object& coins = Show("CoinCounter");
  const Object& trophies = Show("TrophyCounter");
  // The model now has 100 coins and 10 trophies more, but the counters must keep the old numbers
  // until something lands.
  Own(12'350, 55);
  EXPECT_EQ(coins.Child("Icon")->Scale().x, 1) << "it hops for what has arrived";
  Fly(EEffectType::Coin);
  main.Run(1.3s);
  // After 1.3 s no coin has been counted yet; 0.3 s later the count is on its way. The comparisons
  // below are of text, which works because both limits have the same length and format.
  EXPECT_EQ(CountOf(coins), "12,250");
  main.Run(0.3s);
  EXPECT_GT(CountOf(coins), "12,250");
  EXPECT_LT(CountOf(coins), "12,350");
  main.Run(1s);
  EXPECT_EQ(CountOf(coins), "12,350");
  // No trophies were sent flying, so this counter stays at 45 although the model says 55.
  EXPECT_EQ(CountOf(trophies), "45");
  EXPECT_EQ(felt, 10);
  EXPECT_EQ(completed, 1);
}

TEST_F(FlightsTest, LeadToTheNewestCounter) {
  Show("CoinCounter");
  Object& of_popup = Show("CoinCounter");
  Fly(EEffectType::Coin);
  main.Run(3s);
  EXPECT_EQ(landed, 10);

  Fly(EEffectType::Coin);
  main.Run(1.5s);
  // Some coins are still in the air after 1.5 s. No time passes before the checks, so the missing
  // landings and the completion must be reported during the destruction itself.
  of_popup.DestroyNow();
  EXPECT_EQ(landed, 20) << "those that went with the popup count, too";
  EXPECT_EQ(completed, 2);
  // With the newer counter gone, the first one receives the coins again.
  Fly(EEffectType::Coin);
  main.Run(3s);
  EXPECT_EQ(landed, 30);
  Fly(EEffectType::Streak);
  main.Run(3s);
  EXPECT_EQ(landed, 30) << "nobody shows the streak";
}

TEST_F(FlightsTest, LieAboveThePopupThatTheyComeFromAndBelowTheNextOne) {
  Qtr::Popups::PopupSystem popups;
  const Object& canvas = *stage.LoadScene("StartScene")->Child("Popups");
  popups.Init(*canvas.Get<Qtr::Popups::PopupsController>());
  const Object& coins = Show("CoinCounter");
  Testing::TemporaryAssets assets;
  assets.Write("layouts/News.xml", "<Popup/>");
  const auto open = [&] {
    popups.ShowPopup<Qtr::Popups::PopupBase>("News", Qtr::Popups::Above);
    main.Run(0.5s);
  };
  // Both orders are read anew at each call, so the same check serves before and after a popup
  // opens.
  const auto are_above = [&] {
    return coins.Child("Flights")->Get<Particles>()->GetSorting() >
           canvas.Get<Canvas>()->GetSorting();
  };
  open();
  Fly(EEffectType::Coin);
  main.Frame();
  EXPECT_TRUE(are_above());
  open();
  EXPECT_FALSE(are_above());
  popups.ClearAndDismiss();
  main.Run(0.3s);
  EXPECT_TRUE(are_above()) << "the popups' veil still fades";

  open();
  // After this call, the next flight counts as coming from the popup that is open now, although
  // another one opens before the signal is sent.
  popups.LightUpGame();
  open();
  Fly(EEffectType::Coin);
  main.Frame();
  EXPECT_FALSE(are_above()) << "they come from the first one, which was claimed";
}

TEST_F(FlightsTest, ABoosterFliesWithItsOwnPicture) {
  Testing::TemporaryAssets assets;
  assets.Write("layouts/Boosters.xml", R"(<Particles with="FlightTarget" of="Booster"/>)");
  assets.Write("layouts/Popup.xml",
               R"(<Canvas layer="UI" order="100"><Image anchor="stretch"/></Canvas>)");
  assets.Write("pictures/ice.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"
      viewBox="0 0 40 40"><path fill="#fff" d="M0 0h40v40H0z"/></svg>)");
  Object& boosters = Template("Boosters").Make(screen_canvas);
  boosters.SetAnchoredPosition({300, 500});
  // The empty scene, to which the last capture must return once the booster has landed.
  const Bitmap before = Look();
  SignalBus::Get<Config::PlayBoosterAnimationSignal>().Emit("ice", Vector2{});
  main.Run(0.5s);
  EXPECT_FALSE(Look() == before);

  Object& popup = Template("Popup").Make(stage.Root());
  // The popup's image covers the canvas. If the booster were above it, its movement in the next
  // 0.2 s would change the picture.
  const Bitmap covered = Look();
  main.Run(0.2s);
  EXPECT_TRUE(Look() == covered) << "it flies below a popup that opens meanwhile";
  popup.DestroyNow();
  main.Run(2s);
  EXPECT_TRUE(Look() == before);

  Object& gift = screen_canvas.AddChild("Gift");
  const Tween flight = FlyToBoosters(gift);
  // The flight takes between 0.45 s and 0.55 s: at first the gift is near but still moving, and a
  // moment later it has shrunk to nothing.
  main.Run(0.45s);
  EXPECT_LT((gift.Position() - boosters.Position()).Length(), 150);
  EXPECT_TRUE(flight.IsActive());
  main.Run(0.1s);
  EXPECT_EQ(gift.Scale(), Vector2()) << "it is there";
  EXPECT_EQ(felt, 1);

  // This gift is destroyed 0.2 s into its flight, so its landing must not be felt.
  Object& lost = screen_canvas.AddChild("Gift");
  FlyToBoosters(lost);
  main.Run(0.2s);
  lost.DestroyNow();
  main.Run(1s);
  EXPECT_EQ(felt, 1) << "it went with its popup";
}

TEST(RowsOfThreeTest, TheLastRowLiesInTheMiddle) {
  // Gifts 0 to 2 lie at -1, 0 and 1 times 220. Gift 3 is alone in its row, so its offset is 3 % 3
  // - (1 - 1) / 2 = 0, one step of 230 down.
  const Vector2 places[] = {{-220, 0}, {0, 0}, {220, 0}, {0, -230}};
  for (std::size_t i = 0; i < 4; ++i) EXPECT_EQ(PlaceInRowsOfThree(i, 4, {220, 230}), places[i]);
}

TEST_F(FlightsTest, ClaimedGiftsGatherInRowsOfThreeAndFlyOffOnceTheirBoxesAreOpen) {
  Data::BoostersModel boosters;
  std::vector<std::string> flights;
  listening += SignalBus::Get<Config::PlayCurrencyAnimationSignal>().AddListener(
      [&](EEffectType type, Vector2) { flights.push_back(Qorvel::Core::ToText(type)); });
  const Object& place = Show("Gifts");
  main.Frame();
  const Vector2 middle = place.Position();
  const auto collecting =
      place.Get<ClaimedGifts>()->Collect({{.Type = EEffectType::Booster,
                                           .Booster = Core::Match3::EBoosterType::Hammer,
                                           .Place = middle},
                                          {.Type = EEffectType::Coin, .Place = middle},
                                          {.Type = EEffectType::Coin, .Place = middle},
                                          {.Type = EEffectType::Streak, .Place = middle}});
  main.Run(0.25s);
  // Gifts report world positions; the inverse turns them into the canvas's own units, in which the
  // limit of 960 is given.
  const Affine to_screen = screen_canvas.ToWorld().Inverse();
  for (const Object* gift : place.Children()) {
    const float height = (to_screen * gift->Position()).y;
    EXPECT_LT(std::abs(height), 960) << "they jump, but not off the screen";
  }
  main.Run(0.65s);
  std::map<int, int> rows;
  for (const Object* gift : place.Children()) ++rows[static_cast<int>(gift->Position().y)];
  // The map is sorted by height from low to high, so the single gift of the second row comes
  // before the three of the first.
  EXPECT_THAT(rows, ElementsAre(Pair(_, 1), Pair(_, 3)));
  EXPECT_THAT(flights, IsEmpty());

  main.Run(2s);
  EXPECT_THAT(flights, ElementsAre("Coin", "Coin", "Streak")) << "the booster flies itself";
  EXPECT_FALSE(collecting.IsDone()) << "the coins are still on their way";
  main.Run(1s);
  EXPECT_TRUE(collecting.IsDone());
  EXPECT_TRUE(place.Children().empty());
}

}  // namespace
}  // namespace Glintara::Views
