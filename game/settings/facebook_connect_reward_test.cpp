/*
 * Checks that two quick taps on the claim button let the coins fly once, and that the popup closes
 * afterwards.
 */
#include <gmock/gmock.h>

#include "core/signals/signal_bus.h"
#include "framework/screens/popup_base.h"
#include "game/shell/popup_fixture.h"
#include "game/shell/signals/player_signals.h"

namespace Glintara::Views::Popup {
namespace {

using namespace Engine;
using namespace std::chrono_literals;

using FacebookConnectRewardTest = PopupTest;

TEST_F(FacebookConnectRewardTest, ItsCoinsFlyOnceAndItCloses) {
  std::vector<EEffectType> flights;
  const auto listening =
      Pennoro::Core::Signals::SignalBus::Get<Config::PlayCurrencyAnimationSignal>().AddListener(
          [&](EEffectType type, Vector2) { flights.push_back(type); });
  popups.ShowPopup<Qtr::Popups::PopupBase>("Popup - FacebookConnectReward");
  main.Run(1s);
  ASSERT_TRUE(popups.CurrentPopup());
  const Object& claim = *popups.CurrentPopup()->Owner().Child("Claim");
  // The second tap comes 0.1 s after the first, within the 0.5 s that the popup waits before it
  // closes. It therefore meets a popup that is still open, with its button at rest.
  for (int i = 0; i < 2; ++i) {
    Testing::Tap(claim);
    main.Run(0.1s);
  }
  EXPECT_THAT(flights, testing::ElementsAre(EEffectType::Coin));
  main.Run(1s);
  EXPECT_FALSE(popups.CurrentPopup());
}

}  // namespace
}  // namespace Glintara::Views::Popup
