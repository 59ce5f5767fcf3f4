#pragma once

#include <SDL.h>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/runtime/current.h"
#include "engine/runtime/frame_loop.h"
#include "engine/stage/touch/touch.h"
#include "engine/stage/touch/touch_owners.h"

namespace Engine {

/// The fingers on the screen; the mouse stands in for one. They stand still during a frame, and
/// every touch is seen to begin in one frame and to end in a later one, however short it was. To
/// know of those that begin on something, see touch_area.h.
class Touches {
 public:
  static Touches& Current() { return *current<Touches>; }

  /// Make it before anything that reads touches in the same loop.
  explicit Touches(FrameLoop& loop);

  int Count() const { return static_cast<int>(_touches.size()); }
  /// All touches, the oldest first. One that has ended stays here for that frame.
  std::span<const Touch> All() const { return _touches; }

  /// Without it, further fingers go unnoticed while one is on the screen.
  void SetMultiTouch(bool is_multi_touch) { _is_multi_touch = is_multi_touch; }

  /// Takes everything that the window reports, and uses what it says of touches.
  void Read(const SDL_Event& event);

  // What fingers do, for runs without a display. It shows from the next frame on.
  void Begin(std::int64_t id, Vector2 position);
  void Move(std::int64_t id, Vector2 position);
  void End(std::int64_t id, Vector2 position);
  /// Cancels all touches, as the system may do.
  void CancelAll();

 private:
  void Update();
  /// False when the change has to wait for the next frame.
  bool Apply(const Touch& change);

  std::vector<Touch> _touches;
  std::vector<Touch> _changes;
  TouchOwners _owners;
  bool _is_multi_touch = true;

  MakeCurrent<Touches> _current{*this};
  Handle _step;
};

}  // namespace Engine
