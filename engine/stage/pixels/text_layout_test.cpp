#include "engine/stage/pixels/text_layout.h"

#include <gtest/gtest.h>
#include <string>

#include "engine/stage/pixels/screen.h"

namespace Engine {
namespace {

class TextLayoutTest : public testing::Test {
 protected:
  /// What stands on each line, from the top.
  std::vector<std::string> Lines(std::string_view text, const TextStyle& style, Vector2 area) {
    LayOutText(fonts, text, style, area, placed);
    std::vector<std::string> lines;
    float y = 0;
    for (const auto& [character, place] : placed) {
      if (lines.empty() || place.y != y) lines.emplace_back();
      y = place.y;
      if (character != '\n') lines.back() += static_cast<char>(character);
    }
    return lines;
  }

  Screen screen = Screen::InMemory(64, 64);
  Atlas atlas{screen.Renderer()};
  Fonts fonts{atlas};
  std::vector<PlacedCharacter> placed;
};

TEST_F(TextLayoutTest, BreaksLinesBetweenWordsAndWhereTheTextSaysSo) {
  const std::vector<std::string> expected{"Play one ", "round with ", "us", "first."};
  EXPECT_EQ(Lines("Play one round with us\nfirst.", {}, {230, 300}), expected);
}

TEST_F(TextLayoutTest, KeepsAWordWholeThatIsTooWide) {
  const std::vector<std::string> expected{"a ", "Championship ", "b"};
  EXPECT_EQ(Lines("a Championship b", {}, {60, 300}), expected);
}

TEST_F(TextLayoutTest, AlignsEveryLineWithoutItsLastSpace) {
  const auto middle = [this](std::size_t first, std::size_t last) {
    const auto& end = placed[last];
    return (placed[first].place.x + end.place.x +
            fonts.Get(Font::Body).Advance(end.character) * 46) /
           2;
  };
  LayOutText(fonts, "mum mum", {}, {150, 300}, placed);
  EXPECT_NEAR(middle(0, 2), 75, 0.01);
  EXPECT_NEAR(middle(4, 6), 75, 0.01);

  LayOutText(fonts, "mum mum", {.horizontal = Alignment::End}, {150, 300}, placed);
  EXPECT_NEAR(middle(0, 2), middle(4, 6), 0.01);
  EXPECT_NEAR(placed[2].place.x + fonts.Get(Font::Body).Advance('m') * 46, 150, 0.01);
}

TEST_F(TextLayoutTest, PutsCapitalLettersIntoTheMiddleOfTheLine) {
  const float cap_height = fonts.Get(Font::Title).CapHeight() * 68;
  TextStyle style{.font = Font::Title, .size = 68, .line_height = 80};
  LayOutText(fonts, "H", style, {100, 200}, placed);
  EXPECT_NEAR(placed[0].place.y + cap_height / 2, 100, 0.01);

  style.vertical = Alignment::Start;
  LayOutText(fonts, "H", style, {100, 200}, placed);
  EXPECT_NEAR(placed[0].place.y + cap_height / 2, 160, 0.01);

  style.vertical = Alignment::End;
  LayOutText(fonts, "H\nH", style, {100, 200}, placed);
  EXPECT_NEAR(placed[0].place.y + cap_height / 2, 120, 0.01);
  EXPECT_NEAR(placed[2].place.y + cap_height / 2, 40, 0.01);
}

TEST_F(TextLayoutTest, ReadsAccentsAndSurvivesBrokenText) {
  const auto read = [this](std::string_view text) {
    LayOutText(fonts, text, {}, {500, 100}, placed);
    std::u32string characters;
    for (const auto& [character, place] : placed) characters += character;
    characters.pop_back();  // its end
    return characters;
  };
  EXPECT_EQ(read("\u00c9lodie \u20ac"), U"\u00c9lodie \u20ac");
  EXPECT_EQ(read("\U0001f600"), U"\U0001f600");
  EXPECT_EQ(read("a\xff"
                 "b\xc3"),
            U"a\ufffdb\ufffd");
  EXPECT_EQ(read("\xe2\x82"), U"\ufffd\ufffd");
  EXPECT_EQ(read(""), U"");
}

}  // namespace
}  // namespace Engine
