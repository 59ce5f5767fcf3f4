#pragma once

#include <vector>

#include "engine/stage/geometry/geometry.h"

namespace Engine {

/// A smooth way through some points, walked at an even pace.
class Path {
 public:
  /// `points` are all but the first one, which `SetStart` adds.
  explicit Path(const std::vector<Vector2>& points);

  void SetStart(Vector2 start);

  Vector2 At(float progress) const;

 private:
  Vector2 Point(std::size_t piece, float part) const;

  std::vector<Vector2> _points;
  std::vector<float> _lengths;  // from the start to each of some places on the way
};

}  // namespace Engine
