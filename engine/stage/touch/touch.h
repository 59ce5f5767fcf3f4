#pragma once

#include <cstdint>

#include "engine/stage/geometry/geometry.h"

namespace Engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

struct Touch {
  /// The number of the finger, which it keeps as long as it stays on the screen.
  std::int64_t id;
  /// In pixels from the lower left corner of the screen.
  Vector2 position;
  TouchPhase phase;

  bool IsOver() const { return phase == TouchPhase::Ended || phase == TouchPhase::Cancelled; }
};

}  // namespace Engine
