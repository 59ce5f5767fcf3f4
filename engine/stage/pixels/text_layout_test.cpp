/*
 * Lays out texts in the program's fonts and checks the glyphs and carets that come back; no pixels
 * are compared. Each layout fills the fixture's `placed` anew, and the helpers read lines and
 * typefaces from it. Lines are told apart by the height of their carets. The expected breaks
 * depend on how wide the fonts' characters are, so another font or default size may change them.
 */
#include "engine/stage/pixels/text_layout.h"

#include <gmock/gmock.h>
#include <set>
#include <span>
#include <string>

#include "engine/stage/pixels/screen.h"

namespace Engine {
namespace {

using testing::ElementsAre;

class TextLayoutTest : public testing::Test {
 protected:
  /// What stands on each line, from the top.
  std::vector<std::string> Lines(std::string_view text, const TextStyle& style, Vector2 area) {
    LayOutText(fonts, text, style, area, placed);
    std::vector<std::string> lines;
    float y = 0;
    // Takes byte i for character i, so the text has to be ASCII.
    for (std::size_t i = 0; i < text.size(); ++i) {
      // The caret of a '\n' stands at the end of the line before it, and the character belongs to
      // no line.
      if (text[i] == '\n') continue;
      if (lines.empty() || placed.carets[i].y != y) lines.emplace_back();
      y = placed.carets[i].y;
      lines.back() += text[i];
    }
    return lines;
  }

  /// The typefaces of a text on a single line.
  std::set<const Typeface*> Typefaces(std::string_view text, Font font = Font::Body) {
    // So wide that a short text isn't broken.
    LayOutText(fonts, text, {.font = font}, {5000, 100}, placed);
    std::set<const Typeface*> typefaces;
    for (const auto& glyph : placed.glyphs) typefaces.insert(glyph.typeface);
    return typefaces;
  }

