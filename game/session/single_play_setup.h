#pragma once

#include <vector>

#include "game/duel/offline_matches.h"

namespace Glintara::Views::Game {

/// The settings for a developer who plays alone. Without a current one, there is a new board.
struct SinglePlaySetup {
  GameDebugData Match{.TotalRound = 5, .CurrentRound = 1};
  std::vector<int> Moves;   // a command log that is replayed first, as the player's own
  bool IsTutorial = false;  // plays a new player's first duel instead
};

}  // namespace Glintara::Views::Game
