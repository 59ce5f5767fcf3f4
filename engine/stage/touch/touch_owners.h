#pragma once

#include <cstdint>
#include <vector>

#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/touch_area.h"

namespace Engine {

/// Knows whom each finger belongs to, and tells them what it does.
class TouchOwners {
 public:
  void Deliver(const Touch& touch);

 private:
  struct Finger {
    std::int64_t id;
    Vector2 began_at;
    /// The innermost area there. Those around it may take the finger over.
    Ref<TouchArea> began_on;
    Ref<TouchArea> owner;
    bool is_dragging = false;
  };

  static Finger Begin(const Touch& touch);
  static void LookForDrag(Finger& finger, const Touch& touch);

  std::vector<Finger> _fingers;
};

}  // namespace Engine
