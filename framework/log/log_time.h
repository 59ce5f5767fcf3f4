#pragma once

#include <string>

#include "engine/runtime/clock.h"

namespace Qtr::Systems::Logging {

/// The time as `strftime` writes it, with its milliseconds behind a point.
std::string LogTime(Engine::UtcTime time, const char* format);

}  // namespace Qtr::Systems::Logging
