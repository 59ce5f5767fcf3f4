#pragma once

#include "engine/runtime/task.h"

/// What the lobby does once it has opened. A task ends when the player has seen what it had to
/// show, or at once when there is nothing.
namespace Glintara::Tasks {

/// Coins for those who have connected a social account.
namespace ShowFacebookAttachmentRewardTask {
Engine::Task<> Execute();
}

/// Gifts for those who were away for long.
namespace ShowComebackRewardTask {
Engine::Task<> Execute();
}

/// Gifts for those who come every day.
namespace ShowDailyBonusTask {
Engine::Task<> Execute();
}

namespace ShowVersionUpdatePopupTask {
Engine::Task<> Execute();
}

/// Asks whether notifications may come, and tells the game's servers where to send them.
namespace SaveOneSignalIdTask {
Engine::Task<> Execute();
}

}  // namespace Glintara::Tasks
