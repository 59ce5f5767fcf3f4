#pragma once

#include <cstdint>
#include <vector>

#include "engine/runtime/clock.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/touch/touch_area.h"

namespace Engine {

/// Knows whom each finger belongs to, and tells them what it does.
///
/// Who taps a place again means what was there. When something else has come to lie there, it takes
/// no finger before the player can have seen it.
class TouchOwners {
 public:
  /// Every frame, before what fingers do.
  void Update();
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

  struct Tap {
    Vector2 place;
    Ref<TouchArea> area;
    Seconds seen_at{0};  // when the area was there last
  };

  Finger Begin(const Touch& touch);
  static void LookForDrag(Finger& finger, const Touch& touch);
  bool IsUnseen(const TouchArea& area, Vector2 place) const;

  std::vector<Finger> _fingers;
  Tap _last_tap;
};

}  // namespace Engine
