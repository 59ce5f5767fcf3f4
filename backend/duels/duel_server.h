#pragma once

#include <string>
#include <vector>

#include "backend/world/world.h"

namespace Glintara::Servers {

/// The game server: seats players at tables and relays their moves.
class DuelServer {
 public:
  explicit DuelServer(World& world) : _world(world) {}

  /// Does what has become due. Comes every few milliseconds.
  void Update() {}

  /// False for words that it doesn't know.
  bool Steer(const std::vector<std::string>&) { return false; }

 private:
  [[maybe_unused]] World& _world;
};

}  // namespace Glintara::Servers
