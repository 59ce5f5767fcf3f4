#include "game/protocol/connection/game_transport_client.h"

#include <system_error>

#include "engine/runtime/frame_loop.h"
#include "framework/log/qtr_logger.h"

namespace Qtr::Network {

using Engine::Seconds;
using Qorvel::Core::Format;
using Qorvel::Core::Util::ErrorInfo;
using Qorvel::Core::Util::SharedError;
using Systems::Logging::QtrLogger;

namespace {

/// The last byte belongs to no element. The server expects it so.
constexpr std::string_view Ping("\x91\x01\x00", 3);

Seconds Now() {
  return Engine::Clock::Current().UnscaledTime();
}

}  // namespace

// What has arrived comes to the main thread right before this phase.
GameTransportClient::GameTransportClient(Qorvel::Core::Net::TransportFactoryBase& transports)
    : _transports(transports),
      _each_frame(
          Engine::FrameLoop::Current().On(Engine::FramePhase::Routines, [this] { Beat(); })) {}

void GameTransportClient::SetAvailableServers(std::vector<GameServer> servers) {
  _servers = std::move(servers);
  _next_server = 0;
}

bool GameTransportClient::Connect() {
  if (_connection) return true;
  if (_servers.empty()) return false;
  const GameServer& server = _servers[_next_server];
  _next_server = (_next_server + 1) % _servers.size();
  QtrLogger::Info(Format("[GameTransportClient]::Connect {0}:{1}", server.Host, server.Port));
  _next_attempt.reset();
  _is_connected = false;
  _connection = std::make_shared<ServerConnection>(_transports.CreateTransport(), server);
  return true;
}

void GameTransportClient::ForceDisconnect() {
  _was_ended |= _connection || _next_attempt;
  _connection.reset();
  _next_attempt.reset();
  _reconnection_attempts = 0;
}

void GameTransportClient::Send(std::string_view message) {
  if (IsConnected()) return _connection->Send(message);
  QtrLogger::Error("[GameTransportClient]::Send There is no connection.");
}

void GameTransportClient::Beat() {
  if (std::exchange(_was_ended, false)) {
    _disconnected.Call(DisconnectReason::Manual);
  } else if (_connection) {
    TellNews();
    if (_connection) CheckSilence();
  } else if (_next_attempt && Now() >= *_next_attempt) {
    ++_reconnection_attempts;
    Connect();
  }
}

void GameTransportClient::TellNews() {
  const auto connection = _connection;  // a listener may end it, and begin another
  if (!_is_connected && connection->IsConnected()) {
    _is_connected = true;
    _connected_since = _last_ping = Now();
    _connected.Call();
  }
  while (connection == _connection) {
    const auto message = connection->TakeMessage();
    if (!message) break;
    // Not before: some servers take a connection only to say why they end it.
    if (Now() - _connected_since >= ReconnectionInterval) _reconnection_attempts = 0;
    _message_received.Call(*message);
  }
  if (connection == _connection && connection->HasEnded()) OnLost(connection->Error());
}

void GameTransportClient::CheckSilence() {
  const Seconds silence = Now() - _connection->LastSign();
  if (silence >= ServiceTimeout) return OnLost({});
  if (!_is_connected || silence < PingTimeout || Now() - _last_ping < PingInterval) return;
  _last_ping = Now();
  Send(Ping);
  _ping_sent.Call();
}

void GameTransportClient::OnLost(const SharedError<>& error) {
  _connection.reset();
  const DisconnectReason reason = PlanReconnection();
  QtrLogger::Warn(
      Format("[GameTransportClient]::OnLost {0} {1}", reason, error ? error->ToString() : ""));
  if (error) TellError(*error);
  _disconnected.Call(reason);
}

void GameTransportClient::TellError(const ErrorInfo<>& error) const {
  try {
    if (error.Exception()) std::rethrow_exception(error.Exception());
  } catch (const std::system_error& cause) {
    _socket_failed.Call("SocketError-" + cause.code().message(), cause.what());
  }
}

DisconnectReason GameTransportClient::PlanReconnection() {
  if (_reconnection_attempts == MaxReconnectionAttempts) {
    _reconnection_attempts = 0;
    return DisconnectReason::MaxReconnectionAttempts;
  }
  _next_attempt = Now();
  if (_reconnection_attempts == 0) return DisconnectReason::ServerClose;
  *_next_attempt += ReconnectionInterval;
  return DisconnectReason::ConnectingTimeout;
}

}  // namespace Qtr::Network
