#include "game/meta/settings/settings.h"

#include "core/files/preferences.h"
#include "core/signals/signal_bus.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "framework/adapters/qis_authentication.h"
#include "framework/screens/popup_system.h"
#include "game/meta/feedback/feedback.h"
#include "game/shell/signals/login_signals.h"
#include "game/start/attach_account_task.h"
#include "game/start/login_controller.h"
#include "game/tracking/session_tracking.h"

namespace Glintara::Views::Popup {

using namespace Engine;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Popups::PopupSystem;
using Qtr::Systems::Authentication::QisAuthentication;

const LayoutTag<Settings> Tag("Settings");

void Settings::Bind(Fields& fields) {
  fields.Child("PlayerId", _player_id);
  fields.Child("Close", _close);
  fields.Child("Connect", _connect);
  fields.Child("LogOut", _log_out);
  fields.Child("Feedback", _feedback);
}

void Settings::SetData(const SettingsPopupData& data) {
  _data = data;
  _player_id->SetText("PlayerID: " + data.PlayerId);
}

void Settings::OnEnable() {
  Tracking::AccountLoginTrackingHelper::SetAuthenticateDomain("settings");
  const bool is_secured = QisAuthentication::Current().IsAccountSecured();
  _connect->Owner().SetActive(!is_secured);
  _log_out->Owner().SetActive(is_secured);
  UntilDisabled() += _connect->OnClickUntilDone([]() -> Task<> {
    co_await Tasks::AttachAccountTask::Execute(
        Qorvel::Qdk::Services::Identity::AuthenticationMethod::Facebook);
  });
  UntilDisabled() += _log_out->OnClickUntilDone(LogOut);
  UntilDisabled() += _feedback->OnClickUntilDone([this] { return WriteToUs(); });
  UntilDisabled() += _close->OnClick([this] { Dismiss(); });
}

Task<> Settings::LogOut() {
  co_await QisAuthentication::Current().Logout();
  // The login screen asks who plays now.
  Qorvel::Core::Util::Preferences().SetBool(Login::LoginController::LoggedOutKey, true);
  SignalBus::Get<Config::PostAttachAccountSignal>().Emit();
}

Task<> Settings::WriteToUs() {
  co_await PopupSystem::Current().ShowPopup<Feedback>(
      "Popup - Feedback", FeedbackPopupData{.Screenshot = _data.Screenshot},
      {.IsStacking = true, .KeepPrevious = true});
}

}  // namespace Glintara::Views::Popup
