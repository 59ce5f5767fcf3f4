#include "engine/stage/pixels/fonts.h"

#include <algorithm>

#include "engine/runtime/clock.h"

namespace Engine {

namespace {

const std::filesystem::path FontsFolder = "/usr/share/fonts/opentype";

}  // namespace

Fonts::Fonts(Atlas& atlas)
    : _atlas(atlas),
      _typefaces{Typeface(FontsFolder / "cherrybomb/CherryBomb-Regular.otf"),
                 Typeface(FontsFolder / "dosis/Dosis-ExtraBold.otf"),
                 Typeface(FontsFolder / "dosis/Dosis-Bold.otf")} {}

const Typeface& Fonts::For(Font font, char32_t character) const {
  const Typeface& own = Get(font);
  if (own.Has(character)) return own;
  const auto other = std::ranges::find_if(
      _typefaces, [character](const Typeface& typeface) { return typeface.Has(character); });
  return other == _typefaces.end() ? own : *other;
}

Fonts::Characters& Fonts::At(Font font, float pixel_size, const Typeface::Outline& outline) {
  const auto this_frame = Clock::Current().FrameCount();
  auto characters = std::ranges::find_if(_characters, [&](const Characters& known) {
    return known._font == font && known._pixel_size == pixel_size && known._outline == outline;
  });
  if (characters == _characters.end()) {
    _characters.remove_if([&](const Characters& old) { return old._last_shown < this_frame - 1; });
    characters = _characters.insert(characters, Characters(*this, font, pixel_size, outline));
  }
  characters->_last_shown = this_frame;
  return *characters;
}

Fonts::Characters::Characters(Fonts& fonts, Font font, float pixel_size,
                              const Typeface::Outline& outline)
    : _fonts(fonts), _font(font), _pixel_size(pixel_size), _outline(outline) {}

const Fonts::Characters::Drawn* Fonts::Characters::Get(char32_t character) {
  auto [known, is_new] = _drawn.try_emplace(character);
  auto& drawn = known->second;
  if (is_new) {
    const auto drawing = _fonts.For(_font, character).Draw(character, _pixel_size, _outline);
    if (drawing) {
      const auto& [pixels, left, top] = *drawing;
      const Vector2 size{static_cast<float>(pixels.Width()), static_cast<float>(pixels.Height())};
      const Vector2 lower_left{static_cast<float>(left), static_cast<float>(top) - size.y};
      drawn.emplace(_fonts._atlas.Add(pixels), Rect{lower_left, size});
    }
  }
  return drawn ? &*drawn : nullptr;
}

}  // namespace Engine
