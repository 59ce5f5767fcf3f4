#pragma once

namespace Engine {

/// What a tween does while its time passes.
class Motion {
 public:
  virtual ~Motion() = default;

  /// Called before the first step, to read the values that the motion starts from.
  virtual void Start() {}
  /// `progress` has its ease already: 0 at the start, 1 at the end, perhaps beyond on the way.
  virtual void Step(float progress) = 0;
};

}  // namespace Engine
