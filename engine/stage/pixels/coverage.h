#pragma once

#include <cstddef>
#include <vector>

#include "engine/stage/pixels/bitmap.h"

namespace Engine {

/// How much of each pixel a shape covers, from 0 to 1.
class Coverage {
 public:
  Coverage(int width, int height)
      : _width(width), _height(height), _values(static_cast<std::size_t>(width * height)) {}

  float& At(int x, int y) { return _values[static_cast<std::size_t>(y * _width + x)]; }

  /// Moves the edges of the shape outwards, round at the corners. There has to be room for it.
  void Widen(float distance);
  /// Lets the shape reach further down, as the side of a solid thing would.
  void PullDown(int distance);

  /// White, and see-through where nothing is covered.
  Bitmap ToBitmap() const;

 private:
  bool IsInside(int x, int y) const;

  int _width;
  int _height;
  std::vector<float> _values;
};

}  // namespace Engine
