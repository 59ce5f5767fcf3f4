#pragma once

#include <string>

namespace Qtr::Utils {

/// What the game runs on, as outside services are told: "SDL 2.26.5".
std::string EngineVersion();

}  // namespace Qtr::Utils
