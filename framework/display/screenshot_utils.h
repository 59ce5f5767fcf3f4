#pragma once

#include <memory>
#include <string>

#include "engine/runtime/task.h"
#include "engine/stage/pixels/bitmap.h"

namespace Qtr::Utils::ScreenshotUtils {

using Screenshot = std::shared_ptr<const Engine::Bitmap>;

/// What this frame shows, once it has been drawn.
Engine::Task<Screenshot> TakeScreenshot();

/// A JPEG file of it, with at most `maximum_size` pixels in each direction. That takes longer than
/// a frame, so a worker does it.
Engine::Task<std::string> MakeJpeg(Screenshot screenshot, int maximum_size = 1280);

}  // namespace Qtr::Utils::ScreenshotUtils
