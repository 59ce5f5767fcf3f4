#pragma once

#include <string>
#include <vector>

#include "backend/world/world.h"

namespace Glintara::Servers {

/// Commands like "ahead 86400" and "set 101 coins 50 booster-13 2 away 8". False for any other.
bool SteerWorld(World& world, const std::vector<std::string>& words);

}  // namespace Glintara::Servers
