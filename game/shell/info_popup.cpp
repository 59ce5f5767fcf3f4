#include "game/shell/info_popup.h"

#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"

namespace Glintara::Views::Popup {

using namespace Engine;

const LayoutTag<InfoPopup> Tag("InfoPopup");

void InfoPopup::Bind(Fields& fields) {
  fields.Child("Later", _later);
  fields.Child("Action", _action);
  fields.Child("Close", _close);
}

void InfoPopup::OnEnable() {
  UntilDisabled() += _later->OnClick([this] { Dismiss(InfoAnswer::Later); });
  UntilDisabled() += _action->OnClick([this] { Dismiss(InfoAnswer::Action); });
  UntilDisabled() += _close->OnClick([this] { Dismiss(); });
}

}  // namespace Glintara::Views::Popup
