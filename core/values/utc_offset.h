#pragma once

#include <chrono>
#include <string>

#include "engine/runtime/clock.h"

namespace Qorvel::Core {

/// How far the device's local time was ahead of UTC at that moment.
std::chrono::minutes UtcOffset(Engine::UtcTime time);

/// The same as a text, "+03:00".
std::string UtcOffsetText(Engine::UtcTime time);

}  // namespace Qorvel::Core
