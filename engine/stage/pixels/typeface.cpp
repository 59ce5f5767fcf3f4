#include "engine/stage/pixels/typeface.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_ADVANCES_H

#include <cmath>
#include <string>

#include "engine/runtime/console.h"
#include "engine/stage/pixels/coverage.h"

namespace Engine {

namespace {

FT_F26Dot6 ToFixed(float pixels) {
  return std::lround(pixels * 64);
}

}  // namespace

void Typeface::Close::operator()(FT_LibraryRec_* library) const {
  FT_Done_FreeType(library);
}

void Typeface::Close::operator()(FT_FaceRec_* face) const {
  FT_Done_Face(face);
}

Typeface::Typeface(const std::filesystem::path& file) {
  FT_Library library = nullptr;
  FT_Init_FreeType(&library);
  _library.reset(library);

  FT_Face face = nullptr;
  if (FT_New_Face(library, file.c_str(), 0, &face) != 0) {
    Console::Error("There is no font " + file.string());
    return;
  }
  _face.reset(face);
  if (FT_Load_Char(face, 'H', FT_LOAD_NO_SCALE) == 0) {
    _cap_height = static_cast<float>(face->glyph->metrics.horiBearingY) / face->units_per_EM;
  }
}

bool Typeface::Has(char32_t character) const {
  return _face && FT_Get_Char_Index(_face.get(), character) != 0;
}

float Typeface::Advance(char32_t character) const {
  if (!_face) return 0;
  FT_Fixed advance = 0;
  FT_Get_Advance(_face.get(), FT_Get_Char_Index(_face.get(), character), FT_LOAD_NO_SCALE,
                 &advance);
  return static_cast<float>(advance) / _face->units_per_EM;
}

float Typeface::Kerning(char32_t first, char32_t second) const {
  if (!_face) return 0;
  FT_Vector distance{};
  FT_Get_Kerning(_face.get(), FT_Get_Char_Index(_face.get(), first),
                 FT_Get_Char_Index(_face.get(), second), FT_KERNING_UNSCALED, &distance);
  return static_cast<float>(distance.x) / _face->units_per_EM;
}

std::optional<Typeface::Drawing> Typeface::Draw(char32_t character, float pixel_size,
                                                const Outline& outline) const {
  if (!_face) return std::nullopt;
  FT_Set_Char_Size(_face.get(), 0, ToFixed(pixel_size), 0, 0);
  if (FT_Load_Char(_face.get(), character, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) {
    return std::nullopt;
  }
  const FT_GlyphSlot glyph = _face->glyph;
  if (FT_Render_Glyph(glyph, FT_RENDER_MODE_NORMAL) != 0 || glyph->bitmap.width == 0) {
    return std::nullopt;
  }

  const int margin = static_cast<int>(std::ceil(outline.width));
  const int lip = static_cast<int>(std::lround(outline.lip));
  const int width = static_cast<int>(glyph->bitmap.width);
  const int height = static_cast<int>(glyph->bitmap.rows);
  Coverage shape(width + 2 * margin, height + 2 * margin + lip);
  for (int y = 0; y < height; ++y) {
    const auto* row = glyph->bitmap.buffer + y * glyph->bitmap.pitch;
    for (int x = 0; x < width; ++x) {
      shape.At(x + margin, y + margin) = static_cast<float>(row[x]) / 255;
    }
  }
  if (outline.width > 0) shape.Widen(outline.width);
  shape.PullDown(lip);
  return Drawing{shape.ToBitmap(), glyph->bitmap_left - margin, glyph->bitmap_top + margin};
}

}  // namespace Engine
