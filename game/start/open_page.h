#pragma once

#include <string>

#include "engine/runtime/task.h"

namespace Glintara::Tasks {

/// Opens the page in the player's browser. Where there is none, the player gets the address, to
/// read or to copy. Ends when the page is there, or the player has closed the address.
Engine::Task<> OpenPage(std::string address);

}  // namespace Glintara::Tasks
