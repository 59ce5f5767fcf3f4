/*
 * Wires up the settings popup each time it is enabled: it sets the tracking domain, shows the
 * account buttons that fit the player's state, fills in the texts and gives each button a task.
 * Other popups open above this one. Logging out saves a flag, ends the session and then emits a
 * signal, in that order.
 */
#include "game/settings/settings.h"

#include <utility>

#include "core/files/preferences.h"
#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/runtime/waits.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/storage/configuration.h"
#include "engine/storage/texts.h"
#include "framework/adapters/qis_authentication.h"
#include "framework/log/qtr_logger.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "game/meta/feedback/feedback.h"
#include "game/shell/signals/login_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/start/attach_account_task.h"
#include "game/start/login_controller.h"
#include "game/start/offer_tutorial.h"
#include "game/start/open_page.h"
#include "game/tracking/session_tracking.h"

namespace Glintara::Views::Popup {

using namespace Engine;
using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using Method = Qorvel::Qdk::Services::Identity::AuthenticationMethod;
using Qtr::Popups::Above;
using Qtr::Popups::PopupSystem;
using Qtr::Systems::Authentication::QisAuthentication;
using Qtr::Systems::Logging::QtrLogger;
using Qtr::Systems::SceneLoading::SceneLoadingSystem;

const LayoutTag<Settings> Tag("Settings");

namespace {

Task<> Connect(Method method) {
  co_await Tasks::AttachAccountTask::Execute(method);
}

}  // namespace

void Settings::OnEnable() {
  Tracking::AccountLoginTrackingHelper::SetAuthenticateDomain("settings");
  ShowAccountButtons();
  UntilDisabled() += _connect->OnClickUntilDone([] { return Connect(Method::Facebook); });
  UntilDisabled() +=
      _connect_apple->OnClickUntilDone([] { return Connect(Method::SignInWithApple); });
  UntilDisabled() += _log_out->OnClickUntilDone(LogOut);

  const std::string id = QisAuthentication::Current().PlayerId();
  // Given as a function, so each call looks the text up in the language of that moment. The
  // capture holds its own copy of the id, with "player" in place of an empty one.
  _player_id->SetText([id = id.empty() ? "player" : id] {
    return Qorvel::Core::Format(Texts::Current().Get("Settings/player_id"), id);
  });
  _language_name->SetText([] { return Texts::Current().Language(); });
  UntilDisabled() += _language->OnClickUntilDone([] { return Open("Popup - Language Select"); });

  // The scene is read once, here: while the game scene is current, the button can't be used.
  _how_to_play->SetInteractable(SceneLoadingSystem::Current().CurrentSceneName() != Scenes::Game);
  UntilDisabled() += _how_to_play->OnClickUntilDone(Tasks::OfferTutorial);
  // Captures the popup, because WriteToUs passes on its screenshot.
  UntilDisabled() += _feedback->OnClickUntilDone([this] { return WriteToUs(); });
  UntilDisabled() += _our_page->OnClickUntilDone(OpenOurPage);
  UntilDisabled() += _legal->OnClickUntilDone([] { return Open("Popup - LegalAbout"); });
}

// A secured account hides the part for guests and shows the log-out button; otherwise it is the
// reverse. The object of the Apple button follows ShowSiwa alone, whatever the state of the
// account.
void Settings::ShowAccountButtons() {
  const auto& player = QisAuthentication::Current();
  const bool is_secured = player.IsAccountSecured();
  QtrLogger::Info(Qorvel::Core::Format("*** IsAccount Secured: {0}, Facebook:{1}, Apple: {2}",
                                       is_secured, player.IsAccountSecuredByFacebook(),
                                       player.IsAccountSecuredBySiwa()));
  _for_guests->SetActive(!is_secured);
  _connect_apple->Owner().SetActive(QisAuthentication::ShowSiwa);
  _log_out->Owner().SetActive(is_secured);
}

// Takes the name by value, so that the coroutine owns it: the lambdas that call this have returned
// long before the task ends.
Task<> Settings::Open(std::string popup) {
  co_await PopupSystem::Current().ShowPopup<PopupBase>(std::move(popup), Above);
}

Task<> Settings::LogOut() {
  // The login screen asks who plays now, even if the game is killed before it comes.
  Qorvel::Core::Util::Preferences preferences;
  preferences.SetBool(Login::LoginController::LoggedOutKey, true);
  preferences.SaveNow();
  co_await QisAuthentication::Current().Logout();
  // Comes after the logout has ended, so that listeners meet the state it has left.
  SignalBus::Get<Config::PostAttachAccountSignal>().Emit();
}

Task<> Settings::WriteToUs() {
  co_await PopupSystem::Current().ShowPopup<Feedback>(
      "Popup - Feedback", FeedbackPopupData{.Screenshot = _screenshot}, Above);
}

Task<> Settings::OpenOurPage() {
  co_await Delay(100ms);  // so that the player sees the button react
  // Without an address in the configuration, OpenPage gets an empty one.
  co_await Tasks::OpenPage(Configuration::Current().Get("social.page").value_or(""));
}

}  // namespace Glintara::Views::Popup
