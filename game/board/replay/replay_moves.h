#pragma once

#include <vector>

#include "engine/runtime/task.h"
#include "game/board/view/board_animation_controller.h"

namespace Glintara::Views::Game {

/// Shows a play, the player's own or the rival's. `earning` are the tiles whose stones count, see
/// `ReplayedPlay::Earning`. The board is locked until everything lies still. Cancelled when the
/// screen is left.
Engine::Task<> ReplayMoves(BoardAnimationController& board,
                           std::vector<Core::Match3::BoardCommand> commands,
                           std::vector<Core::Match3::TileSet> earning);

}  // namespace Glintara::Views::Game
