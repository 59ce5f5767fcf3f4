#pragma once

#include "engine/runtime/lifetime.h"

namespace Glintara::Systems {

/// Hears that the player has reached another episode. The lobby shows it, and the coins that it
/// brings not before.
class EpisodeIncreaseSystem {
 public:
  EpisodeIncreaseSystem();

 private:
  const Engine::Handle _listening;
};

}  // namespace Glintara::Systems
