#pragma once

#include "engine/runtime/task.h"

/// What the game's web API says of leagues. The `LeagueModel` gets it.
namespace Glintara::Systems {

/// Asks for the table of the player's league, and for what its places bring. Ends with whether
/// there is a table; a message box says why not. Only whoever has asked for it reads, too, that
/// nothing came.
Engine::Task<bool> FetchLeagueLeaderboard(bool has_player_asked = false);

/// Asks how the last league has ended for the player, and for the chest, unless that is known
/// already. Ends when the player has what was in it, but in good time: a later answer is there for
/// the next visit to the lobby.
Engine::Task<> FetchLeagueRewardData();

}  // namespace Glintara::Systems
