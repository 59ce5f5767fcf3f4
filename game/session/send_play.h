#pragma once

#include "game/match3/moves/play_data.h"
#include "game/protocol/connection/game_service.h"

namespace Glintara::Views::Game {

/// Tells the game server of a move, or of a booster that was used.
void SendPlay(Network::GameService& server, const Core::Match3::PlayData& play);

}  // namespace Glintara::Views::Game
