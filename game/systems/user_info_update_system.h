#pragma once

#include "engine/runtime/lifetime.h"

namespace Glintara::Systems {

/// Updates the models when the game server sends new data about the player, and then emits signals.
class UserInfoUpdateSystem {
 public:
  UserInfoUpdateSystem();

 private:
  const Engine::Handle _listening;
};

}  // namespace Glintara::Systems
