/*
 * Shows a product in a popup above the others and turns the button that the player presses into
 * the answer that the caller of `Ask` awaits. `OnEnable` ties each button to one answer, and
 * `Dismiss` passes it on.
 */
#include "game/shell/store_window.h"

#include "engine/stage/objects/layout_tag.h"
#include "engine/storage/texts.h"
#include "framework/screens/popup_system.h"

namespace Glintara::Views::Popup {

using namespace Engine;
using Answer = LocalBilling::Answer;

const LayoutTag<StoreWindow> Tag("StoreWindow");

Task<Answer> StoreWindow::Ask(Billing::Product product) {
  const auto window = co_await Qtr::Popups::PopupSystem::Current().ShowPopup<StoreWindow>(
      "Popup - Store", std::move(product), Qtr::Popups::Above);
  // Without a window, or when it closes without an answer, the purchase counts as cancelled.
  if (!window) co_return Answer::Cancel;
  co_return (co_await window->Answer()).value_or(Answer::Cancel);
}

void StoreWindow::SetData(const Billing::Product& product) {
  _product->SetText(Texts::Current().Translated(product.title));
  _price->SetText(product.price);
}

void StoreWindow::OnEnable() {
  const auto answers = [this](Button& button, Engine::LocalBilling::Answer answer) {
    // Copies the answer, because the click comes long after `OnEnable` has returned.
    UntilDisabled() += button.OnClick([=, this] { Dismiss(answer); });
  };
  answers(*_pay, Answer::Pay);
  answers(*_decline, Answer::Decline);
  answers(*_ask, Answer::Ask);
  answers(*_close, Answer::Cancel);
}

}  // namespace Glintara::Views::Popup
