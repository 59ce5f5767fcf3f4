/*
 * Fills the popup with the server's terms and turns its three buttons into two page openings and
 * one answer. Reading a page doesn't dismiss the popup; Accept does, and gives the answer.
 */
#include "game/start/legal_update.h"

#include "core/text/unicode.h"
#include "engine/stage/objects/layout_tag.h"
#include "game/start/open_page.h"

namespace Glintara::Views::Popup {

using namespace Engine;
using Qorvel::Core::Util::ToUpper;

const LayoutTag<LegalUpdate> Tag("LegalUpdate");

void LegalUpdate::SetData(const Network::Rest::Response::WebLoginResponse& terms) {
  // Kept because the click handlers read the page addresses later.
  _terms = terms;
  _title->SetText(ToUpper(terms.Title));
  _message->SetText(terms.Message);
  _pp_text->SetText(ToUpper(terms.PpText));
  _tos_text->SetText(ToUpper(terms.TosText));
  _accept_text->SetText(ToUpper(terms.AcceptButton));
}

void LegalUpdate::OnEnable() {
  UntilDisabled() += _pp->OnClick([this] { Tasks::OpenPage(_terms.PpUrl); });
  UntilDisabled() += _tos->OnClick([this] { Tasks::OpenPage(_terms.TosUrl); });
  UntilDisabled() += _accept->OnClick([this] { Dismiss(LegalAnswer::Accept); });
}

}  // namespace Glintara::Views::Popup
