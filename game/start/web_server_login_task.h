#pragma once

#include <string>
#include <string_view>

#include "engine/runtime/task.h"
#include "game/start/login_failures.h"

/// Logs in to the game's web API, in the name of the account that is signed in.
namespace Glintara::Tasks::WebServerLoginTask {

/// Throws one of the exceptions in `login_failures.h`. `accept_legal` tells the server that the
/// player has just accepted new terms.
Engine::Task<WebLoginResponse> Execute(bool accept_legal);

/// Proves to the servers that the device id comes from the game.
std::string GenerateSecretKey(std::string_view text);

}  // namespace Glintara::Tasks::WebServerLoginTask
