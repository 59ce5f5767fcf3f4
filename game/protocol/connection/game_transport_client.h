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
  /// The game has ended the connection on purpose.
  Manual,
  /// The connection was lost, or the first attempt has failed. The next attempt follows at once.
  ServerClose,
  /// Another attempt has failed. The next one follows after a pause.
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

/// Keeps the connection to a game server. A silent server is sent pings. If it doesn't answer, the
/// client gives it up and tries the others. Listeners are called once a frame, in the order in
/// which things happened. Only `Disconnect` calls them at once. For the main thread.
class GameTransportClient {
 public:
  // These times only count while frames run, so not while the game is in the background.

  /// A server that has been silent for so long is sent a ping, and another after each interval.
  static constexpr Engine::Seconds PingTimeout{5};
  static constexpr Engine::Seconds PingInterval{5};
  /// A server that has been silent for so long is given up.
  static constexpr Engine::Seconds ServiceTimeout{15};
  /// A lost connection is followed by an attempt at once, and each attempt that fails by another
  /// after this time, which grows with the strategy.
  static constexpr Engine::Seconds ReconnectionInterval{3};
  static constexpr int MaxReconnectionAttempts = 3;

  /// `transports` lead to the servers: through sockets, or to one in the same process.
  explicit GameTransportClient(Qorvel::Core::Net::TransportFactoryBase& transports,
                               ReconnectionStrategy strategy = ReconnectionStrategy::Arithmetic);

  /// The client tries the servers in turn, beginning with the first.
  void SetAvailableServers(std::vector<GameServer> servers);

  /// Begins to connect, unless it does so already or is connected. False when there are no servers.
  bool Connect();
  /// Ends the connection, or all attempts to get one. Listeners are told before this returns.
  void Disconnect();
  /// The same, but listeners are told with the next frame.
  void ForceDisconnect();
  /// Gives the connection up as if it had been lost, so that a new one follows.
  void ForceReconnect() { _is_given_up = true; }
  bool IsConnected() const { return _connection && _is_connected; }
  /// An attempt is about to begin, or has begun a moment ago; or a message is coming that isn't
  /// complete yet.
  bool IsTrying() const;

  /// Without a connection the message is lost.
  Qorvel::Core::Util::Result<TransportError> Send(std::string_view message);

  /// Notes that the server has sent a message that makes sense. Another one is no sign that it
  /// works.
  void NoteSign();
  /// When more of a long message has come, as on a bad line. Until it is complete, the server is
  /// neither silent nor has it forgotten to answer.
  Engine::Seconds LastPart() const { return _last_part; }

  Engine::Handle OnConnected(std::function<void()> listener) {
    return _connected.Add(std::move(listener));
  }
  /// The listener also hears of each attempt that has failed.
  Engine::Handle OnDisconnected(std::function<void(DisconnectReason)> listener) {
    return _disconnected.Add(std::move(listener));
  }
  Engine::Handle OnMessageReceived(std::function<void(const std::string&)> listener) {
    return _message_received.Add(std::move(listener));
  }
  Engine::Handle OnPingSent(std::function<void()> listener) {
    return _ping_sent.Add(std::move(listener));
  }
  /// The listener gets the name and the text of each network error.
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
  /// Ends the connection, and goes on as if it had been lost.
  void GiveUp();
  void OnLost(const Qorvel::Core::Util::SharedError<>& error);
  DisconnectReason PlanReconnection();
  Engine::Seconds NextPause() const;
  void TellError(const Qorvel::Core::Util::ErrorInfo<>& error) const;

  Qorvel::Core::Net::TransportFactoryBase& _transports;
  const ReconnectionStrategy _strategy;
  std::vector<GameServer> _servers;
  std::size_t _next_server = 0;

  /// The connection, or the attempt to get one.
  std::shared_ptr<ServerConnection> _connection;
  GameServer _server;
  Engine::Seconds _attempt_began{0};
  /// When the server has last sent a message, or when the attempt began.
  Engine::Seconds _last_sign{0};
  Engine::Seconds _last_part{0};
  bool _is_connected = false;
  /// `ForceDisconnect` has ended the connection, and the listeners don't know yet.
  bool _was_ended = false;
  /// `ForceReconnect` was called, and the connection has still to end.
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
