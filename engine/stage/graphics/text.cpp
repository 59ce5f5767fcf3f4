/*
 * Lays out a text for the object's rectangle, shrinking it if allowed, and draws its glyphs. The
 * layout is made only when needed: Place() keeps it until the text, the style or the rectangle's
 * size changes, and both drawing and the caret methods call it first. Width() measures in the same
 * buffer, so it marks the placement as outdated.
 */
#include "engine/stage/graphics/text.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/stage/graphics/drawing.h"
#include "engine/stage/objects/fields.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/storage/texts.h"

namespace Engine {

const LayoutTag<Text> Tag("Text");

namespace {

// In parts of the font size.
constexpr float OutlineWidth = 1.0f / 12;
constexpr float LipHeight = 1.0f / 24;

/// "left" or "top right"; what isn't named stands in the middle.
void ReadAlignment(Fields& fields, TextStyle& style) {
  std::vector<std::string> words;
  fields.Value("align", words);
  // The order of the words doesn't matter, except that the later of two opposite sides wins.
  for (const std::string& word : words) {
    if (word == "left") {
      style.horizontal = Alignment::Start;
    } else if (word == "right") {
      style.horizontal = Alignment::End;
    } else if (word == "top") {
      style.vertical = Alignment::Start;
    } else if (word == "bottom") {
      style.vertical = Alignment::End;
    } else {
      fields.Refuse("align", "sides like top left");
    }
  }
}

}  // namespace

void Text::Bind(Fields& fields) {
  Graphic::Bind(fields);
  const std::string text = fields.Text("text").value_or("");
  // "{Popups/ok}" becomes the key "Popups/ok".
  if (text.starts_with('{') && text.ends_with('}')) {
    SetKey(text.substr(1, text.size() - 2));
  } else {
    SetText(text);
  }
  fields.Value("font", _style.font,
               {{"title", Font::Title}, {"label", Font::Label}, {"body", Font::Body}});
  fields.Value("font-size", _style.size);
  fields.Value("line-height", _style.line_height);
  // The optional gets a value only if the field is there, since an empty one turns shrinking off.
  if (fields.Text("smallest-size")) fields.Value("smallest-size", _smallest_size.emplace());
  fields.Value("shortened", _style.is_shortened);
  ReadAlignment(fields, _style);
  if (fields.Text("outline")) fields.Value("outline", _outline.emplace());
}

void Text::SetText(std::string text) {
  // Otherwise the next change of language would overwrite this text.
  _following_language.End();
  Replace(std::move(text));
}

void Text::SetText(std::function<std::string()> write) {
  // Must come before `write` is moved into the callback below.
  Replace(write());
  _following_language =
      Texts::Current().OnLanguageChanged([this, write = std::move(write)] { Replace(write()); });
}

void Text::SetKey(std::string key) {
  SetText([key = std::move(key)] { return Texts::Current().Get(key); });
}

void Text::Replace(std::string text) {
  // An equal text keeps its measured width and its placement.
  if (text == _text) return;
  _text = std::move(text);
  _width.reset();
  _placed_in.reset();
}

void Text::SetStyle(const TextStyle& style) {
  _style = style;
  _width.reset();
  _placed_in.reset();
}

float Text::Width() {
  if (!_width) {
    // So wide that lines don't wrap for lack of room. With the lines starting at the left, the
    // largest caret x is the width.
    constexpr Vector2 Endless{1e6f, 0};
    TextStyle style = _style;
    style.horizontal = Alignment::Start;
    LayOutText(Drawing::Current().GetFonts(), _text, style, Endless, _placed);
    // The buffer now holds the measuring layout, so the next Place() has to lay out again.
    _placed_in.reset();
    _width = 0;
    for (const Vector2 caret : _placed.carets) _width = std::max(*_width, caret.x);
  }
  return *_width;
}

void Text::Place() {
  const Vector2 size = Owner().Size();
  if (_placed_in == size) return;
  TextStyle style = _style;
  const auto lay_out = [&](float font_size) {
    style.size = font_size;
    // The line height shrinks in proportion to the font.
    style.line_height = _style.line_height * font_size / _style.size;
    LayOutText(Drawing::Current().GetFonts(), _text, style, size, _placed);
  };
  // Lower than two lines, the rectangle has room for one, so the width decides the font size;
  // otherwise the height does.
  const bool is_one_line = size.y < 2 * _style.line_height;
  const float room = size.x * 0.99f;  // kerning can move the last glyph
  if (_smallest_size && is_one_line && Width() > room) {
    // At size 40, a width of 132 and a room of 99 give 40 * 99 / 132 = 30, unless the smallest
    // size is larger.
    lay_out(std::max(*_smallest_size, _style.size * room / Width()));
  } else {
    lay_out(_style.size);
  }
  const auto height = [&] {
    return _placed.carets.front().y - _placed.carets.back().y + style.line_height;
  };
  // Wrapping changes with the font size, so each size is tried: from 30 with a smallest size of
  // 25, the steps are 28, 26 and 25. At the smallest size the text stays, even if it is still too
  // high.
  while (_smallest_size && !is_one_line && style.size > *_smallest_size && height() > size.y) {
    lay_out(std::max(*_smallest_size, style.size - 2));
  }
  _placed_size = style.size;
  _placed_in = size;
}

Vector2 Text::CaretPlace(std::size_t characters) {
  Place();
  // Carets are kept relative to the corner of the bounds. `at` throws when `characters` is beyond
  // the last caret.
  return Bounds().position + _placed.carets.at(characters);
}

std::size_t Text::CaretNear(Vector2 place) {
  Place();
  // Carets stand on the base line, so the place is lowered by a third of the font size, 10 for
  // size 30, before comparing.
  const Vector2 base = place - Bounds().position - Vector2{0, _placed_size / 3};
  const auto distance = [base](Vector2 caret) {
    const Vector2 way = caret - base;
    return std::pair(std::abs(way.y), std::abs(way.x));  // the line first
  };
  const auto nearest = std::ranges::min_element(_placed.carets, {}, distance);
  return static_cast<std::size_t>(nearest - _placed.carets.begin());
}

void Text::Draw(const Brush& brush) {
  Place();
  // All outlines are drawn first, so that none covers the character beside it.
  if (_outline) {
    const float pixel_size = _placed_size * brush.density;
    // Multiplying the alphas lets the outline fade with the text.
    const Color color = _outline->WithAlpha(_outline->alpha * brush.color.alpha);
    // Size 48 at density 2 is 96 pixels, which gives a rim of 8 and a lip of 4.
    DrawGlyphs(brush, {pixel_size * OutlineWidth, pixel_size * LipHeight}, color);
  }
  DrawGlyphs(brush, {}, brush.color);
}

void Text::DrawGlyphs(const Brush& brush, const Typeface::Outline& outline, Color color) const {
  const Vector2 corner = Bounds().position;
  const Typeface* last = nullptr;
  Fonts::Glyphs* glyphs = nullptr;
  for (const auto& [typeface, index, place] : _placed.glyphs) {
    // The glyph set is looked up only when the typeface changes from one glyph to the next.
    if (typeface != last) {
      glyphs = &Drawing::Current().GetFonts().At(*typeface, _placed_size * brush.density, outline);
      last = typeface;
    }
    const auto* drawn = glyphs->Get(index);
    if (!drawn) continue;
    // Glyph areas are in pixels, and dividing by the density brings them into the object's space.
    const Rect area{corner + place + drawn->area.position / brush.density,
                    drawn->area.size / brush.density};
    brush.painter.Draw(drawn->place.Part(), area, brush.to_screen, color);
  }
}

}  // namespace Engine
