/*
 * Picks one typeface that has all characters of a text, and keeps glyphs drawn in the atlas for
 * each typeface, size and outline. `Find` gives the typeface, `At` the set of glyphs for it, and
 * `Get` on that set draws a glyph when it is first asked for. While a `Preparation` is current,
 * `Get` hands over a job instead, which comes back through `At` and `Get`. Sets that are out of
 * date go when `At` has to add a new one, so a reference from it mustn't be held on to.
 */
#include "engine/stage/pixels/fonts.h"

#include <algorithm>

#include "engine/runtime/clock.h"
#include "engine/stage/pixels/preparation.h"

namespace Engine {

namespace {

const std::filesystem::path SharedFolder = "/usr/share";
const std::filesystem::path FontsFolder = SharedFolder / "fonts";

/// One round font for Greek, Cyrillic and rare accents, a family for Japanese, one font for the
/// other scripts of East Asia, one for smileys and other symbols, and a family with a file for
/// every other script.
std::vector<FontFile> FindOthers() {
  std::vector<std::filesystem::path> family;
  // With an error code, a folder that is missing gives no files rather than an exception.
  std::error_code error;
  for (const auto& file :
       std::filesystem::directory_iterator(FontsFolder / "truetype/noto", error)) {
    const std::string name = file.path().filename();
    if (name.starts_with("NotoSans") && name.ends_with("-Bold.ttf")) family.push_back(file);
  }
  // A folder lists its files in no particular order; sorted, the same font is chosen each time.
  std::ranges::sort(family);

  const auto boldened = [](const char* file) {
    return FontFile{.path = SharedFolder / file, .boldening = 0.03f};
  };
  // The order counts, as `Find` takes the first that fits: a title gets the Black file before the
  // Bold one, which the other fonts go straight to.
  std::vector<FontFile> files{
      boldened("fonts/truetype/comfortaa/Comfortaa-Bold.ttf"),
      {.path = FontsFolder / "opentype/mplus/Mplus1-Black.otf", .helps = Font::Title},
      {.path = FontsFolder / "opentype/mplus/Mplus1-Bold.otf"},
      boldened("fonts-droid-fallback/truetype/DroidSansFallback.ttf"),
      boldened("fonts/truetype/ancient-scripts/Symbola_hint.ttf")};
  for (auto& file : family) files.push_back({.path = std::move(file)});
  return files;
}

/// Those of Japanese that stand for sounds.
bool IsKana(char32_t character) {
  return character >= 0x3041 && character < 0x3100;
}

}  // namespace

Fonts::Fonts(Atlas& atlas)
    : _atlas(atlas),
      _typefaces{Typeface(FontsFolder / "opentype/cherrybomb/CherryBomb-Regular.otf"),
                 Typeface(FontsFolder / "opentype/dosis/Dosis-ExtraBold.otf"),
                 Typeface(FontsFolder / "opentype/dosis/Dosis-Bold.otf")},
      _other_files(FindOthers()) {}

const Typeface* Fonts::Find(Font font, std::u32string_view characters) {
  // The font for titles has kana, but none of the characters that they are written beside.
  const bool is_japanese = std::ranges::any_of(characters, IsKana);
  // A text with kana skips the font itself even if that has every character, so that kana and
  // kanji come from one typeface.
  if (!is_japanese && Get(font).HasAll(characters)) return &Get(font);
  for (std::size_t i = 0; i < _other_files.size(); ++i) {
    const auto& helps = _other_files[i].helps;
    // `_others[i]` has to belong to `_other_files[i]`, so a file is opened even when it doesn't
    // help this font. A deque leaves its elements in place as it grows, which keeps earlier
    // pointers valid.
    if (i == _others.size()) _others.emplace_back(_other_files[i].path, _other_files[i].boldening);
    if (helps.value_or(font) == font && _others[i].HasAll(characters)) return &_others[i];
  }
  return nullptr;
}

Fonts::Glyphs& Fonts::At(const Typeface& typeface, float pixel_size,
                         const Typeface::Outline& outline) {
  const auto this_frame = Clock::Current().FrameCount();
  // Typefaces are told apart by address and sizes exactly: 20 and 20.5 pixels have separate sets.
  auto glyphs = std::ranges::find_if(_glyphs, [&](const Glyphs& known) {
    return &known._typeface == &typeface && known._pixel_size == pixel_size &&
           known._outline == outline;
  });
  if (glyphs == _glyphs.end()) {
    // Has to come before the insertion: a new set starts with `_kept_until` at 0 and would be
    // removed at once.
    _glyphs.remove_if([&](const Glyphs& old) { return old._kept_until < this_frame; });
    glyphs = _glyphs.insert(glyphs, Glyphs(*this, typeface, pixel_size, outline));
  }
  // The larger one counts, so that showing a glyph doesn't shorten the time that a preparation
  // asked for.
  glyphs->_kept_until = std::max(glyphs->_kept_until, this_frame + 1);
  return *glyphs;
}

Fonts::Glyphs::Glyphs(Fonts& fonts, const Typeface& typeface, float pixel_size,
                      const Typeface::Outline& outline)
    : _fonts(fonts), _typeface(typeface), _pixel_size(pixel_size), _outline(outline) {}

const Fonts::Glyphs::Drawn* Fonts::Glyphs::Get(std::uint32_t glyph) {
  if (current<Preparation>) {
    if (!_drawn.contains(glyph)) Prepare(glyph);
    return nullptr;
  }
  // An empty entry stays for a glyph without a drawing, so that it isn't drawn again each time.
  auto [known, is_new] = _drawn.try_emplace(glyph);
  auto& drawn = known->second;
  if (is_new) {
    if (const auto drawing = _typeface.Draw(glyph, _pixel_size, _outline)) {
      const auto& [pixels, left, top] = *drawing;
      const Vector2 size{static_cast<float>(pixels.Width()), static_cast<float>(pixels.Height())};
      // `top` is counted upwards from the base line: with a top of 8 and a height of 10, the glyph
      // reaches 2 pixels below it.
      const Vector2 lower_left{static_cast<float>(left), static_cast<float>(top) - size.y};
      drawn.emplace(_fonts._atlas.Add(pixels), Rect{lower_left, size});
    }
  }
  return drawn ? &*drawn : nullptr;
}

void Fonts::Glyphs::Prepare(std::uint32_t glyph) const {
  // Looks for the set anew instead of capturing `this`, since the set may have been removed before
  // the job runs.
  Preparation::Add(
      [&fonts = _fonts, &typeface = _typeface, size = _pixel_size, outline = _outline, glyph] {
        Glyphs& glyphs = fonts.At(typeface, size, outline);
        glyphs.Get(glyph);
        glyphs._kept_until = Clock::Current().FrameCount() + Preparation::KeptFrames;
      });
}

}  // namespace Engine
