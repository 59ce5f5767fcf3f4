#pragma once

#include "engine/runtime/task.h"

namespace Glintara::Systems {

/// Asks the game's web API for the table of the player's league, and gives it to the `LeagueModel`.
/// Ends with whether that has worked; a message box says why not.
Engine::Task<bool> FetchLeagueLeaderboard();

}  // namespace Glintara::Systems
