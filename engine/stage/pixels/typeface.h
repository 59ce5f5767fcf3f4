#pragma once

#include <filesystem>
#include <memory>
#include <optional>

#include "engine/stage/pixels/bitmap.h"

struct FT_FaceRec_;
struct FT_LibraryRec_;

namespace Engine {

/// The characters of one font file. Lengths are fractions of the font size unless they say pixels.
class Typeface {
 public:
  /// A file that can't be read is named on the console, and has no characters.
  explicit Typeface(const std::filesystem::path& file);

  bool Has(char32_t character) const;
  float Advance(char32_t character) const;
  /// How much closer or further `second` stands when it follows `first`.
  float Kerning(char32_t first, char32_t second) const;
  float CapHeight() const { return _cap_height; }

  struct Outline {
    /// How far it reaches beyond the character, in pixels.
    float width = 0;
    /// How much further it reaches down, in pixels, as the side of a solid thing would.
    float lip = 0;

    friend constexpr auto operator<=>(const Outline&, const Outline&) = default;
  };

  /// `left` and `top` lead from the character's place on the base line to the upper left pixel.
  struct Drawing {
    Bitmap pixels;
    int left = 0;
    int top = 0;
  };

  /// The character in white, or the shape that an outline gives it; nothing for a space.
  std::optional<Drawing> Draw(char32_t character, float pixel_size, const Outline& outline) const;

 private:
  struct Close {
    void operator()(FT_LibraryRec_* library) const;
    void operator()(FT_FaceRec_* face) const;
  };
  std::unique_ptr<FT_LibraryRec_, Close> _library;
  std::unique_ptr<FT_FaceRec_, Close> _face;
  float _cap_height = 0;
};

}  // namespace Engine
