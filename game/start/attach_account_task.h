#pragma once

#include "engine/runtime/task.h"
#include "services/accounts/identity/authentication_method.h"

/// Adds a login to the player's account, so that other devices can sign in to it.
namespace Glintara::Tasks::AttachAccountTask {

/// Where the login belongs to another account, the player may switch to that. True when
/// something has changed: then everything begins anew with the login.
Engine::Task<bool> Execute(Qorvel::Qdk::Services::Identity::AuthenticationMethod method);

}  // namespace Glintara::Tasks::AttachAccountTask
