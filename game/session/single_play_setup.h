#pragma once

#include <vector>

#include "game/match3/duel/offline_matches.h"

namespace Glintara::Views::Game {

/// What a developer plays with alone. The current one counts; without any, a new board comes.
struct SinglePlaySetup {
  GameDebugData Match{.TotalRound = 5, .CurrentRound = 1};
  std::vector<int> Moves;   // a command log that is replayed first, as the player's own
  bool IsTutorial = false;  // a new player's first duel, in place of all this
};

}  // namespace Glintara::Views::Game
