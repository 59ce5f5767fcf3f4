#pragma once

#include "engine/runtime/task.h"

/// What players are told about their league. A task ends when they have seen it, or at once when
/// there is nothing to tell.
namespace Glintara::Tasks {

/// Greets who has reached the leagues. Ends with whether it had to.
namespace ShowLeagueWelcomePopupTask {
Engine::Task<bool> Execute();
}

/// Tells the rules to who has joined a league and wasn't greeted.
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

/// A lost match has cost the multiplier, which can be bought back.
namespace ShowSaveMultiplierPopupTask {
Engine::Task<> Execute();
}

}  // namespace Glintara::Tasks
