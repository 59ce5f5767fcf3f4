#pragma once

#include "engine/runtime/task.h"

/// What players are told about their league. A task ends when they have seen it, or at once when
/// there is nothing to tell.
namespace Glintara::Tasks {

/// Greets players who have reached the leagues. The result says whether the popup was shown.
namespace ShowLeagueWelcomePopupTask {
Engine::Task<bool> Execute();
}

/// Explains the rules to players who have joined a league, unless they have read them already.
namespace ShowLeagueTutorialTask {
Engine::Task<> Execute();
}

/// The table of the player's league, which has to be there.
namespace ShowLeagueTask {
Engine::Task<> Execute(bool is_from_lobby = false);
}

/// How a league has ended, and the chest.
namespace ShowLeagueEndPopupTask {
Engine::Task<> Execute();
}

/// Offers to buy back the multiplier that a lost match has cost.
namespace ShowSaveMultiplierPopupTask {
Engine::Task<> Execute();
}

}  // namespace Glintara::Tasks
