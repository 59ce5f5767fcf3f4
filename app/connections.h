#pragma once

#include <memory>

#include "core/web/transport_base.h"
#include "engine/network/http.h"

namespace Glintara {

/// How the game reaches its servers. When no `Connections` are current, it uses the network.
struct Connections {
  std::shared_ptr<Engine::Http> web;
  std::shared_ptr<Qorvel::Core::Net::TransportFactoryBase> game_server;
};

}  // namespace Glintara
