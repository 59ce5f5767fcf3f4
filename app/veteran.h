#pragma once

#include "engine/runtime/listeners.h"

namespace Glintara {

/// The player begins as somebody who has had all lessons, and has the login screen sign them in
/// with the social network, where the servers may know them. Call it before the first frame, and
/// keep the handle.
Engine::Handle BeginAsVeteran();

}  // namespace Glintara
