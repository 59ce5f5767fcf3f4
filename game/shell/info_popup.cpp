/*
 * Fills the message box and turns taps into answers. SetData sets the texts and shows only the
 * buttons that the data asks for; OnEnable connects them, and ShowInfo hands the data to the popup
 * system with high priority.
 */
#include "game/shell/info_popup.h"

#include <utility>

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Glintara::Views::Popup {

using namespace Engine;

const LayoutTag<InfoPopup> Tag("InfoPopup");

void InfoPopup::Bind(Fields& fields) {
  fields.Value("well-without-action", _well_without_action);
}

void InfoPopup::SetData(const InfoPopupData& data) {
  const bool has_action = !data.ActionButtonText.empty();
  _title->SetText(data.Title);
  _message->SetText(data.Description);
  _action_text->SetText(data.ActionButtonText);
  _action->Owner().SetActive(has_action);
  _close->Owner().SetActive(data.HasCloseButton);
  if (!has_action) _well->SetSize(_well_without_action);
  if (data.Sign != InfoSign::None) {
    (data.Sign == InfoSign::Waiting ? _waiting : _stop)->SetActive(true);
    // Moves the message to make room for the sign above it.
    _message->Owner().SetAnchoredPosition({0, -94});
  }
  _on_action = data.Action;
}

void InfoPopup::OnEnable() {
  UntilDisabled() += _action->OnClick([this] {
    // Looked up at the time of the tap, so it is the action that SetData stored last. With one,
    // the box stays open and no answer is given.
    if (_on_action) return _on_action();
    Dismiss(InfoAnswer::Action);
  });
  UntilDisabled() += _close->OnClick([this] { Dismiss(InfoAnswer::Close); });
}

Task<Ref<InfoPopup>> ShowInfo(InfoPopupData data, Qtr::Popups::StackingOptions stacking,
                              std::stop_token end) {
  return Qtr::Popups::PopupSystem::Current().ShowPopup<InfoPopup>(
      "Popup - Info", std::move(data), stacking, std::move(end), Qtr::Popups::EPopupPriority::High);
}

}  // namespace Glintara::Views::Popup
