/*
 * Splits a text into paragraphs at '\n' and has Typesetter shape, measure and place each one, as a
 * single line, a shortened one or several. Lines are set from a base line at 0 downwards, and
 * LayOutText moves everything to its height at the end, when the number of lines is known. Each
 * paragraph leaves a caret for every character set and one for its end, which stands for the '\n'.
 * So, unless text was shortened, caret i belongs to character i of the whole text.
 */
#include "engine/stage/pixels/text_layout.h"

#include <algorithm>
#include <limits>
#include <numeric>
#include <string>

#include "engine/runtime/utf8.h"
#include "engine/stage/pixels/line_breaks.h"
#include "engine/stage/pixels/shape_line.h"

namespace Engine {

namespace {

// The part of the free space that goes before the text: 0 for Start, 0.5 for Center, 1 for End.
float Share(Alignment alignment) {
  return static_cast<float>(alignment) / 2;
}

bool IsReadFromTheRight(char32_t character) {
  return (character >= 0x590 && character < 0x900) || (character >= 0xFB1D && character < 0xFE00) ||
         (character >= 0xFE70 && character < 0xFF00);
}

/// Sets lines below each other, the first one on a base line at 0.
class Typesetter {
 public:
  Typesetter(Fonts& fonts, const TextStyle& style, float width, PlacedText& placed)
      : _fonts(fonts), _style(style), _width(width), _placed(placed) {}

  /// Text without line breaks, in as many lines as it needs.
  void Add(std::u32string_view paragraph) {
    const auto glyphs = Shape(paragraph);
    std::vector<float> widths(paragraph.size());
    // Several glyphs of one character add up. Where characters are joined in one glyph, the first
    // gets the whole width and the others keep 0.
    for (const Glyph& glyph : glyphs) widths[glyph.character] += glyph.advance * _style.size;

    const bool is_even = _style.horizontal == Alignment::Center;
    // An empty paragraph has the sum 0 and becomes an empty line.
    if (std::accumulate(widths.begin(), widths.end(), 0.0f) <= _width) {
      AddLine(paragraph, glyphs);
    } else if (_style.is_shortened) {
      AddShortened(paragraph, widths);
    } else {
      // Each line is shaped anew, since letters may join differently at its ends and the glyphs'
      // indices have to count from its beginning.
      for (const auto line : BreakLines(paragraph, widths, _width, is_even)) AddLine(line);
    }
    _placed.carets.push_back(_end);
  }

  int Lines() const { return _lines; }

 private:
  std::vector<Glyph> Shape(std::u32string_view line) const {
    return ShapeLine(_fonts, _style.font, line);
  }

  void AddShortened(std::u32string_view line, const std::vector<float>& widths) {
    std::u32string shortened = U"\u2026";
    float pen = 0;
    // The ellipsis takes its room first. If it needs 40 of 300, characters are added up to 260; if
    // nothing fits beside it, it stands alone.
    for (const Glyph& glyph : Shape(shortened)) pen += glyph.advance * _style.size;
    std::size_t length = 0;
    while (length < line.size() && pen + widths[length] <= _width) pen += widths[length++];
    while (length > 0 && line[length - 1] == ' ') --length;
    shortened.insert(0, line.substr(0, length));
    AddLine(shortened);
  }

  void AddLine(std::u32string_view line) { AddLine(line, Shape(line)); }

  void AddLine(std::u32string_view line, const std::vector<Glyph>& glyphs) {
    // Heights count upwards, so with a line height of 62 the lines stand at 0, -62, -124.
    const Vector2 begin{Indent(line, glyphs), -_style.line_height * static_cast<float>(_lines++)};
    std::vector<const Glyph*> of_characters(line.size());
    for (const Glyph& glyph : glyphs) {
      _placed.glyphs.push_back({glyph.typeface, glyph.index, begin + glyph.place * _style.size});
      of_characters[glyph.character] = &glyph;
    }

    // A character that has no glyph of its own shares the caret of the one before.
    Vector2 before = begin;
    // For a line without glyphs, the end is its beginning.
    _end = begin;
    for (std::size_t i = 0; i < line.size(); ++i) {
      if (const Glyph* glyph = of_characters[i]) {
        const float left = begin.x + glyph->place.x * _style.size;
        const float right = left + glyph->advance * _style.size;
        // A caret stands on the side where reading begins. For a letter from 100 to 120 that is
        // 100 in Latin, with the end at 120; in Hebrew it is the other way round.
        before.x = IsReadFromTheRight(line[i]) ? right : left;
        _end.x = IsReadFromTheRight(line[i]) ? left : right;
      }
      _placed.carets.push_back(before);
    }
  }

  /// Spaces at the ends of a line don't count.
  float Indent(std::u32string_view line, const std::vector<Glyph>& glyphs) const {
    float left = std::numeric_limits<float>::max();
    float right = 0;
    for (const Glyph& glyph : glyphs) {
      if (line[glyph.character] == ' ' || glyph.advance == 0) continue;
      left = std::min(left, glyph.place.x);
      right = std::max(right, glyph.place.x + glyph.advance);
    }
    // Without anything visible, `left` is still the largest float. This makes it 0, and the line
    // counts as having no width.
    left = std::min(left, right);
    // In a width of 150, at size 46, let the visible part reach from 0.25 to 2.25. Centred, the
    // free space before it is (150 - 92) / 2 = 29, and the line begins at 29 - 11.5 = 17.5, so
    // that the part stands from 29 to 121.
    return (_width - (right - left) * _style.size) * Share(_style.horizontal) - left * _style.size;
  }

  Fonts& _fonts;
  const TextStyle& _style;
  const float _width;
  PlacedText& _placed;
  int _lines = 0;
  Vector2 _end;  // of the last line
};

}  // namespace

void LayOutText(Fonts& fonts, std::string_view text, const TextStyle& style, Vector2 area,
                PlacedText& placed) {
  placed.glyphs.clear();
  placed.carets.clear();
  Typesetter typesetter(fonts, style, area.x, placed);
  std::u32string paragraph;
  while (!text.empty()) {
    const char32_t character = TakeCharacter(text);
    if (character == '\n') {
      typesetter.Add(paragraph);
      paragraph.clear();
    } else {
      paragraph += character;
    }
  }
  // What follows the last '\n' is a paragraph even when empty, so an empty text still has one line
  // and one caret.
  typesetter.Add(paragraph);

  // Capital letters stand in the middle of their line.
  const float height = style.line_height * static_cast<float>(typesetter.Lines());
  const float top = area.y - (area.y - height) * Share(style.vertical);
  const float base = top - (style.line_height + fonts.Get(style.font).CapHeight() * style.size) / 2;
  for (auto& glyph : placed.glyphs) glyph.place.y += base;
  for (auto& caret : placed.carets) caret.y += base;
}

}  // namespace Engine
