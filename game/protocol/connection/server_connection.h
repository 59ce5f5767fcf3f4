#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "core/results/error_info.h"
#include "core/web/transport_base.h"
#include "engine/runtime/clock.h"
#include "game/protocol/connection/msg_pack_parser.h"

namespace Qtr::Network {

struct GameServer {
  std::string Host;
  int Port = 0;
};

/// One connection to a game server, from the attempt to its end. Another attempt is another object,
/// so nothing of the old one can reach it. For the main thread.
class ServerConnection {
 public:
  using Transport = Qorvel::Core::Net::TransportBase;

  ServerConnection(std::unique_ptr<Transport> transport, const GameServer& server);
  /// Closes the connection.
  ~ServerConnection() { _news->has_ended = true; }
  ServerConnection(const ServerConnection&) = delete;
  ServerConnection& operator=(const ServerConnection&) = delete;

  /// Sends a message. Messages leave whole, and in the order of the calls.
  void Send(std::string_view message);

  // What has happened since the connection began. To be asked in this order.

  bool IsConnected() const { return _news->is_connected; }
  std::optional<std::string> TakeMessage();
  /// When more has come of a message that isn't complete yet. None when there is no such message.
  std::optional<Engine::Seconds> LastPart() const;
  /// Whether the connection has ended, for any reason. There may still be messages to take.
  bool HasEnded() const { return _news->has_ended; }
  /// The network error that has ended the connection, if it was one.
  const Qorvel::Core::Util::SharedError<>& Error() const { return _news->error; }

 private:
  struct News {
    bool is_connected = false;
    MsgPackParser messages;
    Engine::Seconds last_bytes{0};
    bool has_ended = false;
    Qorvel::Core::Util::SharedError<> error;
  };

  static Engine::Task<> Write(Transport& transport, std::string bytes,
                              std::shared_ptr<const News> news);
  /// Reads from `transport` until the connection ends.
  static Engine::Task<> Receive(Transport& transport, GameServer server,
                                std::shared_ptr<News> news);

  const std::shared_ptr<News> _news = std::make_shared<News>();
  const std::unique_ptr<Transport> _transport;
};

}  // namespace Qtr::Network
