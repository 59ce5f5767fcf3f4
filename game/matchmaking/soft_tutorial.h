#pragma once

#include "engine/runtime/task.h"

/// How new players learn the game: they leaf through a few pages that lie over their first board.
namespace Glintara::SoftTutorial {

/// They end with the search for the player's first rival, and the board stays until that match
/// begins.
Engine::Task<> Run();

}  // namespace Glintara::SoftTutorial
