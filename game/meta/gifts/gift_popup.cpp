/*
 * Lets the player claim the gifts of a derived popup: the button starts disabled, and its click
 * runs Claim, which dismisses the popup after the flight and the pause.
 */
#include "game/meta/gifts/gift_popup.h"

#include "engine/runtime/waits.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/tweens/tween.h"
#include "framework/screens/popup_system.h"

namespace Glintara::Views::Popup {

using namespace Engine;
using namespace std::chrono_literals;

void GiftPopup::OnEnable() {
  _claim->SetInteractable(false);
  UntilDisabled() += _claim->OnClickUntilDone([this] { return Claim(); });
}

void GiftPopup::Leave() {
  Sequence()
      .Wait(0.2s)
      .Append(Tween::Fade(*_contents, 0, 0.25s))
      .Call([this] { SetTouchable(false); })
      .LinkTo(*this);
}

Task<> GiftPopup::Claim() {
  GiftPanel& claimed = Claimed();
  // Gifts reads its places from the row, so this comes before the row is hidden.
  Task<> collection = _gifts->Collect(claimed.Gifts());
  claimed.TakeOutGifts();
  Leave();
  Qtr::Popups::PopupSystem::Current().LightUpGame();
  co_await std::move(collection);
  co_await Delay(_pause);
  Dismiss();
}

}  // namespace Glintara::Views::Popup
