/*
 * Turns a line of characters into placed glyphs. First each character gets a typeface, word by
 * word; then raqm gets the line in runs of one typeface, orders and joins the letters, and its
 * result is converted to fractions of the font size. The index of a character in the line ties the
 * steps together, from the chosen typefaces to the finished glyphs.
 */
#include "engine/stage/pixels/shape_line.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <memory>
#include <raqm.h>
#include <span>

namespace Engine {

namespace {

struct Free {
  void operator()(raqm_t* text) const { raqm_destroy(text); }
};

/// Symbols, like stars and smileys, are no part of the word beside them.
bool IsBetweenWords(char32_t character) {
  return character == ' ' || character == U'\u2026' ||
         (character >= 0x2190 && character < 0x2C00) ||
         (character >= 0x1F000 && character < 0x1FB00);
}

/// How many characters belong together. In Japanese that may be a whole line.
std::size_t LengthOfWord(std::u32string_view line) {
  const auto end = std::ranges::find_if(line, IsBetweenWords);
  // A character between words counts as a word of its own. With a length of 0, ChooseTypefaces
  // would never get past it. "Mira ★" gives 4, 1 and 1.
  return std::max<std::size_t>(static_cast<std::size_t>(end - line.begin()), 1);
}

/// A typeface for each character. A word has a single typeface where there is one with all its
/// characters.
std::vector<const Typeface*> ChooseTypefaces(Fonts& fonts, Font font, std::u32string_view line) {
  std::vector<const Typeface*> chosen;
  // The count of typefaces chosen so far is also the index of the next character.
  while (chosen.size() < line.size()) {
    const auto rest = line.substr(chosen.size());
    const auto word = rest.substr(0, LengthOfWord(rest));
    if (const Typeface* typeface = fonts.Find(font, word)) {
      chosen.resize(chosen.size() + word.size(), typeface);
      continue;
    }
    for (const char32_t character : word) {
      const Typeface* typeface = fonts.Find(font, {&character, 1});
      // Where no typeface has the character, the font's own one stands in, so no entry is null.
      chosen.push_back(typeface ? typeface : &fonts.Get(font));
    }
  }
  return chosen;
}

}  // namespace

std::vector<Glyph> ShapeLine(Fonts& fonts, Font font, std::u32string_view line) {
  std::vector<Glyph> glyphs;
  const std::unique_ptr<raqm_t, Free> text(raqm_create());
  const auto typefaces = ChooseTypefaces(fonts, font, line);
  raqm_set_text(text.get(), reinterpret_cast<const std::uint32_t*>(line.data()), line.size());
  for (std::size_t i = 0, next; i < line.size(); i = next) {
    const Typeface* typeface = typefaces[i];
    next = i + 1;
    while (next < line.size() && typefaces[next] == typeface) ++next;
    // A run ends where the typeface changes, as raqm takes one face for each range.
    raqm_set_freetype_face_range(text.get(), typeface->FaceForShaping(), i, next - i);
  }
  // Hinting would fit the lengths to one pixel size, but they have to hold for every font size.
  raqm_set_freetype_load_flags(text.get(), FT_LOAD_NO_HINTING);
  if (line.empty() || !raqm_layout(text.get())) return {};

  std::size_t count = 0;
  const raqm_glyph_t* const shaped = raqm_get_glyphs(text.get(), &count);
  glyphs.reserve(count);
  float pen = 0;
  for (const raqm_glyph_t& glyph : std::span(shaped, count)) {
    const auto length = [](int value) {
      // FaceForShaping sets a size at which the em is ShapingUnits long, so this gives fractions
      // of the font size.
      return static_cast<float>(value) / Typeface::ShapingUnits;
    };
    const Vector2 place{pen + length(glyph.x_offset), length(glyph.y_offset)};
    // The cluster is an index into the line's characters, so it finds the typeface too.
    glyphs.push_back(
        {typefaces[glyph.cluster], glyph.index, glyph.cluster, place, length(glyph.x_advance)});
    // The offset moves only this glyph; the next one starts after the advance alone.
    pen += glyphs.back().advance;
  }
  return glyphs;
}

}  // namespace Engine
