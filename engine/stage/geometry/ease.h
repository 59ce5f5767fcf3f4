#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/stage/geometry/geometry.h"

namespace Engine {

/// How a value gets from its start, 0, to its end, 1, while time runs from 0 to 1. It may go beyond
/// both on the way.
class Ease {
 public:
  static const Ease Linear;
  static const Ease InSine, OutSine, InOutSine;
  static const Ease InQuad, OutQuad, InOutQuad;
  static const Ease InCubic, OutCubic, InOutCubic;
  static const Ease InExpo, OutExpo, InOutExpo;
  static const Ease InCirc, OutCirc, InOutCirc;
  static const Ease InBack, OutBack, InOutBack;
  static const Ease InBounce, OutBounce, InOutBounce;

  /// A free curve: smoothly through all points, x being the time and y the value, from left to
  /// right.
  static Ease Through(const std::vector<Vector2>& points);
  /// "out-back" is `OutBack`.
  static std::optional<Ease> Named(std::string_view name);

  float operator()(float time) const;

 private:
  using Function = float (*)(float);
  class Curve;

  constexpr explicit Ease(Function function) : _function(function) {}

  Function _function;
  std::shared_ptr<const Curve> _curve;  // in place of the function
};

}  // namespace Engine
