/*
 * Asks which of two accounts the player goes on with: `SetData` words the question, and a tap on a
 * button dismisses the popup with the answer.
 */
#include "game/start/recover_account.h"

#include "core/text/text.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/storage/texts.h"

namespace Glintara::Views::Popup {

using namespace Engine;

const LayoutTag<RecoverAccount> Tag("RecoverAccount");

void RecoverAccount::SetData(const std::string& other_id) {
  const char* const text =
      other_id.empty() ? "Popups/recover_unknown_desc" : "Popups/recover_account_desc";
  _message->SetText(Qorvel::Core::Format(Texts::Current().Get(text), other_id));
}

void RecoverAccount::OnEnable() {
  UntilDisabled() += _switch->OnClick([this] { Dismiss(AccountChoice::Switch); });
  UntilDisabled() += _keep->OnClick([this] { Dismiss(AccountChoice::Keep); });
  // Closing counts as `Keep`, so the account changes only on an explicit choice.
  UntilDisabled() += _close->OnClick([this] { Dismiss(AccountChoice::Keep); });
}

}  // namespace Glintara::Views::Popup
