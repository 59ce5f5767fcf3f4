#pragma once

#include <array>
#include <cstdint>
#include <list>
#include <optional>
#include <unordered_map>

#include "engine/stage/pixels/atlas.h"
#include "engine/stage/pixels/typeface.h"

namespace Engine {

enum class Font { Title, Label, Body };

/// The fonts of the game, and their characters at the sizes they are shown at.
class Fonts {
 public:
  explicit Fonts(Atlas& atlas);

  /// What draws the character: the font itself, or another one that has it.
  const Typeface& For(Font font, char32_t character) const;
  const Typeface& Get(Font font) const { return _typefaces[static_cast<std::size_t>(font)]; }

  /// Characters of one size and outline, as they lie in the shared textures.
  class Characters {
   public:
    struct Drawn {
      Atlas::Place place;
      /// In pixels, from the character's place on the base line.
      Rect area;
    };

    /// Nothing for a space.
    const Drawn* Get(char32_t character);

   private:
    friend class Fonts;
    Characters(Fonts& fonts, Font font, float pixel_size, const Typeface::Outline& outline);

    Fonts& _fonts;
    Font _font;
    float _pixel_size;
    Typeface::Outline _outline;
    std::int64_t _last_shown = 0;
    std::unordered_map<char32_t, std::optional<Drawn>> _drawn;
  };

  /// For this frame alone.
  Characters& At(Font font, float pixel_size, const Typeface::Outline& outline = {});

 private:
  Atlas& _atlas;
  std::array<Typeface, 3> _typefaces;
  std::list<Characters> _characters;
};

}  // namespace Engine
