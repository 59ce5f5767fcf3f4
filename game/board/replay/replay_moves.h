#pragma once

#include <string>
#include <vector>

#include "core/results/result.h"
#include "engine/runtime/task.h"
#include "game/board/view/board_animation_controller.h"

namespace Glintara::Views::Game {

/// Plays the command log of a move on the board, the player's own or the rival's. The whole log is
/// checked before: where it can't have happened on this board, nothing moves, and the error says
/// why. A log that begins with a match is the rest of the last one. The board is locked until
/// everything lies still. Cancelled when the screen is left.
Engine::Task<Qorvel::Core::Util::Result<std::string>> ReplayMoves(BoardAnimationController& board,
                                                                  std::vector<int> log);

}  // namespace Glintara::Views::Game
