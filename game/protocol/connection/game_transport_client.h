#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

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

/// Keeps the connection to a game server: asks a silent one for a sign, gives it up when none
/// comes, and then tries the others.
///
/// All news come once a frame, in the order in which things happened, and never inside a call of
/// this class. For the main thread.
class GameTransportClient {
 public:
  // In the frames' time, which doesn't count while the game is in the background.

  /// A server that has been silent for so long is sent a ping, and another after each interval.
  static constexpr Engine::Seconds PingTimeout{5};
  static constexpr Engine::Seconds PingInterval{5};
  /// And after so long it is given up.
  static constexpr Engine::Seconds ServiceTimeout{15};
  /// A lost connection is followed by an attempt at once, and each attempt that fails by another
  /// after this time.
  static constexpr Engine::Seconds ReconnectionInterval{3};
  static constexpr int MaxReconnectionAttempts = 3;

  /// `transports` lead to the servers: through sockets, or to one in the same process.
  explicit GameTransportClient(Qorvel::Core::Net::TransportFactoryBase& transports);

  /// They take turns, beginning with the first.
  void SetAvailableServers(std::vector<GameServer> servers);

  /// Begins an attempt, unless there is one, or a connection. False without servers.
  bool Connect();
  /// Ends the connection, or all attempts to get one.
  void ForceDisconnect();
  bool IsConnected() const { return _connection && _is_connected; }

  /// Without a connection the message is lost.
  void Send(std::string_view message);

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
  void OnLost(const Qorvel::Core::Util::SharedError<>& error);
  DisconnectReason PlanReconnection();
  void TellError(const Qorvel::Core::Util::ErrorInfo<>& error) const;

  Qorvel::Core::Net::TransportFactoryBase& _transports;
  std::vector<GameServer> _servers;
  std::size_t _next_server = 0;

  /// Or the attempt to get one.
  std::shared_ptr<ServerConnection> _connection;
  bool _is_connected = false;
  /// `ForceDisconnect` has ended something, and that isn't told yet.
  bool _was_ended = false;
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
