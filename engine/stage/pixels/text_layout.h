#pragma once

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
};

struct PlacedCharacter {
  char32_t character;
  /// On the base line, from the lower left of the text's rectangle.
  Vector2 place;
};

/// Places the characters of a UTF-8 text in a rectangle. Lines end at '\n' and, between words,
/// where the rectangle is too narrow for more. `placed` is filled anew, with a '\n' of no width for
/// each of the text and for its end.
void LayOutText(const Fonts& fonts, std::string_view text, const TextStyle& style, Vector2 area,
                std::vector<PlacedCharacter>& placed);

}  // namespace Engine
