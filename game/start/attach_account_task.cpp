/*
 * Attaches a login to the signed-in account and, if it conflicts with another account, offers to
 * switch to that one. Attach does the asking and gives true when the login was added or the switch
 * succeeded; Execute turns that into a signal for the rest of the game, or logs out of Facebook if
 * nothing came of it. Messages and popups wait until the player is in the lobby.
 */
#include "game/start/attach_account_task.h"

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/runtime/waits.h"
#include "framework/adapters/facebook_service.h"
#include "framework/adapters/qis_authentication.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "game/shell/error_popups.h"
#include "game/shell/signals/login_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/start/recover_account.h"
#include "game/systems/connection_handler.h"

namespace Glintara::Tasks::AttachAccountTask {

using namespace Qtr::Systems::Authentication;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Systems::SceneLoading::SceneLoadingSystem;
using Views::Popup::AccountChoice;
using Views::Popup::RecoverAccount;

namespace {

Engine::Task<bool> Attach(AuthenticationMethod method) {
  auto& authentication = QisAuthentication::Current();
  const AttachResult result = co_await authentication.AttachAccount(method);
  // That may have taken long. Nobody is called away from a duel that they have begun meanwhile.
  co_await Engine::Until([] { return SceneLoadingSystem::Current().StaysIn(Scenes::Lobby); });
  const bool has_failed = result.State == AttachState::Error;
  // LogInAnewIfExpired runs on an error alone, and when it returns true no message is shown.
  if (has_failed && !Systems::LogInAnewIfExpired()) co_await ShowSorry("Settings/not_connected");
  if (result.State == AttachState::NeedsCode) co_await ShowSorry("Lobby/code_needed");
  // Past this line the state is WaitingForPopup, the one case in which Conflict is read.
  if (result.State != AttachState::WaitingForPopup) co_return result.State == AttachState::Success;

  const auto popup = co_await Qtr::Popups::PopupSystem::Current().ShowPopup<RecoverAccount>(
      "Popup - Recover Account", Qorvel::Core::ToText(result.Conflict->PlayerId),
      Qtr::Popups::Above);
  // No popup, or an answer other than Switch, leaves the account as it was.
  if (!popup || co_await popup->Answer() != AccountChoice::Switch) co_return false;
  co_await popup->Closed();
  const LoginState state = co_await authentication.Login(result.Conflict->LoginCredentials);
  if (state == LoginState::NeedsCode) {
    co_await ShowSorry("Lobby/code_needed");
  } else if (state != LoginState::Success) {
    co_await ShowSorry("Settings/not_connected");
  }
  // A failed switch counts as no change, so Execute sends no signal for it.
  co_return state == LoginState::Success;
}

}  // namespace

Engine::Task<bool> Execute(AuthenticationMethod method) {
  const bool has_changed = co_await Attach(method);
  if (has_changed) {
    SignalBus::Get<Config::PostAttachAccountSignal>().Emit();
  } else if (method == AuthenticationMethod::Facebook) {
    FacebookService::Current().Logout();  // or it would never ask for another login
  }
  co_return has_changed;
}

}  // namespace Glintara::Tasks::AttachAccountTask
