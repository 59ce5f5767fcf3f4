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
    LayOutText(_fonts, text, style, area, _placed);
    std::vector<std::string> lines;
    float y = 0;
    for (const auto& [character, place] : _placed) {
      if (lines.empty() || place.y != y) lines.emplace_back();
      y = place.y;
      lines.back() += static_cast<char>(character);
    }
    return lines;
  }

  Screen _screen = Screen::InMemory(64, 64);
  Atlas _atlas{_screen.Renderer()};
  Fonts _fonts{_atlas};
  std::vector<PlacedCharacter> _placed;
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
  const auto Middle = [this](std::size_t first, std::size_t last) {
    const auto& end = _placed[last];
    return (_placed[first].place.x + end.place.x +
            _fonts.Get(Font::Body).Advance(end.character) * 46) /
           2;
  };
  LayOutText(_fonts, "mum mum", {}, {150, 300}, _placed);
  EXPECT_NEAR(Middle(0, 2), 75, 0.01);
  EXPECT_NEAR(Middle(4, 6), 75, 0.01);

  LayOutText(_fonts, "mum mum", {.horizontal = Alignment::End}, {150, 300}, _placed);
  EXPECT_NEAR(Middle(0, 2), Middle(4, 6), 0.01);
  EXPECT_NEAR(_placed[2].place.x + _fonts.Get(Font::Body).Advance('m') * 46, 150, 0.01);
}

TEST_F(TextLayoutTest, PutsCapitalLettersIntoTheMiddleOfTheLine) {
  const float cap_height = _fonts.Get(Font::Title).CapHeight() * 68;
  TextStyle style{.font = Font::Title, .size = 68, .line_height = 80};
  LayOutText(_fonts, "H", style, {100, 200}, _placed);
  EXPECT_NEAR(_placed[0].place.y + cap_height / 2, 100, 0.01);

  style.vertical = Alignment::Start;
  LayOutText(_fonts, "H", style, {100, 200}, _placed);
  EXPECT_NEAR(_placed[0].place.y + cap_height / 2, 160, 0.01);

  style.vertical = Alignment::End;
  LayOutText(_fonts, "H\nH", style, {100, 200}, _placed);
  EXPECT_NEAR(_placed[0].place.y + cap_height / 2, 120, 0.01);
  EXPECT_NEAR(_placed[1].place.y + cap_height / 2, 40, 0.01);
}

TEST_F(TextLayoutTest, ReadsAccentsAndSurvivesBrokenText) {
  const auto Read = [this](std::string_view text) {
    LayOutText(_fonts, text, {}, {500, 100}, _placed);
    std::u32string characters;
    for (const auto& placed : _placed) characters += placed.character;
    return characters;
  };
  EXPECT_EQ(Read("\u00c9lodie \u20ac"), U"\u00c9lodie \u20ac");
  EXPECT_EQ(Read("\U0001f600"), U"\U0001f600");
  EXPECT_EQ(Read("a\xff"
                 "b\xc3"),
            U"a\ufffdb\ufffd");
  EXPECT_EQ(Read("\xe2\x82"), U"\ufffd\ufffd");
  EXPECT_EQ(Read(""), U"");
}

}  // namespace
}  // namespace Engine