  // The order matters: the atlas needs the screen's renderer and the fonts need the atlas, and
  // they are destroyed in reverse.
  Screen screen = Screen::InMemory(64, 64);
  Atlas atlas{screen.Renderer()};
  Fonts fonts{atlas};
  PlacedText placed;
};

TEST_F(TextLayoutTest, BreaksLinesBetweenWordsAndWhereTheTextSaysSo) {
  // The space at which a line is broken stays at the end of that line.
  const std::vector<std::string> expected{"Play one ", "round with ", "us", "first."};
  EXPECT_EQ(Lines("Play one round with us\nfirst.", {.horizontal = Alignment::Start}, {230, 300}),
            expected);
}

TEST_F(TextLayoutTest, MakesCentredLinesAboutAsLongAsEachOther) {
  // Four words would fit, as the second half shows, but centred lines are divided into three and
  // two.
  const std::vector<std::string> even{"mum mum mum ", "mum mum"};
  EXPECT_EQ(Lines("mum mum mum mum mum", {}, {480, 300}), even);
  const std::vector<std::string> full{"mum mum mum mum ", "mum"};
  EXPECT_EQ(Lines("mum mum mum mum mum", {.horizontal = Alignment::Start}, {480, 300}), full);
}

TEST_F(TextLayoutTest, BreaksJapaneseWhereItsRulesAllowIt) {
  const TextStyle style{.size = 50, .horizontal = Alignment::Start};  // 50 to a character
  const auto lines = [&](std::string_view text) {
    std::vector<int> lengths;
    // Room for four characters of 50, with 5 to spare.
    LayOutText(fonts, text, style, {205, 300}, placed);
    float y = 0;
    // The last caret is the end of the text and stands for no character.
    for (const Vector2 caret : std::span(placed.carets).first(placed.carets.size() - 1)) {
      if (lengths.empty() || caret.y != y) lengths.push_back(0);
      y = caret.y;
      ++lengths.back();
    }
    return lengths;
  };
  EXPECT_THAT(lines("石石石石石石"), ElementsAre(4, 2));
  // Four would fit, but the full stop can't begin a line and takes the character before it along.
  EXPECT_THAT(lines("石石石石。石"), ElementsAre(3, 3));
  // The word in katakana stays whole.
  EXPECT_THAT(lines("石石石スター"), ElementsAre(3, 3));
  // The small kana can't begin a line.
  EXPECT_THAT(lines("石石石しゃ石"), ElementsAre(3, 3));
  // An opening bracket can't end a line.
  EXPECT_THAT(lines("石石石「石」"), ElementsAre(3, 3));
  // The space stays on the first line, and the number isn't divided.
  EXPECT_THAT(lines("石石石 12石石"), ElementsAre(4, 4));
}

TEST_F(TextLayoutTest, KeepsAWordWholeThatIsTooWide) {
  // The long word gets a line of its own and reaches beyond the width of 60.
  const std::vector<std::string> expected{"a ", "Championship ", "b"};
  EXPECT_EQ(Lines("a Championship b", {}, {60, 300}), expected);
}

TEST_F(TextLayoutTest, BreaksAPathBetweenFolders) {
  // A path is broken before a slash, which begins the next line.
  const std::vector<std::string> expected{"Can't open ", "/home/mira", "/games/"};
  EXPECT_EQ(Lines("Can't open /home/mira/games/", {.horizontal = Alignment::Start}, {260, 300}),
            expected);
  // Between digits, a slash is no place for a break.
  EXPECT_EQ(Lines("99/100", {}, {60, 300}).size(), 1);
}

TEST_F(TextLayoutTest, AlignsEveryLineWithoutItsLastSpace) {
  const auto middle = [this](std::size_t first, std::size_t end) {
    return (placed.carets[first].x + placed.carets[end].x) / 2;
  };
  LayOutText(fonts, "mum mum", {}, {150, 300}, placed);
  // Each word has its own line. Carets 0 and 3 enclose the first without its space, 4 and 7 the
  // second, and 75 is half of the width.
  EXPECT_NEAR(middle(0, 3), 75, 0.01);
  EXPECT_NEAR(middle(4, 7), 75, 0.01);

  LayOutText(fonts, "mum mum", {.horizontal = Alignment::End}, {150, 300}, placed);
  // Caret 3 stands before the space, so the word ends at the side and the space lies beyond it.
  EXPECT_NEAR(placed.carets[3].x, 150, 0.01);
  EXPECT_NEAR(placed.carets[7].x, 150, 0.01);
}

TEST_F(TextLayoutTest, PutsCapitalLettersIntoTheMiddleOfTheLine) {
  const float cap_height = fonts.Get(Font::Title).CapHeight() * 68;
  TextStyle style{.font = Font::Title, .size = 68, .line_height = 80};
  LayOutText(fonts, "H", style, {100, 200}, placed);
  // A single line in the middle of 200 has its own middle at 100.
  EXPECT_NEAR(placed.glyphs[0].place.y + cap_height / 2, 100, 0.01);

  style.vertical = Alignment::Start;
  LayOutText(fonts, "H", style, {100, 200}, placed);
  // The line reaches from 200 down to 120.
  EXPECT_NEAR(placed.glyphs[0].place.y + cap_height / 2, 160, 0.01);

  style.vertical = Alignment::End;
  LayOutText(fonts, "H\nH", style, {100, 200}, placed);
  // Two lines of 80 fill the lowest 160, with their middles at 120 and 40.
  EXPECT_NEAR(placed.glyphs[0].place.y + cap_height / 2, 120, 0.01);
  EXPECT_NEAR(placed.glyphs[1].place.y + cap_height / 2, 40, 0.01);
}

TEST_F(TextLayoutTest, TakesOneTypefaceForAWordWhateverItsScript) {
  const Typeface* const own = &fonts.Get(Font::Body);
  EXPECT_THAT(Typefaces("\u00c9lodie"), ElementsAre(own));
  for (const char* name : {"Иван", "Nguyễn", "小明", "שרה", "سلام", "สมชาย"}) {
    const auto typefaces = Typefaces(name);
    // The plain letters of "Nguyễn" alone would get the font's own typeface; as parts of a word
    // they follow the letter that it lacks.
    EXPECT_EQ(typefaces.size(), 1) << name;
    EXPECT_FALSE(typefaces.contains(own)) << name;
  }
  // The space ends the first word, so each name gets its own typeface.
  EXPECT_EQ(Typefaces("Mira 小明").size(), 2);
  EXPECT_EQ(Typefaces("プレイ", Font::Title), Typefaces("連携する", Font::Title));
  const auto with_smiley = Typefaces("Mira🙂");
  // The smiley is no part of the word, which therefore keeps the font's typeface.
  EXPECT_EQ(with_smiley.size(), 2);
  EXPECT_TRUE(with_smiley.contains(own));
}

TEST_F(TextLayoutTest, JoinsArabicLettersAndSetsThemFromTheRight) {
  const std::string letter = "ب";
  LayOutText(fonts, letter + letter + letter, {}, {500, 100}, placed);
  ASSERT_EQ(placed.glyphs.size(), 3);
  EXPECT_NE(placed.glyphs[0].index, placed.glyphs[1].index);  // the end of a word, and its middle
  EXPECT_NE(placed.glyphs[1].index, placed.glyphs[2].index);
  // Three letters have four carets, each further left than the one before.
  for (std::size_t i = 0; i < 3; ++i) EXPECT_GT(placed.carets[i].x, placed.carets[i + 1].x);

  // Latin words within keep their own direction.
  LayOutText(fonts, letter + " ab " + letter, {}, {500, 100}, placed);
  // Characters 0 and 5 are the Arabic letters, 2 and 3 are "ab": the first letter is on the right,
  // then "ab" from left to right, then the last letter.
  EXPECT_GT(placed.carets[0].x, placed.carets[3].x);
  EXPECT_LT(placed.carets[2].x, placed.carets[3].x);
  EXPECT_GT(placed.carets[2].x, placed.carets[5].x);
}

TEST_F(TextLayoutTest, ShortensWhatIsTooLongToOneLineWithAnEllipsis) {
  const TextStyle style{.horizontal = Alignment::Start, .is_shortened = true};
  LayOutText(fonts, "\u2026", style, {300, 100}, placed);
  // Set alone, the ellipsis tells its glyph index, to be recognized below.
  const auto ellipsis = placed.glyphs[0].index;

  LayOutText(fonts, "Maximiliana von Hohenfels", style, {300, 100}, placed);
  EXPECT_EQ(placed.glyphs.back().index, ellipsis);
  // The end caret is after the ellipsis: within the width, but with little of it unused.
  EXPECT_GT(placed.carets.back().x, 250);
  EXPECT_LE(placed.carets.back().x, 300);

  LayOutText(fonts, "Mira", style, {300, 100}, placed);
  // A name that fits keeps one glyph for each letter and gets no ellipsis.
  EXPECT_EQ(placed.glyphs.size(), 4);
  EXPECT_NE(placed.glyphs.back().index, ellipsis);
}

}  // namespace
}  // namespace Engine
