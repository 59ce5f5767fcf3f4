/*
 * Gathers four corners for each quad and sends them to SDL in one call while texture and clip stay
 * the same. A change of either first draws what has gathered, which keeps the order of the
 * pictures. The texture is held as a bare pointer, so it has to live until then.
 */
#include "engine/stage/pixels/painter.h"

#include <algorithm>
#include <cmath>

#include "engine/stage/pixels/color_bytes.h"

namespace Engine {

namespace {

// A quarter turn doesn't count: one part of the axis is then about 0, and the sides still run
// along the pixels.
bool IsTurned(const Affine& to_screen) {
  constexpr float LeastSlope = 1e-4f;
  const auto [x, y] = to_screen.x_axis;
  return std::min(std::abs(x), std::abs(y)) > LeastSlope * std::max(std::abs(x), std::abs(y));
}

}  // namespace

TexturePart TexturePart::Cut(Vector2 from, Vector2 to) const {
  const auto at = [this](float x, float y) {
    return SDL_FPoint{std::lerp(upper_left.x, lower_right.x, x),
                      std::lerp(lower_right.y, upper_left.y, y)};
  };
  const auto [below, right, above, left] = hard_sides;
  // A side stays hard only where the cut reaches it. Sides within the picture don't fade, or
  // adjoining pieces would show a seam.
  return {texture,
          at(from.x, to.y),
          at(to.x, from.y),
          {below && from.y <= 0, right && to.x >= 1, above && to.y >= 1, left && from.x <= 0}};
}

void Painter::Draw(const TexturePart& picture, const Rect& area, const Affine& to_screen,
                   Color color) {
  if (!picture.texture) return;
  if (picture.texture != _texture) DrawGathered();
  _texture = picture.texture;

  const SDL_Color shade = ToBytes(color);
  // The same colour without opacity, so that a rim fades out without darkening.
  const SDL_Color nothing{shade.r, shade.g, shade.b, 0};
  const auto add_corner = [&](Vector2 part, SDL_Color strength) {
    const Vector2 at = to_screen * (area.position + area.size * part);
    // Outer corners lie beyond the area; clamping keeps them from showing what lies next to the
    // picture in the texture.
    const Vector2 from{std::clamp(part.x, 0.0f, 1.0f), std::clamp(part.y, 0.0f, 1.0f)};
    _corners.push_back({{at.x, at.y},
                        strength,
                        {std::lerp(picture.upper_left.x, picture.lower_right.x, from.x),
                         std::lerp(picture.lower_right.y, picture.upper_left.y, from.y)}});
  };

  // Hard sides fade from half a pixel inside the area to half a pixel outside. `rim` is this half
  // pixel, in parts of the area.
  const auto [below, right, above, left] = picture.hard_sides;
  Vector2 rim;
  if (IsTurned(to_screen)) {
    // With 4 pixels to a unit and a width of 20, the rim is 0.5 / 4 / 20 = 0.00625 of the area.
    // The limit of 0.5 keeps the inner corners from crossing in areas narrower than a pixel.
    rim = {std::min(0.5f / to_screen.x_axis.Length() / area.size.x, 0.5f),
           std::min(0.5f / to_screen.y_axis.Length() / area.size.y, 0.5f)};
  }
  const Vector2 min{left ? rim.x : 0, below ? rim.y : 0};
  const Vector2 max{right ? rim.x : 0, above ? rim.y : 0};
  // Counterclockwise from the lower left, so that side `i` runs from corner `i` to the next, in
  // the order of `hard_sides`.
  const std::array inner{min, Vector2{1 - max.x, min.y}, Vector2{1, 1} - max,
                         Vector2{min.x, 1 - max.y}};
  const std::array outer{-min, Vector2{1 + max.x, -min.y}, Vector2{1, 1} + max,
                         Vector2{-min.x, 1 + max.y}};
  for (const Vector2 corner : inner) add_corner(corner, shade);
  if (rim == Vector2()) return;
  for (std::size_t side = 0; side < 4; ++side) {
    if (!picture.hard_sides[side]) continue;
    const std::size_t next = (side + 1) % 4;
    add_corner(outer[side], nothing);
    add_corner(outer[next], nothing);
    add_corner(inner[next], shade);
    add_corner(inner[side], shade);
  }
}

void Painter::SetClip(const SDL_Rect& clip) {
  if (SDL_RectEquals(&clip, &_clip)) return;
  // The gathered corners belong to the old clip and have to be drawn before it changes.
  DrawGathered();
  _clip = clip;
  SDL_RenderSetClipRect(&_renderer, &clip);
}

void Painter::Flush() {
  DrawGathered();
  _clip = {};
  SDL_RenderSetClipRect(&_renderer, nullptr);
}

void Painter::DrawGathered() {
  if (_corners.empty()) return;
  // The indices are the same for every batch, so the list only grows. The second quad has 4, 5, 6,
  // 6, 7, 4.
  while (_triangles.size() < _corners.size() / 4 * 6) {
    const int first = static_cast<int>(_triangles.size() / 6 * 4);
    for (const int corner : {0, 1, 2, 2, 3, 0}) _triangles.push_back(first + corner);
  }
  SDL_RenderGeometry(&_renderer, _texture, _corners.data(), static_cast<int>(_corners.size()),
                     _triangles.data(), static_cast<int>(_corners.size() / 4 * 6));
  _corners.clear();
}

}  // namespace Engine
