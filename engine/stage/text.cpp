/*
 * Draws a text from character places that are kept between frames. A new text or style drops them,
 * and the next drawing lays the text out again, as it does when the owner's size has changed. The
 * outline and the faces are two passes over the same places.
 */
#include "engine/stage/text.h"

#include <utility>

#include "engine/stage/drawing.h"

namespace Engine {

namespace {

// In parts of the font size.
constexpr float OutlineWidth = 1.0f / 12;
constexpr float LipHeight = 1.0f / 24;

}  // namespace

void Text::SetText(std::string text) {
  if (text == _text) return;
  _text = std::move(text);
  // An empty optional equals no size, which forces the layout at the next drawing.
  _placed_in.reset();
}

void Text::SetStyle(const TextStyle& style) {
  _style = style;
  _placed_in.reset();
}

void Text::Draw(const Brush& brush) {
  const Vector2 size = Owner().Size();
  if (_placed_in != size) {
    LayOutText(Drawing::Current().GetFonts(), _text, _style, size, _placed);
    _placed_in = size;
  }
  // All outlines first: none covers the character beside it.
  if (_outline) {
    const float pixel_size = _style.size * brush.density;
    // Fades the outline together with the text.
    const Color color = _outline->WithAlpha(_outline->alpha * brush.color.alpha);
    DrawCharacters(brush, {pixel_size * OutlineWidth, pixel_size * LipHeight}, color);
  }
  DrawCharacters(brush, {}, brush.color);
}

void Text::DrawCharacters(const Brush& brush, const Typeface::Outline& outline, Color color) const {
  auto& characters =
      Drawing::Current().GetFonts().At(_style.font, _style.size * brush.density, outline);
  const Vector2 corner = Bounds().position;
  for (const auto& [character, place] : _placed) {
    const auto* drawn = characters.Get(character);
    // Some characters, such as spaces, have nothing to draw.
    if (!drawn) continue;
    // Glyphs are measured in pixels, places in units; the density leads from one to the other.
    const Rect area{corner + place + drawn->area.position / brush.density,
                    drawn->area.size / brush.density};
    brush.painter.Draw(drawn->place.Part(), area, brush.to_screen, color);
  }
}

}  // namespace Engine
