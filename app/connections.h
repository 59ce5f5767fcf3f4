#pragma once

#include <memory>

#include "core/web/transport_base.h"
#include "engine/network/http.h"

namespace Glintara {

/// The ways to the servers behind the game. Without current ones, they lead through the network.
struct Connections {
  std::shared_ptr<Engine::Http> web;
  std::shared_ptr<Qorvel::Core::Net::TransportFactoryBase> game_server;
};

}  // namespace Glintara
