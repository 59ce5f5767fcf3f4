/*
 * Checks the bitmaps drawn for glyphs of an installed font, with and without an outline, and a
 * font path that does not exist. The outlined drawing is measured against the plain one of the
 * same glyph.
 */
#include "engine/stage/pixels/typeface.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "testing/console_texts.h"

namespace Engine {
namespace {

constexpr float Size = 112;

// The alpha is the highest byte, so the half covered pixels of a soft edge don't count.
bool IsCovered(Bitmap::Pixel pixel) {
  return pixel >> 24 == 255;
}

TEST(Typeface, OutlinesFillEvenTheSmallestHoles) {
  const Typeface typeface("/usr/share/fonts/opentype/cherrybomb/CherryBomb-Regular.otf");
  for (const char character : {'a', 'e', 'o'}) {
    const auto glyph = FT_Get_Char_Index(typeface.FaceForShaping(), character);
    const auto plain = typeface.Draw(glyph, Size, {});
    const auto outlined = typeface.Draw(glyph, Size, {Size / 12, Size / 24});
    // 112 / 12 is 9.33 and needs 10 whole pixels on each side; the lip, 112 / 24 = 4.67, adds 5 at
    // the bottom.
    EXPECT_EQ(outlined->left, plain->left - 10);
    EXPECT_EQ(outlined->top, plain->top + 10);
    EXPECT_EQ(outlined->pixels.Height(), plain->pixels.Height() + 20 + 5);

    for (int y = 5; y < outlined->pixels.Height() - 5; ++y) {
      const auto row = outlined->pixels.Row(y);
      // A hole would show as a second covered run in the row.
      const auto first = std::ranges::find_if(row, IsCovered);
      const auto after = std::find_if_not(first, row.end(), IsCovered);
      EXPECT_TRUE(std::none_of(after, row.end(), IsCovered)) << y;
    }
  }
}

TEST(Typeface, ThatIsMissingIsNamedAndHasNoGlyphs) {
  Testing::ConsoleTexts messages;
  const Typeface missing("/nowhere/Missing.otf");
  EXPECT_THAT(messages, testing::ElementsAre(testing::HasSubstr("/nowhere/Missing.otf")));
  EXPECT_FALSE(missing.HasAll(U"a"));
  EXPECT_FALSE(missing.Draw(1, Size, {}));
}

}  // namespace
}  // namespace Engine
