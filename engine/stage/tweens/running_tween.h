#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <utility>

#include "engine/runtime/clock.h"
#include "engine/runtime/task.h"
#include "engine/stage/geometry/ease.h"
#include "engine/stage/objects/ref.h"
#include "engine/stage/tweens/motion.h"

namespace Engine {

/// A tween as `Tweens` runs it, or a sequence, whose steps are tweens again. It stays at its place
/// in memory, which many tweens use one after another.
class RunningTween {
 public:
  RunningTween() = default;
  RunningTween(const RunningTween&) = delete;
  ~RunningTween() {
    if (_motion) std::destroy_at(_motion);
  }

  std::uint64_t key = 0;  // 0 while the place is free
  const void* target = nullptr;
  std::optional<Life> target_life;
  std::optional<Life> linked_life;

  Seconds delay{0};
  Seconds duration{0};  // of one turn
  int turns = 1;
  bool is_there_and_back = false;
  std::optional<Ease> ease;
  std::function<void()> on_complete;
  std::optional<TaskCompletionSource<>> waiting;

  Seconds elapsed{0};
  std::int64_t made_in_frame = 0;

  template <std::derived_from<Motion> M, class... Args>
  void SetMotion(Args&&... args) {
    static_assert(sizeof(M) <= sizeof(_motion_memory));
    _motion = new (_motion_memory) M(std::forward<Args>(args)...);
  }

  void AddStep(RunningTween& step, Seconds begin);
  RunningTween* FirstStep() const { return _first_step; }
  RunningTween* NextStep() const { return _next; }
  /// Where the step that was added last begins.
  Seconds NewestBegin() const { return _newest_begin; }
  Seconds Length() const { return delay + duration * turns; }

  /// Does everything that is due `time` after the beginning, in order.
  void MoveTo(Seconds time);
  /// Ends it where it stands, and its steps with it. Nobody hears of its completion.
  void Kill();
  /// What it moves, or is linked to, has been destroyed.
  bool IsOrphaned() const;
  bool IsOver() const { return _has_ended || _is_killed; }

 private:
  struct Moment {
    int turn;
    double part;  // of the way through the turn, from its end when it leads back
    bool is_last;
  };
  Moment At(Seconds time) const;
  const Ease& EaseInUse() const;
  bool LeadsBack(int turn) const { return is_there_and_back && turn % 2 == 1; }

  void PlaySteps(const Moment& moment);
  void MoveStepsTo(Seconds time);
  /// Shows again how things were at `time`, and calls nobody.
  void Pose(Seconds time);
  void PoseSteps(Seconds time);
  void RenewSteps();
  void Complete();

  bool _has_started = false;
  bool _has_ended = false;
  bool _is_killed = false;
  int _turn = 0;

  Motion* _motion = nullptr;
  alignas(std::max_align_t) std::byte _motion_memory[96];

  RunningTween* _sequence = nullptr;
  Seconds _begin{0};  // in the sequence
  Seconds _newest_begin{0};
  RunningTween* _previous = nullptr;
  RunningTween* _next = nullptr;
  RunningTween* _first_step = nullptr;  // they follow each other in the order they begin
  RunningTween* _last_step = nullptr;
};

}  // namespace Engine
