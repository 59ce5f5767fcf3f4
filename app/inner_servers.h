#pragma once

#include <string>

#include "app/connections.h"
#include "backend/servers/backend.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/current.h"
#include "engine/runtime/random.h"

namespace Glintara {

/// The servers behind the game within its own process and time. They need no sockets, and the same
/// steps always lead to the same answers. Make them before the game.
class InnerServers {
 public:
  explicit InnerServers(Engine::Clock& clock, const Servers::BackendOptions& options = {});

  /// What the game has to know of them, as in its configuration.
  std::string Settings();

  Servers::Backend& Backend() { return _backend; }

 private:
  Engine::Random _chance{2};  // their own: what players see takes none of it
  Servers::Backend _backend;
  Connections _connections;
  Engine::MakeCurrent<Connections> _current{_connections};
};

}  // namespace Glintara
