#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string_view>

#include "engine/stage/pixels/bitmap.h"

struct FT_FaceRec_;
struct FT_LibraryRec_;

namespace Engine {

/// The glyphs of one font file. Lengths are fractions of the font size unless they say pixels.
class Typeface {
 public:
  /// A file that can't be read is named on the console, and has no glyphs. `boldening` is added to
  /// the thickness of all strokes.
  explicit Typeface(const std::filesystem::path& file, float boldening = 0);

  /// Characters that are never seen, such as those that change the direction, count as there.
  bool HasAll(std::u32string_view characters) const;
  float CapHeight() const { return _cap_height; }

  struct Outline {
    /// How far it reaches beyond the glyph, in pixels.
    float width = 0;
    /// How much further it reaches down, in pixels, as the side of a solid thing would.
    float lip = 0;

    friend constexpr auto operator<=>(const Outline&, const Outline&) = default;
  };

  /// `left` and `top` lead from the glyph's place on the base line to the upper left pixel.
  struct Drawing {
    Bitmap pixels;
    int left = 0;
    int top = 0;
  };

  /// The glyph in white, or the shape that an outline gives it; nothing for a space.
  std::optional<Drawing> Draw(std::uint32_t glyph, float pixel_size, const Outline& outline) const;

  /// How many units the font size has for those who place the glyphs of `FaceForShaping`.
  static constexpr int ShapingUnits = 256 * 64;
  /// Null when the file can't be read.
  FT_FaceRec_* FaceForShaping() const;

 private:
  struct Close {
    void operator()(FT_LibraryRec_* library) const;
    void operator()(FT_FaceRec_* face) const;
  };
  std::unique_ptr<FT_LibraryRec_, Close> _library;
  std::unique_ptr<FT_FaceRec_, Close> _face;
  float _cap_height = 0;
  float _boldening;
};

}  // namespace Engine
