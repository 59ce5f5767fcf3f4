#pragma once

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/results/result.h"
#include "core/text/enum_name.h"
#include "core/web/transport_base.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/listeners.h"
#include "game/protocol/connection/server_connection.h"

namespace Qtr::Network {

/// Why there is no connection any more.
enum class DisconnectReason {
  /// We wanted it so.
  Manual,
  /// It was lost, or the first attempt has failed. The next one follows at once.
  ServerClose,
  /// Another attempt has failed, and the next one will come.
  ConnectingTimeout,
  /// The last attempt has failed.
  MaxReconnectionAttempts
};

/// How the time grows between attempts that fail.
enum class ReconnectionStrategy { Constant, Arithmetic, Exponential };

enum class ErrorCode { TransportStateIncorrect = -1001 };

/// Why a message can't be sent.
struct TransportError {
  ErrorCode Code;
  std::string Message;

  std::string ToString() const;
};

/// Keeps the connection to a game server: asks a silent one for a sign, gives it up when none
/// comes, and then tries the others.
///
/// All news come once a frame, in the order in which things happened, and never inside a call of
/// this class, but for `Disconnect`. For the main thread.
class GameTransportClient {
 public:
  // In the frames' time, which doesn't count while the game is in the background.

  /// A server that has been silent for so long is sent a ping, and another after each interval.
  static constexpr Engine::Seconds PingTimeout{5};
  static constexpr Engine::Seconds PingInterval{5};
  /// And after so long it is given up.
  static constexpr Engine::Seconds ServiceTimeout{15};
  /// A lost connection is followed by an attempt at once, and each attempt that fails by another
  /// after this time, which grows with the strategy.
  static constexpr Engine::Seconds ReconnectionInterval{3};
  static constexpr int MaxReconnectionAttempts = 3;

  /// `transports` lead to the servers: through sockets, or to one in the same process.
  explicit GameTransportClient(Qorvel::Core::Net::TransportFactoryBase& transports,
                               ReconnectionStrategy strategy = ReconnectionStrategy::Arithmetic);

  /// They take turns, beginning with the first.
  void SetAvailableServers(std::vector<GameServer> servers);

  /// Begins an attempt, unless there is one, or a connection. False without servers.
  bool Connect();
  /// Ends the connection, or all attempts to get one, and tells so before it returns.
  void Disconnect();
  /// The same, but it is told with the next frame.
  void ForceDisconnect();
  /// Gives the connection up as if it had been lost, so that a new one follows.
  void ForceReconnect() { _is_given_up = true; }
  bool IsConnected() const { return _connection && _is_connected; }
  /// An attempt is about to begin, or has begun a moment ago.
  bool IsTrying() const;

  /// Without a connection the message is lost.
  Qorvel::Core::Util::Result<TransportError> Send(std::string_view message);

  /// The server has said something that makes sense. Bytes alone are no sign that it works.
  void NoteSign();

  Engine::Handle OnConnected(std::function<void()> listener) {
    return _connected.Add(std::move(listener));
  }
  /// Also after each attempt that has failed.
  Engine::Handle OnDisconnected(std::function<void(DisconnectReason)> listener) {
    return _disconnected.Add(std::move(listener));
  }
  Engine::Handle OnMessageReceived(std::function<void(const std::string&)> listener) {
    return _message_received.Add(std::move(listener));
  }
  Engine::Handle OnPingSent(std::function<void()> listener) {
    return _ping_sent.Add(std::move(listener));
  }
  /// Is told the name of an error on the way, and what it says.
  Engine::Handle OnSocketError(
      std::function<void(const std::string& name, const std::string& message)> listener) {
    return _socket_failed.Add(std::move(listener));
  }

 private:
  void Beat();
  void TellNews();
  void CheckSilence();
  /// Ends the connection, without a word to the listeners.
  void Close();
  /// And goes on as after a loss.
  void GiveUp();
  void OnLost(const Qorvel::Core::Util::SharedError<>& error);
  DisconnectReason PlanReconnection();
  Engine::Seconds NextPause() const;
  void TellError(const Qorvel::Core::Util::ErrorInfo<>& error) const;

  Qorvel::Core::Net::TransportFactoryBase& _transports;
  const ReconnectionStrategy _strategy;
  std::vector<GameServer> _servers;
  std::size_t _next_server = 0;

  /// Or the attempt to get one.
  std::shared_ptr<ServerConnection> _connection;
  GameServer _server;
  Engine::Seconds _attempt_began{0};
  /// Or when the attempt began.
  Engine::Seconds _last_sign{0};
  bool _is_connected = false;
  /// `ForceDisconnect` has ended something, and that isn't told yet.
  bool _was_ended = false;
  /// By `ForceReconnect`.
  bool _is_given_up = false;
  Engine::Seconds _connected_since{0};
  Engine::Seconds _last_ping{0};
  int _reconnection_attempts = 0;
  std::optional<Engine::Seconds> _next_attempt;

  Engine::Listeners<> _connected;
  Engine::Listeners<DisconnectReason> _disconnected;
  Engine::Listeners<const std::string&> _message_received;
  Engine::Listeners<> _ping_sent;
  Engine::Listeners<const std::string&, const std::string&> _socket_failed;
  const Engine::Handle _each_frame;
};

}  // namespace Qtr::Network

template <>
inline constexpr auto Qorvel::Core::EnumValues<Qtr::Network::ErrorCode> =
    std::array{Qtr::Network::ErrorCode::TransportStateIncorrect};
