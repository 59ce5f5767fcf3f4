#pragma once

#include "engine/runtime/lifetime.h"

namespace Glintara::Systems {

/// Takes note when the player reaches another episode. The lobby shows it later, and only then are
/// its coins added to the counter.
class EpisodeIncreaseSystem {
 public:
  EpisodeIncreaseSystem();

 private:
  const Engine::Handle _listening;
};

}  // namespace Glintara::Systems
