#pragma once

#include "engine/stage/geometry.h"

namespace Engine {

/// How a rectangle lies in that of its parent.
struct Placement {
  /// The part of the parent that it spans, in fractions from the parent's lower left corner. Where
  /// both are equal it keeps its size, else it grows with the parent.
  Vector2 anchor_min{0.5f, 0.5f};
  Vector2 anchor_max{0.5f, 0.5f};
  /// The point that it turns and grows around, in fractions from its own lower left corner.
  Vector2 pivot{0.5f, 0.5f};
  /// From the same point of the spanned part to the pivot.
  Vector2 anchored_position;
  /// How much larger it is than the spanned part.
  Vector2 extra_size;

  /// Degrees, counter-clockwise.
  float rotation = 0;
  Vector2 scale{1, 1};

  friend constexpr bool operator==(const Placement&, const Placement&) = default;
};

}  // namespace Engine
