#pragma once

#include "engine/device/local_billing.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/button.h"
#include "framework/screens/popup_with_answer.h"

namespace Glintara::Views::Popup {

/// The window of the phone's store, with the price, above everything else. Since this store is
/// simulated, the player also chooses how the purchase ends.
class StoreWindow final : public Qtr::Popups::PopupWithAnswer<Engine::LocalBilling::Answer> {
 public:
  static Engine::Task<Engine::LocalBilling::Answer> Ask(Engine::Billing::Product product);

  void SetData(const Engine::Billing::Product& product);

 protected:
  void OnEnable() override;

 private:
  Engine::Ref<Engine::Text> _product = Child("Product");
  Engine::Ref<Engine::Text> _price = Child("Price");
  Engine::Ref<Engine::Button> _pay = Child("Pay");
  Engine::Ref<Engine::Button> _decline = Child("Decline");
  Engine::Ref<Engine::Button> _ask = Child("Ask");
  Engine::Ref<Engine::Button> _close = Child("Close");
};

}  // namespace Glintara::Views::Popup
