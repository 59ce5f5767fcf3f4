/*
 * Reshapes a mask of coverage values and turns it into a white picture whose alpha is that
 * coverage. Widening works on a copy and pulling down in place, and both only ever raise a value.
 */
#include "engine/stage/pixels/coverage.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Engine {

void Coverage::Widen(float distance) {
  // Every pixel that the shape touches covers the disc around it.
  struct Step {
    int x;
    int y;
    float length;
  };
  std::vector<Step> disc;
  const int reach = static_cast<int>(std::ceil(distance));
  for (int y = -reach; y <= reach; ++y) {
    for (int x = -reach; x <= reach; ++x) {
      const float length = std::hypot(static_cast<float>(x), static_cast<float>(y));
      // Coverage is at most 1, so a pixel further away than this would get nothing.
      if (length < distance + 1) disc.push_back({x, y, length});
    }
  }

  // Results go to a copy, or pixels that have just been covered would be widened again.
  Coverage wide = *this;
  for (int y = 0; y < _height; ++y) {
    for (int x = 0; x < _width; ++x) {
      const float covered = At(x, y);
      // Whatever surrounds an inside pixel is nearer to one of its full neighbours, so the pixels
      // towards the edge do its work.
      if (covered == 0 || IsInside(x, y)) continue;
      for (const Step& step : disc) {
        const int to_x = x + step.x;
        const int to_y = y + step.y;
        if (to_x < 0 || to_x >= _width || to_y < 0 || to_y >= _height) continue;
        float& value = wide.At(to_x, to_y);
        // With a distance of 2, a full pixel gives 1 to one that is 2 away and 0.76 to one at (2,
        // 1); a half covered pixel gives 0.5 at 2.
        value = std::max(value, std::min(distance + covered - step.length, 1.0f));
      }
    }
  }
  *this = std::move(wide);
}

bool Coverage::IsInside(int x, int y) const {
  // Pixels at the border lack a neighbour, and reading it would leave the row or the list.
  if (x == 0 || x == _width - 1 || y == 0 || y == _height - 1) return false;
  const auto at = _values.begin() + y * _width + x;
  return at[-1] == 1 && at[1] == 1 && at[-_width] == 1 && at[_width] == 1;
}

void Coverage::PullDown(int distance) {
  // From the bottom up, so that the rows above are still unchanged when they are read. With a
  // distance of 2, row 5 becomes the maximum of rows 3 to 5; downwards, the shape would smear on
  // to the last row.
  for (int y = _height - 1; y > 0; --y) {
    for (int above = y - 1; above >= std::max(y - distance, 0); --above) {
      for (int x = 0; x < _width; ++x) At(x, y) = std::max(At(x, y), At(x, above));
    }
  }
}

Bitmap Coverage::ToBitmap() const {
  Bitmap bitmap(_width, _height);
  auto value = _values.begin();
  for (int y = 0; y < _height; ++y) {
    for (auto& pixel : bitmap.Row(y)) {
      // The values run row by row, as the pixels do. They have to lie within 0 to 1 for alpha to
      // fit its byte; 0.5 gives 128.
      const auto alpha = static_cast<Bitmap::Pixel>(std::lround(*value++ * 255));
      pixel = 0x00ffffff | alpha << 24;
    }
  }
  return bitmap;
}

}  // namespace Engine
