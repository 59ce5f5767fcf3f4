/*
 * Draws small pictures to a screen in memory and checks single pixels of what it captures. Most
 * tests go the whole way from the text of a drawing through `Picture::At`, the atlas and the
 * painter; others compare the texture parts or the messages on the console. Positions count from
 * the lower left, as in the geometry of the engine, while bitmaps and the screen count from the
 * top.
 */
#include "engine/stage/pixels/picture.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <string>

#include "engine/stage/pixels/draw_picture.h"
#include "engine/stage/pixels/pictures.h"
#include "engine/stage/pixels/screen.h"
#include "engine/storage/folders.h"
#include "testing/console_texts.h"

namespace Engine {
namespace {

using testing::_;
using testing::ElementsAre;
using testing::HasSubstr;

// Red is in the lowest byte, blue in the third and opacity in the highest; the tests below pick
// out colours by these shifts.
constexpr Bitmap::Pixel Red = 0xff0000ff;
constexpr Bitmap::Pixel Blue = 0xffff0000;
constexpr Bitmap::Pixel Black = 0xff000000;

/// Red on the left, blue on the right.
const std::string Flag = R"(<svg width="20" height="10" viewBox="0 0 20 10">
  <rect width="10" height="10" fill="#f00"/><rect x="10" width="10" height="10" fill="#00f"/></svg>)";

class PictureTest : public testing::Test {
 protected:
  /// The picture at `density`, its lower left corner at (10, 10) of the screen.
  Bitmap Draw(Picture& picture, float density, Color color = {}) {
    screen.Clear({0, 0, 0});
    // Turns y around: on a screen 60 high, the lower left corner lands 50 pixels from the top.
    const Affine to_screen{{density, 0}, {0, -density}, {10, screen.Size().y - 10}};
    painter.Draw(picture.At(density), {{}, picture.Size()}, to_screen, color);
    // The painter only gathers until now; without this, the capture would miss the picture.
    painter.Flush();
    return screen.Capture();
  }

  static Bitmap::Pixel PixelAt(const Bitmap& picture, int x, int y) {
    return picture.Row(picture.Height() - 1 - y)[static_cast<std::size_t>(x)];
  }

