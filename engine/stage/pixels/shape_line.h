#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/stage/pixels/fonts.h"

namespace Engine {

/// A drawn shape of a typeface: a character, several that are joined, or a part of one. Lengths are
/// fractions of the font size.
struct Glyph {
  const Typeface* typeface;
  std::uint32_t index;
  /// The index of the first character that it stands for.
  std::size_t character;
  /// Where it stands, from the beginning of the line.
  Vector2 place;
  /// The way to the next one.
  float advance;
};

/// The line as it is written: in joined scripts the letters join, and what is read from right to
/// left stands so. The glyphs come from left to right.
std::vector<Glyph> ShapeLine(Fonts& fonts, Font font, std::u32string_view line);

}  // namespace Engine
