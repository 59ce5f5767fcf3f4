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

/// Fetches what the shop sells. When that takes long, the task ends, and the download goes on.
namespace FetchProductsTask {
Engine::Task<> Execute();
}

/// Boosters, episodes and products, all at once.
namespace LoginCompleteTask {
Engine::Task<> Execute();
}

}  // namespace Glintara::Tasks
