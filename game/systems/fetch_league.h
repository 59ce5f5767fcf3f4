#pragma once

#include "engine/runtime/task.h"

/// What the game's web API says of leagues. The `LeagueModel` gets it.
namespace Glintara::Systems {

/// Fetches the table of the player's league, and the rewards for its places. True when there is a
/// table. If the server refuses, a message box says why. If it doesn't answer, there is a message
/// only when `has_player_asked` is true.
Engine::Task<bool> FetchLeagueLeaderboard(bool has_player_asked = false);

/// Fetches the result of the last league and its chest, unless they are known already. Ends after a
/// few seconds at the latest: an answer that comes later is shown at the next visit to the lobby.
Engine::Task<> FetchLeagueRewardData();

}  // namespace Glintara::Systems
