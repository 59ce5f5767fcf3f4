#pragma once

#include "engine/runtime/task.h"
#include "services/accounts/identity/authentication_method.h"

/// Adds a login to the player's account, so that other devices can sign in to it.
namespace Glintara::Tasks::AttachAccountTask {

/// If the login belongs to another account already, the player may switch to that one. True when
/// the account has changed: then the game has to go back to the login.
Engine::Task<bool> Execute(Qorvel::Qdk::Services::Identity::AuthenticationMethod method);

}  // namespace Glintara::Tasks::AttachAccountTask
