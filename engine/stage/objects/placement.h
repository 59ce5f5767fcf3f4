#pragma once

#include "engine/stage/geometry/geometry.h"

namespace Engine {

/// How a rectangle lies in that of its parent.
struct Placement {
  /// Its size: a part of the parent's, from 0 to 1, and units beyond that.
  Vector2 part;
  Vector2 units;

  /// Which side of the parent it keeps to with its own: 0 is left or below, 1 right or above, and
  /// anything between is possible. When it grows, this side stays.
  Vector2 side{0.5f, 0.5f};
  /// How far it is moved from there.
  Vector2 anchored_position;

  /// The point that it turns and grows around, in parts of its own size. Children count their local
  /// positions from here.
  Vector2 pivot{0.5f, 0.5f};
  /// Degrees, counter-clockwise.
  float rotation = 0;
  Vector2 scale{1, 1};

  friend constexpr bool operator==(const Placement&, const Placement&) = default;

  /// Fills what lies between two points of the parent, given in parts of its size.
  static constexpr Placement Between(Vector2 min, Vector2 max) {
    constexpr auto Side = [](float begin, float end) {
      const float rest = 1 - (end - begin);
      return rest == 0 ? 0 : begin / rest;
    };
    return {.part = max - min, .side = {Side(min.x, max.x), Side(min.y, max.y)}};
  }
};

}  // namespace Engine
