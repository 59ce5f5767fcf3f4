/*
 * Decides at the start of the login screen whether to sign a guest in at once or to show the
 * buttons, then swaps buttons and progress as the login goes on. A stored preference carries that
 * choice from one start to the next: a failed login or lost accounts set it, and a successful web
 * login clears it. The class runs no login itself: it emits LoginSignal and listens for progress
 * and failure.
 */
#include "game/start/login_controller.h"

#include "core/files/preferences.h"
#include "core/signals/signal_bus.h"
#include "engine/runtime/waits.h"
#include "engine/stage/objects/layout_tag.h"
#include "framework/adapters/app_tracking_transparency_system.h"
#include "framework/adapters/qis_authentication.h"
#include "framework/screens/popup_system.h"
#include "game/meta/feedback/feedback.h"
#include "game/shell/error_popups.h"
#include "game/shell/signals/login_signals.h"
#include "game/tracking/sumo_logic_tracker.h"

namespace Glintara::Views::Login {

using namespace Engine;
using namespace std::chrono_literals;
using Pennoro::Core::Signals::SignalBus;
using Qorvel::Core::Util::Preferences;
using Qtr::Systems::Authentication::QisAuthentication;

const LayoutTag<LoginController> Tag("LoginController");

void LoginController::OnEnable() {
  UntilDisabled() += _guest->OnClick([this] { LogInAsGuest(); });
  UntilDisabled() += _facebook->OnClick([this] { LogIn(Method::Facebook); });
  UntilDisabled() += _apple->OnClick([this] { LogIn(Method::SignInWithApple); });
  UntilDisabled() += _feedback->OnClickUntilDone(OpenFeedback);
  UntilDisabled() += SignalBus::Get<Config::LoginFlowProgressSignal>().AddListener(
      [this](float progress) { _progress_fill->SetFillAmount(progress); });
  // Not before: the game may be killed while another app asks the player.
  UntilDisabled() += SignalBus::Get<Config::PostWebServiceLoginSignal>().AddListener(
      [](const auto&) { Preferences().SetBool(LoggedOutKey, false); });
  UntilDisabled() += SignalBus::Get<Config::LoginFailedSignal>().AddListener([this] {
    Preferences().SetBool(LoggedOutKey, true);
    ShowButtons(true);
  });
}

void LoginController::OnStart() {
  Tracking::SumoLogicTracker::Current().OnInteractive();
  // Lost accounts are looked at only while the preference is unset, so the message isn't repeated
  // on later starts until it is cleared.
  if (!Preferences().GetBool(LoggedOutKey) && QisAuthentication::Current().HasLostAccounts()) {
    Preferences().SetBool(LoggedOutKey, true);  // a new guest would have nothing of it
    ShowSorry("Lobby/account_damaged");
  }
  // Read after the check above, which may just have set it.
  const bool has_to_choose = Preferences().GetBool(LoggedOutKey);
  ShowButtons(has_to_choose);
  // ShowButtons can hide this button but doesn't show it, so OnStart has to.
  _feedback->Owner().SetActive(has_to_choose);
  if (!has_to_choose) LogInAsGuest();
}

Task<> LoginController::LogInAsGuest() {
  // Hidden before the wait, so that no other login can be tapped while the check runs.
  ShowButtons(false);
  co_await Qtr::Att::AppTrackingTransparencySystem::Current().CheckAutorization();
  LogIn(Method::LegacyAnon);
}

void LoginController::LogIn(Method method) {
  ShowButtons(false);
  SignalBus::Get<Config::LoginSignal>().Emit({.Method = method});
}

Task<> LoginController::OpenFeedback() {
  co_await Qtr::Popups::PopupSystem::Current().ShowPopup<Popup::Feedback>(
      "Popup - Feedback", Popup::FeedbackPopupData{.IsAnonymous = true});
  // Prolongs the task by a second, and with it the time OnClickUntilDone waits for.
  co_await Delay(1s);
}

void LoginController::ShowButtons(bool are_shown) {
  _guest->Owner().SetActive(are_shown);
  _facebook->Owner().SetActive(are_shown);
  _apple->Owner().SetActive(are_shown && QisAuthentication::ShowSiwa);
  // Feedback can't be written any more once a login has begun.
  if (!are_shown) _feedback->Owner().SetActive(false);
  _progress->SetActive(!are_shown);
  // The same value as the first step that LoginChain reports, so the bar doesn't jump.
  if (!are_shown) _progress_fill->SetFillAmount(0.18f);
}

}  // namespace Glintara::Views::Login
