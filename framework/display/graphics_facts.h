#pragma once

#include "engine/device/local_device.h"

namespace Qtr::Utils {

/// Lets the device tell the graphics card, and what draws with it. They are known as soon as there
/// is a `Screen`.
void AddGraphicsFacts(Engine::LocalDevice& device);

}  // namespace Qtr::Utils
