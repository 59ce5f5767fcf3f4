#pragma once

#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_base.h"
#include "game/flights/claimed_gifts.h"
#include "game/meta/gifts/gift_panel.h"

namespace Glintara::Views::Popup {

/// A popup with gifts. When the player claims them, they fly to their places on the screen, and the
/// popup closes.
class GiftPopup : public Qtr::Popups::PopupBase {
 protected:
  /// `pause` is how long the popup stays after the gifts have arrived.
  explicit GiftPopup(Engine::Seconds pause = {}) : _pause(pause) {}

  void OnEnable() override;

  void LetPlayerClaim() { _claim->SetInteractable(true); }
  /// Called once, when the player claims them.
  virtual GiftPanel& Claimed() = 0;
  /// Hides everything but the claimed gifts.
  virtual void Leave();

 private:
  Engine::Task<> Claim();

  const Engine::Seconds _pause;
  Engine::Ref<Engine::CanvasGroup> _contents = Child("Contents");
  Engine::Ref<ClaimedGifts> _gifts = Child("Claimed");
  Engine::Ref<Engine::Button> _claim = Child("Claim");
};

}  // namespace Glintara::Views::Popup
