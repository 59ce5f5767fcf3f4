#pragma once

#include <vector>

#include "game/match3/duel/offline_matches.h"

namespace Glintara::Views::Game {

/// What a developer plays with alone. The current one counts; without any, a new board comes.
struct SinglePlaySetup {
  GameDebugData Match{.TotalRound = 5, .CurrentRound = 1};
  std::vector<int> Moves;  // a command log of the rival's that is replayed first
};

}  // namespace Glintara::Views::Game
