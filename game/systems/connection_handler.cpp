/*
 * Turns the events of GameService into one wait at a time, held by _waiting: a new, failed or lost
 * connection starts it, and a login or a forced end stops it. BringBack() sends ReconnectSignal if
 * there is a connection, gives the login its time, then cuts the connection and hands over to
 * AskPlayer(), which connects again. A login that holds the result of BeginLogin() keeps
 * BringBack() on hold.
 */
#include "game/systems/connection_handler.h"

#include "core/signals/signal_bus.h"
#include "engine/runtime/waits.h"
#include "engine/storage/texts.h"
#include "framework/log/qtr_logger.h"
#include "game/protocol/messages/player_responses.h"
#include "game/shell/error_popups.h"
#include "game/shell/info_popup.h"
#include "game/shell/signals/connection_signals.h"
#include "purchases/in_app_purchaser.h"

namespace Glintara::Systems {

using Network::DisconnectReason;
using Network::GameService;
using Network::Socket::Response::ServerMaintenanceResponse;
using Pennoro::Core::Signals::SignalBus;
using Qorvel::Core::Format;
using Qtr::Systems::Logging::QtrLogger;
using Views::Popup::ShowInfo;

ConnectionHandler::ConnectionHandler(GameService& service) : _service(service) {
  const auto wait_if_watching = [this] {
    if (IsWatching()) WaitForLogin();
  };
  _listening += service.OnConnected(wait_if_watching);
  _listening += service.OnConnectionFailed([wait_if_watching] {
    QtrLogger::Info("[ConnectionHandler]::OnConnectionFailed");
    wait_if_watching();
  });
  _listening += service.OnDisconnected([this](DisconnectReason reason) {
    QtrLogger::Info(Format("[ConnectionHandler]::OnDisconnected {0}", reason));
    // Unlike the two listeners above, this one doesn't check IsWatching(): a loss during a login
    // starts a wait that BringBack() holds back until the login has let go.
    if (reason != DisconnectReason::Manual) WaitForLogin();
  });
  _listening += service.OnForceDisconnect([this] { _waiting.request_stop(); });
  _listening += service.OnSlowConnection([] {
    QtrLogger::Info(
        "[ConnectionHandler]::OnSlowConnection -> user has issues with connection, obviously.");
  });
  _listening += service.RegisterForResponse<ServerMaintenanceResponse>([](const auto& notice) {
    if (notice.Message) ShowNotice(*notice.Message);
  });
  _listening += service.OnLoggedIn([this] {
    _was_logged_in = true;
    _waiting.request_stop();
  });
}

void ConnectionHandler::WaitForLogin() {
  // A stopped source stays stopped, so the new wait needs a new one. The earlier task still has a
  // token of the old source.
  _waiting.request_stop();
  _waiting = {};
  BringBack(_waiting.get_token());
}

Engine::Task<> ConnectionHandler::BringBack(std::stop_token cancel) {
  // Waits until no login is running. If the connection was lost during a login, there may be a new
  // one by now.
  const auto is_watching = [this] { return IsWatching(); };
  co_await Engine::Until(is_watching, cancel);
  // After a loss there is no connection yet, so only the time runs. The next OnConnected starts
  // this over and sends the signal.
  if (_service.IsConnected()) SignalBus::Get<Config::ReconnectSignal>().Emit();
  co_await Engine::Delay(TimeToComeBack, cancel);
  // The third attempt to connect begins now. The player is asked only after it has failed.
  co_await Engine::Until([=, this] { return is_watching() && !_service.IsTrying(); }, cancel);
  // The OnForceDisconnect listener stops _waiting, so the question gets a fresh source after this
  // call. With the old one, AskPlayer() would find its token stopped and not connect.
  _service.ForceDisconnect();
  _waiting = {};
  co_await AskPlayer(_waiting.get_token());
}

Engine::Task<> ConnectionHandler::AskPlayer(std::stop_token cancel) {
  auto& texts = Engine::Texts::Current();
  const auto popup = co_await ShowInfo({.Title = texts.Get("Lobby/reconnecting"),
                                        .Description = texts.Get("Lobby/reconnect_desc"),
                                        .ActionButtonText = texts.Get("Lobby/retry"),
                                        .HasCloseButton = false},
                                       Qtr::Popups::Above);
  // The wait for the answer doesn't take the token, hence the check afterwards. Which answer it
  // was makes no difference.
  if (popup) co_await popup->Answer();
  // Also connects when another popup has replaced the question, because nothing else would do it.
  if (!cancel.stop_requested()) _service.Connect();
}

bool LogInAnewIfExpired() {
  const bool is_expired = Qorvel::Payments::InAppPurchaser::Current().NeedsLogin();
  if (is_expired) SignalBus::Get<Config::ReconnectAfterTimeLapseSignal>().Emit();
  return is_expired;
}

}  // namespace Glintara::Systems
