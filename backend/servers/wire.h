#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "backend/duels/duel_server.h"
#include "backend/world/world.h"

namespace Glintara::Servers {

/// A client's connection to the game server that needs no socket: what the client sends is answered
/// within the call. Hangs up when it goes.
class Wire {
 public:
  Wire(World& world, DuelServer& server);
  ~Wire();
  Wire(const Wire&) = delete;

  void Send(std::string_view bytes);
  /// All that has come since the last call.
  std::string Take();
  /// True until the server ends the connection.
  bool IsOpen() const { return _end->is_open; }

  /// Is called when bytes have come, and when the server has ended the connection. May `Take`, but
  /// not `Send`.
  void OnNews(std::function<void()> listener) { _end->listener = std::move(listener); }

 private:
  struct End {
    std::string received;
    bool is_open = true;
    std::function<void()> listener;
  };
  class ServerLine;

  const std::shared_ptr<End> _end = std::make_shared<End>();
  World& _world;
  DuelServer& _server;
  int _connection = 0;
};

}  // namespace Glintara::Servers
