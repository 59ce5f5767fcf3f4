#pragma once

#include "engine/runtime/task.h"

namespace Glintara::Tasks {

/// Asks the player whether to play the first duel once more, with all its lessons.
Engine::Task<> OfferTutorial();

}  // namespace Glintara::Tasks
