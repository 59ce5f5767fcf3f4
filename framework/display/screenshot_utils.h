#pragma once

#include <string>

#include "engine/runtime/task.h"

namespace Qtr::Utils::ScreenshotUtils {

/// A JPEG file of what this frame shows, with at most `maximum_size` pixels in each direction.
Engine::Task<std::string> TakeScreenshot(int maximum_size = 1280);

}  // namespace Qtr::Utils::ScreenshotUtils
