#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <filesystem>
#include <list>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/stage/pixels/atlas.h"
#include "engine/stage/pixels/typeface.h"

namespace Engine {

enum class Font { Title, Label, Body };

struct FontFile {
  std::filesystem::path path;
  /// How much the strokes are thickened, in parts of the font size.
  float boldening = 0;
  /// The only font of the game that this one helps out; none when it helps all.
  std::optional<Font> helps;
};

/// The fonts of the game and those that help out, and their glyphs at the sizes they are shown at.
class Fonts {
 public:
  explicit Fonts(Atlas& atlas);

  const Typeface& Get(Font font) const { return _typefaces[static_cast<std::size_t>(font)]; }

  /// What has all the characters: the font itself or, for scripts that it doesn't know, the first
  /// other one. Null when there is none.
  const Typeface* Find(Font font, std::u32string_view characters);

  /// Glyphs of one typeface, size and outline, as they lie in the shared textures.
  class Glyphs {
   public:
    struct Drawn {
      Atlas::Place place;
      /// In pixels, from the glyph's place on the base line.
      Rect area;
    };

    /// Nothing for a space.
    const Drawn* Get(std::uint32_t glyph);

   private:
    friend class Fonts;
    Glyphs(Fonts& fonts, const Typeface& typeface, float pixel_size,
           const Typeface::Outline& outline);
    void Prepare(std::uint32_t glyph) const;

    Fonts& _fonts;
    const Typeface& _typeface;
    float _pixel_size;
    Typeface::Outline _outline;
    /// The last frame for which the glyphs are kept; see `Preparation`.
    std::int64_t _kept_until = 0;
    std::unordered_map<std::uint32_t, std::optional<Drawn>> _drawn;
  };

  /// The glyphs may be used in this frame alone.
  Glyphs& At(const Typeface& typeface, float pixel_size, const Typeface::Outline& outline = {});

 private:
  Atlas& _atlas;
  std::array<Typeface, 3> _typefaces;
  /// For other scripts, the most fitting first. They are opened when a text needs them.
  std::vector<FontFile> _other_files;
  std::deque<Typeface> _others;
  std::list<Glyphs> _glyphs;
};

}  // namespace Engine
