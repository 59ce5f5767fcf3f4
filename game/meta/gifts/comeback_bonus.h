#pragma once

#include "game/meta/gifts/gift_popup.h"

namespace Glintara::Views::Popup {

/// "Popup - ComebackBonus" welcomes players who were away for long.
class ComebackBonus final : public GiftPopup {
 public:
  ComebackBonus() : GiftPopup(Engine::Seconds{0.5}) {}

  void SetData(const Data::Reward& gifts) { _panel->Show(gifts); }

 protected:
  void OnStart() override { LetPlayerClaim(); }

 private:
  GiftPanel& Claimed() override;

  Engine::Ref<GiftPanel> _panel = Child("Panel");
};

}  // namespace Glintara::Views::Popup
