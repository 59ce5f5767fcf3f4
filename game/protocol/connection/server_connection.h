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
  /// Closes it.
  ~ServerConnection() { _news->has_ended = true; }
  ServerConnection(const ServerConnection&) = delete;
  ServerConnection& operator=(const ServerConnection&) = delete;

  /// Messages leave whole, and in their order.
  void Send(std::string_view message);

  // What has happened meanwhile, in this order.

  bool IsConnected() const { return _news->is_connected; }
  std::optional<std::string> TakeMessage();
  /// Whatever has ended it. There may be messages left.
  bool HasEnded() const { return _news->has_ended; }
  /// Why it has ended, when that was an error on the way.
  const Qorvel::Core::Util::SharedError<>& Error() const { return _news->error; }

 private:
  struct News {
    bool is_connected = false;
    MsgPackParser messages;
    bool has_ended = false;
    Qorvel::Core::Util::SharedError<> error;
  };

  static Engine::Task<> Write(Transport& transport, std::string bytes,
                              std::shared_ptr<const News> news);
  /// Uses `transport` until the end.
  static Engine::Task<> Receive(Transport& transport, GameServer server,
                                std::shared_ptr<News> news);

  const std::shared_ptr<News> _news = std::make_shared<News>();
  const std::unique_ptr<Transport> _transport;
};

}  // namespace Qtr::Network
