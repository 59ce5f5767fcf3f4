#pragma once

/// Asks for the scene where the player goes on: the match that still runs, the lobby, or the lobby
/// of new players.
namespace Glintara::Tasks::ChangeSceneAfterLoginTask {

void Execute();

}  // namespace Glintara::Tasks::ChangeSceneAfterLoginTask
