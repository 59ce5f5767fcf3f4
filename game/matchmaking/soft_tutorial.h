#pragma once

#include "engine/runtime/task.h"

/// How new players learn the game: they leaf through a few pages that lie over their first board.
namespace Glintara::SoftTutorial {

/// After the last page, the search for the player's first rival begins. The board stays until that
/// match starts.
Engine::Task<> Run();

}  // namespace Glintara::SoftTutorial
