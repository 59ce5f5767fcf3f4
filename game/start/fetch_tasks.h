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

/// What the shop sells. Goes on by itself when that takes long.
namespace FetchProductsTask {
Engine::Task<> Execute();
}

/// Boosters, episodes and products, all at once.
namespace LoginCompleteTask {
Engine::Task<> Execute();
}

}  // namespace Glintara::Tasks
