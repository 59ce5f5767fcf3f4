#include "engine/stage/pixels/painter.h"

#include <cmath>

#include "engine/stage/pixels/color_bytes.h"

namespace Engine {

TexturePart TexturePart::Cut(Vector2 from, Vector2 to) const {
  const auto at = [this](float x, float y) {
    return SDL_FPoint{std::lerp(upper_left.x, lower_right.x, x),
                      std::lerp(lower_right.y, upper_left.y, y)};
  };
  return {texture, at(from.x, to.y), at(to.x, from.y)};
}

void Painter::Draw(const TexturePart& picture, const Rect& area, const Affine& to_screen,
                   Color color) {
  if (!picture.texture) return;
  if (picture.texture != _texture) DrawGathered();
  _texture = picture.texture;

  const auto shade = ToBytes(color);
  const auto [left, top] = picture.upper_left;
  const auto [right, bottom] = picture.lower_right;
  const Vector2 lower_left = to_screen * area.position;
  const Vector2 across = to_screen.Direction({area.size.x, 0});
  const Vector2 upwards = to_screen.Direction({0, area.size.y});

  const auto add_corner = [&](Vector2 at, float u, float v) {
    _corners.push_back({{at.x, at.y}, shade, {u, v}});
  };
  add_corner(lower_left, left, bottom);
  add_corner(lower_left + across, right, bottom);
  add_corner(lower_left + across + upwards, right, top);
  add_corner(lower_left + upwards, left, top);
}

void Painter::SetClip(const SDL_Rect& clip) {
  if (SDL_RectEquals(&clip, &_clip)) return;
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
  while (_triangles.size() < _corners.size() / 4 * 6) {
    const int first = static_cast<int>(_triangles.size() / 6 * 4);
    for (const int corner : {0, 1, 2, 2, 3, 0}) _triangles.push_back(first + corner);
  }
  SDL_RenderGeometry(&_renderer, _texture, _corners.data(), static_cast<int>(_corners.size()),
                     _triangles.data(), static_cast<int>(_corners.size() / 4 * 6));
  _corners.clear();
}

}  // namespace Engine