  // Comes before the atlas and the painter, which use its renderer, and so is destroyed after
  // them.
  Screen screen = Screen::InMemory(100, 60);
  Atlas atlas{screen.Renderer()};
  Painter painter{screen.Renderer()};
  Testing::ConsoleTexts messages;
};

TEST_F(PictureTest, IsSharpAtEverySize) {
  Picture flag(atlas, "flag", Flag);
  for (const int density : {1, 2, 4}) {
    const Bitmap shown = Draw(flag, static_cast<float>(density));
    // At density 2 the colours meet at 30, the right side is at 50 and the top at 30. The pixels
    // on both sides of each edge must have pure colours.
    const int middle = 10 + 10 * density;
    const int right = 10 + 20 * density;
    const int top = 10 + 10 * density;
    EXPECT_EQ(PixelAt(shown, 9, 10), Black);
    EXPECT_EQ(PixelAt(shown, 10, 10), Red);
    EXPECT_EQ(PixelAt(shown, middle - 1, top - 1), Red);
    EXPECT_EQ(PixelAt(shown, middle, top - 1), Blue);
    EXPECT_EQ(PixelAt(shown, right - 1, 10), Blue);
    EXPECT_EQ(PixelAt(shown, right, 10), Black);
    EXPECT_EQ(PixelAt(shown, 10, top), Black);
  }
}

TEST_F(PictureTest, FillsItsAreaUpToTheEdge) {
  Picture flag(atlas, "flag", Flag);
  const Bitmap shown = Draw(flag, 1.55f);  // 31 pixels wide, 15.5 high
  EXPECT_EQ(PixelAt(shown, 10, 10), Red);
  // The last of the 31 columns, 10 to 40, and the last row that is covered in full. A drawing that
  // kept its proportions could leave the edge mixed with black.
  EXPECT_EQ(PixelAt(shown, 40, 24), Blue);
}

TEST_F(PictureTest, IsRasterisedAnewOnlyWhenItsSizeChangesMuch) {
  Picture flag(atlas, "flag", Flag);
  const TexturePart first = flag.At(2);
  const auto is_first = [&](const TexturePart& part) {
    return part.upper_left.x == first.upper_left.x && part.upper_left.y == first.upper_left.y;
  };
  // 2 / 2.05 is about 0.98, near enough to use the raster again; 2 / 3 is far below the limit of
  // 0.95. The place in the texture tells which raster it is.
  EXPECT_TRUE(is_first(flag.At(2.05f)));
  EXPECT_FALSE(is_first(flag.At(3)));
  // The first raster is still there, as no frame has passed since it was used.
  EXPECT_TRUE(is_first(flag.At(2)));
  // Both densities are limited to 4 and so share a raster.
  EXPECT_EQ(flag.At(12).upper_left.x, flag.At(5).upper_left.x) << "a light that grows";
}

TEST_F(PictureTest, TakesAColour) {
  Picture flag(atlas, "flag", Flag);
  const Bitmap shown = Draw(flag, 1, {1, 0, 0, 0.5f});
  // Half of 255 over black is 127.5, hence the tolerance.
  EXPECT_NEAR(PixelAt(shown, 15, 15) & 255, 128, 1);
  // The colour multiplies the picture, and blue times red leaves nothing.
  EXPECT_EQ(PixelAt(shown, 25, 15), Black);
}

TEST_F(PictureTest, StretchesOnlyWhatLiesBetweenItsSlices) {
  // Blue in the middle, and a red frame: 2 wide on the left, 4 below, 6 on the right, 8 above.
  const auto framed = [this](const std::string& slices) {
    return Picture(atlas, "framed",
                   "<svg width='20' height='20' data-slices='" + slices + R"(' viewBox='0 0 20 20'>
        <rect width="20" height="20" fill="#f00"/>
        <rect x="2" y="8" width="12" height="8" fill="#00f"/></svg>)");
  };
  // Gives the edges of the blue part, as left, bottom, right and top, when the picture fills
  // `size` from the lower left of the screen.
  const auto blue_area = [this](Picture& picture, Vector2 size) {
    screen.Clear({0, 0, 0});
    const Affine to_screen{{1, 0}, {0, -1}, {0, screen.Size().y}};
    DrawPicture(painter, picture, {{}, size}, to_screen, 1, {});
    painter.Flush();
    const Bitmap shown = screen.Capture();
    // Starts inside out, so that a picture without blue can't pass for a match.
    int left = 100, bottom = 100, right = 0, top = 0;
    for (int y = 0; y < shown.Height(); ++y) {
      for (int x = 0; x < shown.Width(); ++x) {
        if ((PixelAt(shown, x, y) >> 16 & 255) < 128) continue;
        left = std::min(left, x);
        bottom = std::min(bottom, y);
        // One past the last pixel, so that the results are edges rather than pixels.
        right = std::max(right, x + 1);
        top = std::max(top, y + 1);
      }
    }
    return std::array{left, bottom, right, top};
  };

  Picture whole = framed("2 8 6 4");
  // The slices are left, top, right and bottom. The frame keeps its widths, so blue ends at 80 - 6
  // = 74 and 50 - 8 = 42.
  EXPECT_THAT(blue_area(whole, {80, 50}), ElementsAre(2, 4, 74, 42));
  EXPECT_THAT(blue_area(whole, {20, 20}), ElementsAre(2, 4, 14, 12));

  // Where there is little room, all of it shrinks.
  EXPECT_THAT(blue_area(whole, {7, 8}), ElementsAre(1, 2, 4, 4));

  // Without a slice above and below it grows with the height of its area.
  Picture wide = framed("2 0 6 0");
  // Twice the height doubles the slices to 4 and 12, so blue reaches from 4 to 80 - 12 = 68, and
  // from 8 to 24 in height.
  EXPECT_THAT(blue_area(wide, {80, 40}), ElementsAre(4, 8, 68, 24));
}

TEST_F(PictureTest, HasSmoothSidesWhereItIsTurned) {
  Picture flag(atlas, "flag", Flag);
  screen.Clear({0, 0, 0});
  const Affine to_screen = Affine{{1, 0}, {0, -1}, {}} * Affine::Make({10, -50}, 5, {4, 4});
  painter.Draw(flag.At(4), {{}, flag.Size()}, to_screen, {});
  painter.Flush();
  const Bitmap shown = screen.Capture();
  // Adds up how much of each pixel in a column is red, so partly covered ones count as fractions.
  const auto height_at = [&](int x) {
    float height = 0;
    for (int y = 0; y < shown.Height(); ++y) {
      height += static_cast<float>(PixelAt(shown, x, y) & 255) / 255;
    }
    return height;
  };
  // A height of 40 tilted by 5 degrees measures 40 / cos 5°, about 40.15, in every column. With
  // jagged sides, the sums would be whole numbers and some would miss the tolerance. The columns
  // keep clear of the left side and of the blue half.
  for (int x = 15; x < 45; ++x) EXPECT_NEAR(height_at(x), 40, 0.3f);
}

TEST_F(PictureTest, ThatCannotBeShownIsNamedOnceAndShowsNothing) {
  Pictures pictures(atlas);
  const auto missing = pictures.Get("no_such_picture");
  // The second request gives the same picture, and the single message below shows that it didn't
  // report again.
  EXPECT_EQ(pictures.Get("no_such_picture"), missing);
  EXPECT_THAT(messages, ElementsAre(HasSubstr("no_such_picture.svg")));

  // The root is never closed, so parsing fails and the size stays 0.
  Picture broken(atlas, "broken", "<svg width='10' height='10'");
  EXPECT_THAT(messages, ElementsAre(_, HasSubstr("broken")));
  Picture sliced(atlas, "sliced", "<svg width='9' height='9' viewBox='0 0 9 9' data-slices='3'/>");
  EXPECT_THAT(messages, ElementsAre(_, _, HasSubstr("sliced")));
  // Wrong slices cost only the slices: all four go back to 0.
  EXPECT_EQ(sliced.Slices(), Edges());

  const Bitmap empty = Draw(*missing, 1);
  EXPECT_EQ(Draw(broken, 1), empty);
  EXPECT_EQ(PixelAt(empty, 15, 15), Black);
}

TEST_F(PictureTest, EveryPictureOfTheGameCanBeShown) {
  Pictures pictures(atlas);
  int count = 0;
  for (const auto& file : std::filesystem::directory_iterator(AssetsFolder() / "pictures")) {
    const auto picture = pictures.Get(file.path().stem().string());
    // A low density keeps the rasters small; a null texture means that the drawing couldn't be
    // rasterised.
    EXPECT_NE(picture->At(0.25f).texture, nullptr) << file.path();
    const auto& [left, top, right, bottom] = picture->Slices();
    // Something has to remain between the slices that can be stretched.
    EXPECT_LT(left + right, picture->Size().x) << file.path();
    EXPECT_LT(top + bottom, picture->Size().y) << file.path();
    ++count;
  }
  // Without this, an almost empty folder would pass unnoticed.
  EXPECT_GT(count, 200);
  // Also catches pictures with unreadable slices, which are shown nevertheless.
  EXPECT_THAT(messages, testing::IsEmpty());
}

}  // namespace
}  // namespace Engine
