#include "game/shell/info_popup.h"

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Glintara::Views::Popup {

using namespace Engine;

const LayoutTag<InfoPopup> Tag("InfoPopup");

void InfoPopup::Bind(Fields& fields) {
  PopupBase::Bind(fields);
  fields.Child("Later", _later);
  fields.Child("Action", _action);
  fields.Child("Close", _close);
}

void InfoPopup::OnEnable() {
  for (const auto& button : {_later, _action, _close}) {
    UntilDisabled() += button->OnClick([this] { Dismiss(); });
  }
}

}  // namespace Glintara::Views::Popup
