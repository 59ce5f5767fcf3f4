/*
 * Opens a font file with FreeType, tells which characters it has, lends its face for shaping and
 * draws single glyphs with outline and lip. Shaping and drawing share one face, and each sets the
 * size it needs before use, so a size holds only until the next call of either. Without a readable
 * file there is no face: HasAll is false, FaceForShaping returns null and Draw returns nothing.
 */
#include "engine/stage/pixels/typeface.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <cmath>
#include <string>

#include "engine/runtime/console.h"
#include "engine/stage/pixels/coverage.h"

namespace Engine {

namespace {

// FreeType counts in 64ths of a pixel: 1.5 becomes 96.
FT_F26Dot6 ToFixed(float pixels) {
  return std::lround(pixels * 64);
}

/// Joiners, marks of direction, and selectors of a variant.
bool IsNeverSeen(char32_t character) {
  return (character >= 0x200B && character <= 0x200F) ||
         (character >= 0x202A && character <= 0x202E) ||
         (character >= 0x2060 && character <= 0x2069) ||
         (character >= 0xFE00 && character <= 0xFE0F);
}

}  // namespace

void Typeface::Close::operator()(FT_LibraryRec_* library) const {
  FT_Done_FreeType(library);
}

void Typeface::Close::operator()(FT_FaceRec_* face) const {
  FT_Done_Face(face);
}

Typeface::Typeface(const std::filesystem::path& file, float boldening) : _boldening(boldening) {
  FT_Library library = nullptr;
  FT_Init_FreeType(&library);
  // Owned from here on, so the library is also freed on the early return below.
  _library.reset(library);

  FT_Face face = nullptr;
  if (FT_New_Face(library, file.c_str(), 0, &face) != 0) {
    Console::Error("There is no font " + file.string());
    return;
  }
  _face.reset(face);
  if (FT_Load_Char(face, 'H', FT_LOAD_NO_SCALE) == 0) {
    // Unscaled, the height is in the font's own units: 1400 of 2000 to the em give 0.7.
    _cap_height = static_cast<float>(face->glyph->metrics.horiBearingY) / face->units_per_EM;
  }
}

bool Typeface::HasAll(std::u32string_view characters) const {
  return _face && std::ranges::all_of(characters, [this](char32_t character) {
           // A font may lack these characters and still show the word in full, so they don't rule
           // it out.
           return IsNeverSeen(character) || FT_Get_Char_Index(_face.get(), character) != 0;
         });
}

FT_FaceRec_* Typeface::FaceForShaping() const {
  // With no resolution given, FreeType takes 72 dots per inch, where a point is a pixel. The em is
  // then ShapingUnits 64ths long.
  if (_face) FT_Set_Char_Size(_face.get(), 0, ShapingUnits, 0, 0);
  return _face.get();
}

std::optional<Typeface::Drawing> Typeface::Draw(std::uint32_t index, float pixel_size,
                                                const Outline& outline) const {
  if (!_face) return std::nullopt;
  FT_Set_Char_Size(_face.get(), 0, ToFixed(pixel_size), 0, 0);
  // Unhinted, to match the lengths from shaping, and without embedded bitmaps, since only an
  // outline can be made bolder.
  if (FT_Load_Glyph(_face.get(), index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) {
    return std::nullopt;
  }
  const FT_GlyphSlot glyph = _face->glyph;
  if (_boldening > 0) FT_Outline_Embolden(&glyph->outline, ToFixed(pixel_size * _boldening));
  // A space has no pixels and ends here too.
  if (FT_Render_Glyph(glyph, FT_RENDER_MODE_NORMAL) != 0 || glyph->bitmap.width == 0) {
    return std::nullopt;
  }

  // Rounded up, so that the outline fits on each side. A glyph of 30 by 40 with an outline of 2.3
  // and a lip of 4 gets 36 by 50.
  const int margin = static_cast<int>(std::ceil(outline.width));
  const int lip = static_cast<int>(std::lround(outline.lip));
  const int width = static_cast<int>(glyph->bitmap.width);
  const int height = static_cast<int>(glyph->bitmap.rows);
  Coverage shape(width + 2 * margin, height + 2 * margin + lip);
  for (int y = 0; y < height; ++y) {
    // Rows are `pitch` bytes apart, which may be more than the width.
    const auto* row = glyph->bitmap.buffer + y * glyph->bitmap.pitch;
    for (int x = 0; x < width; ++x) {
      shape.At(x + margin, y + margin) = static_cast<float>(row[x]) / 255;
    }
  }
  if (outline.width > 0) shape.Widen(outline.width);
  // After the widening, so that the lip hangs from the outlined shape.
  shape.PullDown(lip);
  // The margin moves the corner to the left and up, and the top counts upwards. The lip is added
  // below and doesn't move it.
  return Drawing{shape.ToBitmap(), glyph->bitmap_left - margin, glyph->bitmap_top + margin};
}

}  // namespace Engine
