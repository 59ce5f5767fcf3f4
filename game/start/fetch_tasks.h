#pragma once

#include "engine/runtime/task.h"

/// What the lobby needs to know from the game's web API. Each task ends when the models have it, or
/// when the log says why not: then they keep what they had.
namespace Glintara::Tasks {

namespace GetBoostersTask {
Engine::Task<> Execute();
}

namespace GetEpisodesTask {
Engine::Task<> Execute();
}

namespace GetDailyBonusTask {
Engine::Task<> Execute();
}

/// Opens the store, and fetches what it sells. Nobody waits for that: the shop fills itself.
namespace FetchProductsTask {
void Execute();
}

/// Boosters and episodes, both at once.
namespace LoginCompleteTask {
Engine::Task<> Execute();
}

}  // namespace Glintara::Tasks
