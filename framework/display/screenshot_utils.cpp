#include "framework/display/screenshot_utils.h"

#include <algorithm>

#include "engine/runtime/waits.h"
#include "engine/stage/pixels/screen.h"

namespace Qtr::Utils::ScreenshotUtils {

Engine::Task<std::string> TakeScreenshot(int maximum_size) {
  co_await Engine::EndOfFrame();
  const Engine::Bitmap picture = Engine::Screen::Current().Capture();
  const int width = picture.Width();
  const int height = picture.Height();
  const int longer = std::max(width, height);
  if (longer <= maximum_size) co_return picture.ToJpeg();
  co_return picture.Scaled(width * maximum_size / longer, height * maximum_size / longer).ToJpeg();
}

}  // namespace Qtr::Utils::ScreenshotUtils
