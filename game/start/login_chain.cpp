/*
 * Takes a login through account, web API, game server and lobby data to the change of scene. The
 * static newest names the chain that may still act: Run sets it, Abandon clears it, and
 * StopIfReplaced throws TaskCancelled in a chain that no longer matches, which SetLoginProgress
 * also does before it reports. Failures thrown on the way end in OnException, which picks a
 * message or popup. LetPlayerChoose brings back the login buttons where the player can try again.
 */
#include "game/start/login_chain.h"

#include <utility>

#include "core/signals/signal_bus.h"
#include "core/text/unicode.h"
#include "engine/runtime/plain_text.h"
#include "engine/runtime/waits.h"
#include "engine/stage/tweens/tween.h"
#include "engine/storage/texts.h"
#include "framework/adapters/track_system_base.h"
#include "framework/screens/popup_system.h"
#include "game/shell/error_popups.h"
#include "game/shell/info_popup.h"
#include "game/start/change_scene_after_login_task.h"
#include "game/start/fetch_tasks.h"
#include "game/start/game_server_authenticate_task.h"
#include "game/start/legal_update.h"
#include "game/start/open_page.h"
#include "game/start/web_server_login_task.h"
#include "game/systems/connection_handler.h"
#include "game/tracking/session_tracking.h"
#include "game/tracking/sumo_logic_tracker.h"
#include "telemetry/events/facade_events.h"

