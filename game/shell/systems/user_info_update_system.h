#pragma once

#include "engine/runtime/lifetime.h"

namespace Glintara::Systems {

/// Keeps the models in step with what the game server says of the player, and tells everybody.
class UserInfoUpdateSystem {
 public:
  UserInfoUpdateSystem();

 private:
  const Engine::Handle _listening;
};

}  // namespace Glintara::Systems
