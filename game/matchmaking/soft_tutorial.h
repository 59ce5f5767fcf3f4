#pragma once

#include "engine/runtime/task.h"

/// How new players learn the game: they leaf through a few pages that lie over their first board.
namespace Glintara::SoftTutorial {

/// Ends with the search for their first rival.
Engine::Task<> Run();

}  // namespace Glintara::SoftTutorial
