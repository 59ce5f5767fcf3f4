/*
 * Fills the popup with the bonus for attaching an account and starts the attachment when its
 * button is tapped. Each time the popup is enabled, it sets the tracking domain, writes the amount
 * and then connects the button.
 */
#include "core/text/text.h"
#include "engine/stage/graphics/text.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/touch/button.h"
#include "engine/storage/texts.h"
#include "framework/screens/popup_base.h"
#include "game/shell/models/user_data_model.h"
#include "game/start/attach_account_task.h"
#include "game/tracking/session_tracking.h"

namespace Glintara::Views::Popup {

using namespace Engine;

namespace {

/// "Popup - FacebookConnect" offers coins for connecting a social account.
class FacebookConnect final : public Qtr::Popups::PopupBase {
 protected:
  void OnEnable() override {
    Tracking::AccountLoginTrackingHelper::SetAuthenticateDomain("popup");
    _award->SetText(Qorvel::Core::Format(Texts::Current().Get("Popups/fbconnect_get_prizes"),
                                         Data::UserDataModel::Current().AccountAttachBonus()));
    UntilDisabled() += _connect->OnClick([this] { RestUntilDone(Connect()); });
  }

 private:
  // Needs nothing of the popup, so it can be static. It waits for the task to end but neither
  // reads an outcome nor closes the popup.
  static Task<> Connect() {
    co_await Tasks::AttachAccountTask::Execute(
        Qorvel::Qdk::Services::Identity::AuthenticationMethod::Facebook);
  }

  Ref<Text> _award = Child("Award");
  Ref<Button> _connect = Child("Connect");
};

const LayoutTag<FacebookConnect> Tag("FacebookConnect");

}  // namespace

}  // namespace Glintara::Views::Popup
