#pragma once

#include "engine/stage/graphics/canvas_group.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_base.h"
#include "game/meta/gifts/gift_panel.h"
#include "game/shell/flights/claimed_gifts.h"

namespace Glintara::Views::Popup {

/// Gives the player something. Once claimed, the gifts fly to where such things are kept, and the
/// popup goes.
class GiftPopup : public Qtr::Popups::PopupBase {
 protected:
  /// Stays so much longer once the gifts have arrived.
  explicit GiftPopup(Engine::Seconds pause = {}) : _pause(pause) {}

  void Bind(Engine::Fields& fields) override;
  void OnEnable() override;

  void LetPlayerClaim() { _claim->SetInteractable(true); }
  /// Called once, when the player claims them.
  virtual const GiftPanel& Claimed() = 0;
  /// All but what was claimed.
  virtual void Leave();

 private:
  Engine::Task<> Claim();

  const Engine::Seconds _pause;
  Engine::Ref<Engine::CanvasGroup> _contents;
  Engine::Ref<ClaimedGifts> _gifts;
  Engine::Ref<Engine::Button> _claim;
};

}  // namespace Glintara::Views::Popup
