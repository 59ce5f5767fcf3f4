#pragma once

#include "engine/runtime/task.h"

/// Signs the player in on the connection to the game server, and gives the models what the server
/// says of them.
namespace Glintara::Tasks::GameServerAuthenticateTask {

/// False when the server refuses, or the connection ends before it has answered.
Engine::Task<bool> Execute();

}  // namespace Glintara::Tasks::GameServerAuthenticateTask
