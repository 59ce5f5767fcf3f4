#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <vector>

#include "engine/runtime/clock.h"
#include "engine/runtime/current.h"
#include "engine/runtime/frame_loop.h"
#include "engine/runtime/task.h"
#include "engine/stage/geometry/ease.h"
#include "engine/stage/tweens/running_tween.h"

namespace Engine {

/// Moves all tweens on, once a frame. To make and steer one, see tween.h.
class Tweens {
 public:
  static Tweens& Current() { return *current<Tweens>; }

  /// `capacity` tweens, sequences and steps of sequences run at once without allocating; more find
  /// room too.
  explicit Tweens(FrameLoop& loop, std::size_t capacity = 1200);
  /// Cancels those who still wait for a tween.
  ~Tweens();

  /// All tweens that move this.
  static void Kill(const void* target);

  // For `Tween`, which knows a running tween by its key, since places are used again.

  RunningTween& Add(Seconds duration);
  /// Null when the tween is over.
  static RunningTween* Find(std::uint64_t key);
  void MakeStep(RunningTween& tween, RunningTween& sequence, Seconds begin);
  Task<> EndOf(std::uint64_t key);
  void GoOnNextFrame(TaskCompletionSource<> waiting);

 private:
  void Run();
  void Free(RunningTween& tween);

  std::deque<RunningTween> _places;
  std::vector<std::uint32_t> _free_places;
  static std::uint32_t last_number;

  std::vector<RunningTween*> _running;  // null where one has become a step of a sequence
  std::vector<TaskCompletionSource<>> _going_on;
  bool _is_closing = false;

  MakeCurrent<Tweens> _current{*this};
  Handle _step;
};

}  // namespace Engine
