#include "game/start/legal_update.h"

#include "core/text/unicode.h"
#include "engine/stage/objects/layout_tag.h"
#include "game/start/open_page.h"

namespace Glintara::Views::Popup {

using namespace Engine;
using Qorvel::Core::Util::ToUpper;

const LayoutTag<LegalUpdate> Tag("LegalUpdate");

void LegalUpdate::SetData(const LegalUpdatePopupData& data) {
  _data = data;
  _title->SetText(ToUpper(data.Title));
  _message->SetText(data.Message);
  _pp_text->SetText(ToUpper(data.PpText));
  _tos_text->SetText(ToUpper(data.TosText));
  _accept_text->SetText(ToUpper(data.AcceptText));
}

void LegalUpdate::OnEnable() {
  UntilDisabled() += _pp->OnClick([this] { Tasks::OpenPage(_data.PpUrl); });
  UntilDisabled() += _tos->OnClick([this] { Tasks::OpenPage(_data.TosUrl); });
  UntilDisabled() += _accept->OnClick([this] { Dismiss(LegalAnswer::Accept); });
}

}  // namespace Glintara::Views::Popup
