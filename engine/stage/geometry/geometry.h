#pragma once

#include <cmath>
#include <numbers>

namespace Engine {

/// A point or a way in the plane: x to the right, y up.
struct Vector2 {
  float x = 0;
  float y = 0;

  friend constexpr bool operator==(Vector2, Vector2) = default;
  friend constexpr Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
  friend constexpr Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
  friend constexpr Vector2 operator-(Vector2 a) { return {-a.x, -a.y}; }
  friend constexpr Vector2 operator*(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
  friend constexpr Vector2 operator*(Vector2 a, float factor) {
    return {a.x * factor, a.y * factor};
  }
  friend constexpr Vector2 operator/(Vector2 a, Vector2 b) { return {a.x / b.x, a.y / b.y}; }
  friend constexpr Vector2 operator/(Vector2 a, float divisor) { return a * (1 / divisor); }
  constexpr Vector2& operator+=(Vector2 other) { return *this = *this + other; }
  constexpr Vector2& operator-=(Vector2 other) { return *this = *this - other; }

  float Length() const { return std::hypot(x, y); }
};

/// `part` of the way between two values; less than 0 or more than 1 leads beyond them.
constexpr float Lerp(float from, float to, float part) {
  return from * (1 - part) + to * part;
}
constexpr Vector2 Lerp(Vector2 from, Vector2 to, float part) {
  return {Lerp(from.x, to.x, part), Lerp(from.y, to.y, part)};
}

/// The same on a smooth curve. `leaving` and `arriving` say which way it goes at its ends, and how
/// fast.
template <class T>
constexpr T CurvedLerp(T from, T leaving, T to, T arriving, float part) {
  const T way = to - from;
  const T bend = way * 3 - leaving * 2 - arriving;
  const T twist = leaving + arriving - way * 2;
  return from + (leaving + (bend + twist * part) * part) * part;
}

/// An upright rectangle, given by its lower left corner and its size.
struct Rect {
  Vector2 position;
  Vector2 size;

  friend constexpr bool operator==(const Rect&, const Rect&) = default;

  constexpr Vector2 Min() const { return position; }
  constexpr Vector2 Max() const { return position + size; }
  constexpr Vector2 Center() const { return position + size * 0.5f; }
  constexpr bool Contains(Vector2 point) const {
    return point.x >= Min().x && point.y >= Min().y && point.x < Max().x && point.y < Max().y;
  }
};

/// Widths along the sides of a rectangle.
struct Edges {
  float left = 0;
  float top = 0;
  float right = 0;
  float bottom = 0;

  friend constexpr bool operator==(const Edges&, const Edges&) = default;
};

/// Moves, turns and scales points: where something of one space lies in another.
struct Affine {
  Vector2 x_axis{1, 0};
  Vector2 y_axis{0, 1};
  Vector2 origin;

  friend constexpr bool operator==(const Affine&, const Affine&) = default;

  /// Scaled first, then turned counter-clockwise, then moved.
  static Affine Make(Vector2 position, float degrees, Vector2 scale) {
    const float angle = degrees * std::numbers::pi_v<float> / 180;
    const float cosine = std::cos(angle);
    const float sine = std::sin(angle);
    return {{cosine * scale.x, sine * scale.x}, {-sine * scale.y, cosine * scale.y}, position};
  }

  constexpr Vector2 Direction(Vector2 way) const { return x_axis * way.x + y_axis * way.y; }
  constexpr Vector2 operator*(Vector2 point) const { return Direction(point) + origin; }

  /// `outer * inner` does what `inner` does, then what `outer` does.
  constexpr Affine operator*(const Affine& inner) const {
    return {Direction(inner.x_axis), Direction(inner.y_axis), *this * inner.origin};
  }

  /// The factor by which areas grow; less than 0 when they are mirrored.
  constexpr float Area() const { return x_axis.x * y_axis.y - x_axis.y * y_axis.x; }
  /// Whether every area becomes a line or a point.
  constexpr bool IsFlat() const { return Area() == 0; }

  /// Undefined when it is flat.
  constexpr Affine Inverse() const {
    const float area = Area();
    Affine inverse{{y_axis.y / area, -x_axis.y / area}, {-y_axis.x / area, x_axis.x / area}, {}};
    inverse.origin = -inverse.Direction(origin);
    return inverse;
  }
};

}  // namespace Engine
