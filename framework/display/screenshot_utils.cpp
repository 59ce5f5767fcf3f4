/*
 * Captures the screen on the calling side and leaves the slow scaling and encoding to a worker.
 * The bitmap is shared and constant, so both sides can hold it.
 */
#include "framework/display/screenshot_utils.h"

#include <algorithm>
#include <utility>

#include "engine/runtime/waits.h"
#include "engine/runtime/workers.h"
#include "engine/stage/pixels/screen.h"

namespace Qtr::Utils::ScreenshotUtils {

Engine::Task<Screenshot> TakeScreenshot() {
  co_await Engine::EndOfFrame();
  co_return std::make_shared<const Engine::Bitmap>(Engine::Screen::Current().Capture());
}

Engine::Task<std::string> MakeJpeg(Screenshot screenshot, int maximum_size) {
  // The closure owns a share of the bitmap, so the caller may drop its own before the worker is
  // done.
  return Engine::Workers::Current().Run([picture = std::move(screenshot), maximum_size] {
    const int width = picture->Width();
    const int height = picture->Height();
    const int longer = std::max(width, height);
    if (longer <= maximum_size) return picture->ToJpeg();
    // Multiplies before dividing to keep the proportions in whole numbers: 1080 x 2400 with a
    // maximum of 1280 gives 576 x 1280.
    return picture->Scaled(width * maximum_size / longer, height * maximum_size / longer).ToJpeg();
  });
}

}  // namespace Qtr::Utils::ScreenshotUtils
