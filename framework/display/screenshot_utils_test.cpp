/*
 * Takes a screenshot of an in-memory screen, makes a JPEG of it and decodes that again to check
 * its size and colour.
 */
#include "framework/display/screenshot_utils.h"

#include <SDL_image.h>
#include <gtest/gtest.h>

#include "engine/stage/pixels/bitmap.h"
#include "engine/stage/pixels/screen.h"
#include "testing/stepped_loop.h"

namespace Qtr::Utils::ScreenshotUtils {
namespace {

using Engine::Bitmap;

TEST(ScreenshotUtils, PicturesFitIntoTheMaximum) {
  Testing::SteppedLoop main;
  struct Case {
    int screen_height;
    int width, height;
  };
  // The longer side becomes 1280 and the other follows, rounded down: 1080 * 1280 / 2340 is 590. A
  // picture that already fits keeps its size.
  for (const auto& [screen_height, width, height] :
       {Case{2400, 576, 1280}, Case{2340, 590, 1280}, Case{1280, 1080, 1280}}) {
    Engine::Screen screen = Engine::Screen::InMemory(1080, screen_height);
    const auto taking = TakeScreenshot();
    // Drawn after the screenshot was asked for, yet expected in it, because the capture waits for
    // the end of the frame.
    screen.Clear(Engine::Color{1, 0.5f, 0});
    EXPECT_FALSE(taking.IsCompleted());
    main.Frame();

    const auto making = MakeJpeg(taking.Result());
    while (!making.IsCompleted()) main.Frame();
    const std::string& jpeg = making.Result();
    // Reads straight from the text's memory without a copy, so `jpeg` must outlive it. The 1
    // passed to the loader closes it.
    SDL_RWops* file = SDL_RWFromConstMem(jpeg.data(), static_cast<int>(jpeg.size()));
    const Bitmap picture(IMG_LoadTyped_RW(file, 1, "JPG"));
    EXPECT_EQ(picture.Width(), width);
    EXPECT_EQ(picture.Height(), height);
    const Bitmap::Pixel pixel = picture.Row(height / 2)[50];
    // Red is in the lowest byte, then green, then blue; half of 255 gives 127. JPEG loses a
    // little, hence the tolerance of 3.
    EXPECT_NEAR(pixel & 255, 255, 3);
    EXPECT_NEAR(pixel >> 8 & 255, 127, 3);
    EXPECT_NEAR(pixel >> 16 & 255, 0, 3);
  }
}

}  // namespace
}  // namespace Qtr::Utils::ScreenshotUtils
