#include "engine/stage/pixels/draw_picture.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Engine {

namespace {

/// Where one direction is cut, in the picture (as fractions) and in the area that it fills.
struct Cuts {
  std::array<float, 4> picture;
  std::array<float, 4> area;

  Cuts(float picture_size, float area_size, float first, float last, float scale)
      : picture{0, first / picture_size, 1 - last / picture_size, 1},
        area{0, first * scale, area_size - last * scale, area_size} {}
};

/// How large the slices are shown: as drawn, unless the area is too small for them or has only one
/// direction in which the picture is stretched. What lies between them keeps half of its length, so
/// that its colours never break off.
float SliceScale(Vector2 picture, const Edges& slices, Vector2 area) {
  const float across = slices.left + slices.right;
  const float down = slices.top + slices.bottom;
  if (down == 0) return std::min(area.y / picture.y, area.x / across);
  if (across == 0) return std::min(area.x / picture.x, area.y / down);
  const Vector2 least = (picture + Vector2{across, down}) * 0.5f;
  return std::min({1.0f, area.x / least.x, area.y / least.y});
}

}  // namespace

TexturePart StretchedPicture(Picture& picture, Vector2 area, float density) {
  const Vector2 size = picture.Size();
  if (size == Vector2()) return {};
  return picture.At(density * std::max(area.x / size.x, area.y / size.y));
}

void DrawPicture(Painter& painter, Picture& picture, const Rect& area, const Affine& to_screen,
                 float density, Color color) {
  const Vector2 size = picture.Size();
  const Edges& slices = picture.Slices();
  if (size == Vector2()) return;
  if (slices == Edges()) {
    painter.Draw(StretchedPicture(picture, area.size, density), area, to_screen, color);
    return;
  }

  const float scale = SliceScale(size, slices, area.size);
  const TexturePart whole = picture.At(density * scale);
  const Cuts columns(size.x, area.size.x, slices.left, slices.right, scale);
  const Cuts rows(size.y, area.size.y, slices.bottom, slices.top, scale);
  for (std::size_t row = 0; row < 3; ++row) {
    for (std::size_t column = 0; column < 3; ++column) {
      const Vector2 lower_left{columns.area[column], rows.area[row]};
      const Vector2 upper_right{columns.area[column + 1], rows.area[row + 1]};
      if (upper_right.x <= lower_left.x || upper_right.y <= lower_left.y) continue;
      const TexturePart part = whole.Cut({columns.picture[column], rows.picture[row]},
                                         {columns.picture[column + 1], rows.picture[row + 1]});
      painter.Draw(part, {area.position + lower_left, upper_right - lower_left}, to_screen, color);
    }
  }
}

}  // namespace Engine
