#pragma once

#include "engine/runtime/lifetime.h"

namespace Glintara::Systems {

/// Updates the models when the game server sends new data about the player, and then emits signals.
/// The lobby shows a new episode later, and only then are its coins added to the counter.
class UserInfoUpdateSystem {
 public:
  UserInfoUpdateSystem();

 private:
  Engine::Lifetime _listening;
};

}  // namespace Glintara::Systems
