/*
 * Holds at most one connection at a time, taking the servers in turn, and tries again when it is
 * lost. `Beat` drives everything once a frame: it tells of new messages, sends pings, notices
 * silence and begins planned attempts. A loss passes through `OnLost`, which plans the next
 * attempt before listeners hear of it; an end by hand plans none. The owner has to call `NoteSign`
 * for messages it accepts, because their arrival alone doesn't count as a sign of life.
 */
#include "game/protocol/connection/game_transport_client.h"

#include <algorithm>
#include <cctype>
#include <chrono>
#include <cmath>
#include <system_error>
#include <typeinfo>

#include "core/text/type_name.h"
#include "engine/runtime/frame_loop.h"
#include "framework/log/qtr_logger.h"

namespace Qtr::Network {

using Engine::Seconds;
using Qorvel::Core::Format;
using Qorvel::Core::Util::ErrorInfo;
using Qorvel::Core::Util::Fail;
using Qorvel::Core::Util::Result;
using Qorvel::Core::Util::SharedError;
using Systems::Logging::QtrLogger;

namespace {

/// A ping has one byte more than its message needs. The server expects that.
constexpr std::string_view Ping("\x91\x01\x00", 3);

Seconds Now() {
  return Engine::Clock::Current().Time();
}

/// The name of an error: "Connection refused" becomes "ConnectionRefused".
std::string NameOf(const std::error_code& error) {
  std::string name;
  bool is_begin = true;
  // Unsigned, because `toupper` isn't defined for negative values other than EOF.
  for (const unsigned char character : error.message()) {
    // A bracket ends the name: "No route (x)" becomes "NoRoute".
    if (character == '(') break;
    if (character != ' ') name += static_cast<char>(is_begin ? std::toupper(character) : character);
    is_begin = character == ' ';
  }
  return name;
}

}  // namespace

std::string TransportError::ToString() const {
  return Format("Code: {0}, Message: {1}", Code, Message);
}

// Runs in this phase, because all that has arrived reaches the main thread right before it.
GameTransportClient::GameTransportClient(Qorvel::Core::Net::TransportFactoryBase& transports,
                                         ReconnectionStrategy strategy)
    : _transports(transports),
      _strategy(strategy),
      _each_frame(
          Engine::FrameLoop::Current().On(Engine::FramePhase::Routines, [this] { Beat(); })) {}

// A connection that exists goes on; the next attempt begins with the first server of the new list.
void GameTransportClient::SetAvailableServers(std::vector<GameServer> servers) {
  _servers = std::move(servers);
  _next_server = 0;
}

// True means that an attempt has begun or a connection is there already, not that the server has
// accepted.
bool GameTransportClient::Connect() {
  if (_connection) return true;
  if (_servers.empty()) return false;
  _server = _servers[_next_server];
  // The list isn't empty here, so the remainder is defined. With three servers the index goes 0,
  // 1, 2 and back to 0.
  _next_server = (_next_server + 1) % _servers.size();
  _next_attempt.reset();
  _is_connected = _is_given_up = false;
  // The time of silence starts anew, or the last sign from an older connection could end this
  // attempt at once.
  _attempt_began = _last_sign = Now();
  _connection = std::make_shared<ServerConnection>(_transports.CreateTransport(), _server);
  return true;
}

void GameTransportClient::Disconnect() {
  ForceDisconnect();
  // Taking the flag here keeps `Beat` from telling the same end again. If there was neither a
  // connection nor a planned attempt, nobody is told.
  if (std::exchange(_was_ended, false)) _disconnected.Call(DisconnectReason::Manual);
}

void GameTransportClient::ForceDisconnect() {
  // Adds to the flag, so a second call in the same frame, which finds nothing left to end, doesn't
  // erase an end that is still to be told.
  _was_ended |= _connection || _next_attempt;
  if (_connection) Close();
  _next_attempt.reset();
  _reconnection_attempts = 0;
}

void GameTransportClient::Close() {
  if (_is_connected) {
    QtrLogger::Debug(Format("[TransportTcp]::Disconnect Gracefully disconnecting from {0}:{1}",
                            _server.Host, _server.Port));
  } else {
    QtrLogger::Warn(Format("[TransportTcp]::Disconnect Forcibly disconnecting from {0}:{1}",
                           _server.Host, _server.Port));
  }
  _connection.reset();
}

bool GameTransportClient::IsTrying() const {
  constexpr Seconds Moment{0.1};
  // A planned attempt counts once it is less than 0.1 seconds away; during a longer pause this is
  // false.
  if (_next_attempt) return *_next_attempt - Now() < Moment;
  if (IsConnected()) return _connection->LastPart().has_value();
  return _connection && Now() - _attempt_began < ReconnectionInterval;
}

Result<TransportError> GameTransportClient::Send(std::string_view message) {
  if (!IsConnected()) {
    return Fail(TransportError{ErrorCode::TransportStateIncorrect, "Invalid transport state"});
  }
  _connection->Send(message);
  return Result<TransportError>::Success();
}

void GameTransportClient::NoteSign() {
  _last_sign = Now();
}

// Takes one branch a frame. An end by hand is told first, even if a new connection has been begun
// since.
void GameTransportClient::Beat() {
  if (std::exchange(_was_ended, false)) {
    _disconnected.Call(DisconnectReason::Manual);
  } else if (_connection && _is_given_up) {
    GiveUp();
  } else if (_connection) {
    TellNews();
    // Asked again, because a listener may have ended the connection that `CheckSilence` would send
    // through.
    if (_connection) CheckSilence();
  } else if (_next_attempt && Now() >= *_next_attempt) {
    QtrLogger::Info("[GameTransportClient]::CheckMonitorTime Reconnecting");
    ++_reconnection_attempts;
    Connect();
  }
}

void GameTransportClient::TellNews() {
  const auto connection = _connection;  // a listener may end it, and begin another
  if (!_is_connected && connection->IsConnected()) {
    _is_connected = true;
    _connected_since = _last_ping = Now();
    const auto time = std::lround((Now() - _attempt_began) / std::chrono::milliseconds(1));
    QtrLogger::Debug(Format("[TransportTcp]::OnConnected Connected to {0}:{1} in {2}ms",
                            _server.Host, _server.Port, time));
    _connected.Call();
  }
  // Stops as soon as a listener has ended or replaced the connection, so the rest of its messages
  // isn't told.
  while (connection == _connection) {
    const auto message = connection->TakeMessage();
    if (!message) break;
    // Counts attempts from 0 only when the connection has lasted for a while: some servers accept
    // one only to say why they end it.
    if (Now() - _connected_since >= ReconnectionInterval) _reconnection_attempts = 0;
    _message_received.Call(*message);
  }
  _last_part = connection->LastPart().value_or(_last_part);
  // Comes after the messages, so those that arrived before the end are still heard.
  if (connection == _connection && connection->HasEnded()) OnLost(connection->Error());
}

void GameTransportClient::CheckSilence() {
  // Comes before the check for a connection, so it also limits an attempt that the server never
  // answers.
  if (Now() - std::max(_last_sign, _last_part) >= ServiceTimeout) return GiveUp();
  // Also while a long message is on its way: the server gives silent clients up, too.
  const bool is_ping_due = Now() - _last_sign >= PingTimeout && Now() - _last_ping >= PingInterval;
  if (!_is_connected || !is_ping_due) return;
  _last_ping = Now();
  _connection->Send(Ping);
  _ping_sent.Call();
}

void GameTransportClient::GiveUp() {
  Close();
  OnLost({});
}

void GameTransportClient::OnLost(const SharedError<>& error) {
  // Cleared before listeners run, because `Connect` does nothing while there is a connection. As
  // the plan is made by then too, a listener can still cancel it with `ForceDisconnect`.
  _connection.reset();
  const DisconnectReason reason = PlanReconnection();
  if (error) TellError(*error);
  _disconnected.Call(reason);
}

void GameTransportClient::TellError(const ErrorInfo<>& error) const {
  try {
    // Thrown again to learn its type. `system_error` has to be caught first, since it is a
    // `std::exception` too.
    if (error.Exception()) std::rethrow_exception(error.Exception());
  } catch (const std::system_error& cause) {
    _socket_failed.Call("SocketError-" + NameOf(cause.code()), cause.what());
  } catch (const std::exception& cause) {
    _socket_failed.Call(Qorvel::Core::ShortName(typeid(cause)), cause.what());
  }
}

// The first loss is retried at once and called `ServerClose`, also when it was an attempt that
// failed. Later ones wait for a pause, and when the count reaches the maximum nothing is planned
// and it returns to 0 for the next `Connect`.
DisconnectReason GameTransportClient::PlanReconnection() {
  constexpr auto Begin = "[GameTransportClient]::OnStateChangedDisconnected ";
  if (_reconnection_attempts == MaxReconnectionAttempts) {
    QtrLogger::Info(Format("{0}Cannot establish connection with server in {1} attempts.", Begin,
                           std::exchange(_reconnection_attempts, 0)));
    return DisconnectReason::MaxReconnectionAttempts;
  }
  QtrLogger::Info(Format("{0}Reconnecting Attempt: {1}", Begin, _reconnection_attempts));
  _next_attempt = Now();
  if (_reconnection_attempts == 0) return DisconnectReason::ServerClose;
  *_next_attempt += NextPause();
  return DisconnectReason::ConnectingTimeout;
}

// Called with a count of at least 1. For the third attempt the pause is 3 intervals if arithmetic,
// and 2^(3 - 1) = 4 if exponential; for the first, both give 1.
Seconds GameTransportClient::NextPause() const {
  switch (_strategy) {
    case ReconnectionStrategy::Arithmetic:
      return ReconnectionInterval * _reconnection_attempts;
    case ReconnectionStrategy::Exponential:
      return ReconnectionInterval * std::exp2(_reconnection_attempts - 1);
    default:
      return ReconnectionInterval;
  }
}

}  // namespace Qtr::Network
