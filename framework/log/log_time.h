#pragma once

#include <string>

#include "engine/runtime/clock.h"

namespace Qtr::Systems::Logging {

/// The time in the format of `strftime`, followed by a point and the milliseconds.
std::string LogTime(Engine::UtcTime time, const char* format);

}  // namespace Qtr::Systems::Logging