namespace Glintara::TaskChains {

using namespace Qtr::Popups;
using namespace Tracking;
using namespace Views::Popup;
using namespace std::chrono_literals;
using Engine::Task;
using Network::GameService;
using Pennoro::Core::Signals::SignalBus;
using Qorvel::Qdk::Services::Identity::AuthenticationMethod;
using Qtr::Systems::Authentication::LoginState;
using Qtr::Systems::Logging::QtrLogger;

namespace {

/// The time for connecting to a game server and signing in there, however many servers are tried.
constexpr Engine::Seconds GameServerTimeout = 30s;

/// What the player can sign in to this account with, "Facebook,QisGameAccount".
std::string MethodsOf(const std::optional<Qtr::Systems::Authentication::AccountDetails>& account) {
  // An absent account gives an empty text, while an account without any contexts gives Unknown, so
  // the log can tell the two apart.
  if (!account) return "";
  if (account->IsAnonymous()) return "Anonymous";
  const std::string methods = Engine::Joined(account->QisToken.AuthenticationContexts, ",",
                                             Qorvel::Core::ToText<AuthenticationMethod>);
  if (!methods.empty()) return methods;
  QtrLogger::Info("GetLoginAuthMethodField AuthenticationContexts are empty. Returning Unknown");
  return "Unknown";
}

std::string Reason(std::exception_ptr error) {
  // An exception_ptr can't be read directly, so it is thrown again to reach its message; what
  // isn't a std::exception gives an empty text.
  try {
    std::rethrow_exception(std::move(error));
  } catch (const std::exception& known) {
    return known.what();
  } catch (...) {
    return "";
  }
}

/// `action`: "view" or "accept".
void TellOfTerms(const char* action) {
  Qtr::Tracking::TrackSystemBase::Current().Log(
      ToTrackEvent(Qorvel::Metrics::QTrack::QTrackTermsOfServiceAction{.Action = action}));
}

}  // namespace

Task<> LoginChain::Run() {
  // From here an older chain fails its next StopIfReplaced. Needed before the disconnect below,
  // which could otherwise look like a lost connection to that chain and make it connect again.
  newest = this;
  AccountLoginTrackingHelper::SetAuthenticateDomain("app_open");
  // Held in a local, so it lasts until Run ends, by return or by exception.
  const auto login = Systems::ConnectionHandler::Current().BeginLogin();
  GameService::Current().ForceDisconnect();

  SetLoginProgress(0.18f);
  const LoginState state = co_await SignIn();
  // Checked after the wait, because another login may have begun meanwhile; a replaced chain must
  // not show messages of its own.
  StopIfReplaced();
  if (state != LoginState::Success) {
    // Guests get a message when the login fails. Others may have cancelled it themselves.
    const bool is_guest = _data.Method == AuthenticationMethod::LegacyAnon;
    // The three tests name different states, so at most one message appears. A failed Facebook
    // login gets none, just the buttons.
    if (state == LoginState::Refused) co_await ShowSorry("Lobby/account_refused", {});
    if (state == LoginState::NeedsCode) co_await ShowSorry("Lobby/code_needed");
    if (state == LoginState::Failed && is_guest) co_await ShowSorry("Lobby/unreachable", {});
    co_return LetPlayerChoose();
  }
  SetLoginProgress(0.27f);
  const auto response = co_await Tasks::WebServerLoginTask::Execute(_data.AcceptLegal);
  StopIfReplaced();
  SignalBus::Get<Config::PostWebServiceLoginSignal>().Emit(response);
  SetLoginProgress(0.48f);
  co_await EnterGameServer();
  SetLoginProgress(0.81f);
  Tasks::FetchProductsTask::Execute();
  // Kept and awaited last, so that the boosters and episodes needn't wait for it, yet the scene
  // changes after it has ended.
  const Task<> daily_bonus = Tasks::GetDailyBonusTask::Execute();
  co_await Tasks::LoginCompleteTask::Execute();
  SetLoginProgress(0.99f);
  AppTrackingHelper::OnAppOpen();
  BoosterInventoryTrackingHelper::SendBoosterEvents(true);
  co_await daily_bonus;
  StopIfReplaced();
  Tasks::ChangeSceneAfterLoginTask::Execute();
}

Task<LoginState> LoginChain::SignIn() {
  auto& player = Qtr::Systems::Authentication::QisAuthentication::Current();
  auto& log = SumoLogicTracker::Current();
  log.OnLoginStart(Qorvel::Core::ToText(_data.Method));
  const LoginState state = co_await player.Login(_data.Method);
  const bool is_signed_in = state == LoginState::Success;
  if (is_signed_in) AppTrackingHelper::TrackLoadTime("login");
  log.OnVendorLogin(MethodsOf(player.Account()), is_signed_in ? "" : "Failure");
  co_return state;
}

Task<> LoginChain::EnterGameServer() {
  auto& server = GameService::Current();
  // ForceDisconnect alone would look like a lost connection, which the loop below answers with
  // another Connect; the flag stops that.
  bool is_time_up = false;
  const Engine::Handle time_limit = Engine::Tween::After(GameServerTimeout, [&] {
    is_time_up = true;
    server.ForceDisconnect();
  });
  const Engine::Handle telling = server.OnDisconnected([](auto reason) {
    QtrLogger::Info(Qorvel::Core::Format("[GameServerLoginTask]::OnDisconnected {0}", reason));
  });
  bool is_connected = co_await server.Connect();
  QtrLogger::Info(is_connected ? "[GameServerLoginTask]::OnConnected"
                               : "[GameServerLoginTask]::OnConnectionFailed");
  SumoLogicTracker::Current().OnGameServerLogin(is_connected ? "" : "Failure");
  if (is_connected) SetLoginProgress(0.69f);
  // Suppose the first server drops the connection at 12 s: Execute gives false, IsConnected is
  // false and time is left, so Connect runs again. At 30 s the timer disconnects, and is_time_up
  // ends the loop. After a refusal IsConnected is still true, which makes is_connected false.
  while (is_connected && !co_await Tasks::GameServerAuthenticateTask::Execute()) {
    StopIfReplaced();
    // If the server has refused the player, the connection is still open, and there is no other
    // attempt. If the connection was lost, the next server is tried.
    is_connected = !is_time_up && !server.IsConnected() && co_await server.Connect();
  }
  // Before the cleanup, or a replaced chain would cut the connection that a newer one may be
  // using.
  StopIfReplaced();
  if (!is_connected) {
    server.ForceDisconnect();
    throw Tasks::LoginTaskException(Tasks::EWebLoginFailReason::Unknown, "error_game_server");
  }
}

void LoginChain::SetLoginProgress(float progress) const {
  StopIfReplaced();
  SignalBus::Get<Config::LoginFlowProgressSignal>().Emit(progress);
}

void LoginChain::StopIfReplaced() const {
  // After Abandon newest is null, so this also stops a chain that has no successor.
  if (newest != this) throw Engine::TaskCancelled();
}

void LoginChain::LetPlayerChoose() const {
  if (newest == this) SignalBus::Get<Config::LoginFailedSignal>().Emit();
}

Task<> LoginChain::OnException(std::exception_ptr error) {
  QtrLogger::Error("[AnonymousLoginChain]::OnException " + Reason(error));
  // TaskCancelled from StopIfReplaced ends here, so it doesn't reach the catch-all below and its
  // message.
  if (newest != this) return Task<>::Done();
  try {
    std::rethrow_exception(error);
  } catch (const Tasks::LegalTaskException& terms) {
    // AskToAcceptTerms takes the response by value, as it goes on after this handler, when the
    // exception may be gone.
    return AskToAcceptTerms(terms.Response);
  } catch (const Tasks::MandatoryUpdateTaskException& update) {
    return AskToUpdate(update.Response);
  } catch (const Tasks::BannedException&) {
    return TellOfBan();
  } catch (const Tasks::LoginTaskException& failure) {
    return TellOfFailure(failure.IsUnreachable());
  } catch (...) {
    return TellOfFailure(false);
  }
}

Task<> LoginChain::TellOfFailure(bool is_unreachable) {
  co_await ShowSorry(is_unreachable ? "Lobby/unreachable" : "Lobby/unexpected_err", {});
  LetPlayerChoose();
}

Task<> LoginChain::TellOfBan() {
  auto& texts = Engine::Texts::Current();
  const auto popup = co_await ShowInfo({.Title = texts.Get("Lobby/banned"),
                                        .Description = texts.Get("Lobby/banned_text"),
                                        .HasCloseButton = false,
                                        .Sign = InfoSign::Stop});
  // The ban popup has no close button; the login buttons come back just when there is no popup.
  if (!popup) LetPlayerChoose();
}

Task<> LoginChain::AskToUpdate(Tasks::WebLoginResponse response) {
  const auto popup =
      co_await ShowInfo({.Title = Qorvel::Core::Util::ToUpper(response.UpdateTitle),
                         .Description = response.UpdateDescription,
                         .ActionButtonText = Engine::Texts::Current().Get("Lobby/ok"),
                         .Action = [url = response.UpdateStoreUrl] { Tasks::OpenPage(url); },
                         .HasCloseButton = false});
  if (!popup) LetPlayerChoose();
}

Task<> LoginChain::AskToAcceptTerms(Tasks::WebLoginResponse response) {
  const auto popup = co_await PopupSystem::Current().ShowPopup<LegalUpdate>(
      "Popup - Legal", std::move(response), {}, {}, EPopupPriority::High);
  if (popup) TellOfTerms("view");
  if (popup && co_await popup->Answer() == LegalAnswer::Accept) {
    TellOfTerms("accept");
    // Nothing is resumed: this asks for a new login by the same method, and AcceptLegal is what
    // Run hands to the web login.
    SignalBus::Get<Config::LoginSignal>().Emit({.AcceptLegal = true, .Method = _data.Method});
  } else {
    LetPlayerChoose();
  }
}

}  // namespace Glintara::TaskChains
