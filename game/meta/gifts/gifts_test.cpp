/*
 * Plays the daily bonus popup through on a simulated clock: it opens, shows its seven days,
 * becomes claimable, is claimed and closes. The steps build on each other, since each Run moves
 * the same clock on.
 */
#include <gmock/gmock.h>

#include "core/signals/signal_bus.h"
#include "engine/stage/graphics/image.h"
#include "framework/adapters/tracked_events_fixture.h"
#include "game/match3/moves/booster_type.h"
#include "game/meta/gifts/daily_bonus.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/daily_bonus_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/popup_fixture.h"
#include "game/shell/signals/player_signals.h"

namespace Glintara::Views::Popup {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using testing::ElementsAre;

class GiftsTest : public PopupTest {
 protected:
  Data::UserDataModel user;
  Data::BoostersModel boosters;
  Data::DailyBonusModel bonuses;
  Qtr::Tracking::TrackedEvents telemetry;
};

TEST_F(GiftsTest, TodaysGiftsCanBeClaimedOnceTheWeekIsSeen) {
  // Six bonuses a day are more than a panel shows, hence the 4 in the texts below. Day 9 fits the
  // two collected days there, as 9 % 7 = 2.
  const Data::DailyBonusResponse week{
      .CurrentDay = 9,
      .Bonuses = std::vector(
          7, std::vector<Data::Bonus>(6, {.BonusType = Data::ERewardType::Coin, .Amount = 1000})),
      .TodayBonus =
          Data::Reward{.BoosterRewards = {{Core::Match3::EBoosterType::Ice, 2}}, .CoinAward = 50}};
  bonuses.SetResponse(week);
  popups.ShowPopup<DailyBonus>("Popup - DailyBonus", week);
  main.Run(0.8s);
  const Ref<Object> popup = popups.CurrentPopup()->Owner();
  const auto& claim = *popup->Child("Claim")->Get<Button>();
  EXPECT_FALSE(claim.IsInteractable());
  EXPECT_TRUE(bonuses.IsDailyBonusAvailable()) << "a new login offers them again";
  main.Run(1s);
  EXPECT_TRUE(claim.IsInteractable());

  std::vector<std::string> days;
  for (const Object* day : popup->Child("Days")->Children()) {
    const auto gifts = day->Get<GiftPanel>()->Gifts();
    // Place is in the world, so it is brought into the space of the day, where x counts from the
    // middle of the panel and the right edge is at half the width.
    const Vector2 last = day->ToWorld().Inverse() * gifts.back().Place;
    EXPECT_LT(last.x + gifts.back().Size.x / 2, day->Size().x / 2) << "it lies on its panel";
    days.push_back(gifts.front().Count + " " + std::to_string(gifts.size()) +
                   (day->Child("Check")->IsShown() ? " collected" : ""));
  }
  // Today's panel has two gifts, the boosters and the coins, and its first text is the number of
  // boosters.
  EXPECT_THAT(days, ElementsAre("+1,000 4 collected", "+1,000 4 collected", "+2 2", "+1,000 4",
                                "+1,000 4", "+1,000 4", "+1,000 4"));

  // Starts at today's coins, so that the 0 expected below can only come from the signal.
  std::int64_t held_back = 50;
  const auto listening =
      Pennoro::Core::Signals::SignalBus::Get<Config::SetCoinDifferenceSignal>().AddListener(
          [&](std::int64_t coins) { held_back = coins; });
  Testing::Tap(*popup->Child("Claim"));
  // The fade in GiftPopup::Leave runs from 0.2 s to 0.45 s after its start, and touch is turned
  // off at its end. The checks at 0.3 s and 0.5 s lie on either side of that.
  main.Run(0.3s);
  EXPECT_TRUE(popup->Get<CanvasGroup>()->IsTouchable()) << "it can be seen, and takes more taps";
  main.Run(0.2s);
  EXPECT_FALSE(bonuses.IsDailyBonusAvailable());
  EXPECT_EQ(held_back, 0) << "the coins are on their way";
  EXPECT_EQ(stage.Root().Child("Overlay")->Get<Image>()->Alpha(), 0)
      << "to a counter in full light";
  EXPECT_FALSE(popup->Get<CanvasGroup>()->IsTouchable()) << "the lobby can be used meanwhile";
  EXPECT_TRUE(popup);
  main.Run(5s);
  EXPECT_FALSE(popups.CurrentPopup());
}

}  // namespace
}  // namespace Glintara::Views::Popup
