#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/stage/geometry/geometry.h"
#include "engine/stage/pixels/fonts.h"

namespace Engine {

/// Where a text stands between the sides of its rectangle, or between top and bottom.
enum class Alignment { Start, Center, End };

struct TextStyle {
  Font font = Font::Body;
  float size = 46;
  /// From one base line to the next.
  float line_height = 62;
  Alignment horizontal = Alignment::Center;
  Alignment vertical = Alignment::Center;
  /// Lines are never broken. What is too long for the rectangle ends in an ellipsis: for names.
  bool is_shortened = false;
};

/// All places are on the base line, from the lower left of the text's rectangle.
struct PlacedText {
  struct Glyph {
    const Typeface* typeface;
    std::uint32_t index;
    Vector2 place;
  };
  std::vector<Glyph> glyphs;
  /// Where a caret stands before each character, and after the last one.
  std::vector<Vector2> carets;
};

/// Sets a UTF-8 text in a rectangle. Lines end at '\n' and, between words, where the rectangle is
/// too narrow for more; centred ones are then about as long as each other. `placed` is filled anew.
void LayOutText(Fonts& fonts, std::string_view text, const TextStyle& style, Vector2 area,
                PlacedText& placed);

}  // namespace Engine
