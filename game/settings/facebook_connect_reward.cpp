/*
 * Answers a tap with a coin animation and then closes the popup. The handler emits a signal with
 * the place of the coins, waits and dismisses; it changes no balance itself.
 */
#include "core/signals/signal_bus.h"
#include "engine/runtime/waits.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_base.h"
#include "game/shell/signals/player_signals.h"

namespace Glintara::Views::Popup {

using namespace Engine;
using namespace std::chrono_literals;

namespace {

/// "Popup - FacebookConnectReward" hands over the coins for a connected account.
class FacebookConnectReward final : public Qtr::Popups::PopupBase {
 protected:
  void OnEnable() override {
    UntilDisabled() += _claim->OnClick([this] { RestUntilDone(Claim()); });
  }

 private:
  Task<> Claim() {
    Pennoro::Core::Signals::SignalBus::Get<Config::PlayCurrencyAnimationSignal>().Emit(
        EEffectType::Coin, _coins->Position());
    // The popup outlives the signal by half a second, so the flight begins while the coins are
    // still in view.
    co_await Delay(0.5s);
    Dismiss();
  }

  Ref<Object> _coins = Child("Coins");
  Ref<Button> _claim = Child("Claim");
};

const LayoutTag<FacebookConnectReward> Tag("FacebookConnectReward");

}  // namespace

}  // namespace Glintara::Views::Popup
