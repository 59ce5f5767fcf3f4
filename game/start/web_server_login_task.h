#pragma once

#include <string>
#include <string_view>

#include "engine/runtime/task.h"
#include "game/start/login_failures.h"

/// Logs in to the game's web API, in the name of the account that is signed in.
namespace Glintara::Tasks::WebServerLoginTask {

/// Fails with one of the `login_failures.h`. With `accept_legal` the player has just accepted new
/// terms.
Engine::Task<WebLoginResponse> Execute(bool accept_legal);

/// Proves to the servers that the device id comes from the game.
std::string GenerateSecretKey(std::string_view text);

}  // namespace Glintara::Tasks::WebServerLoginTask
