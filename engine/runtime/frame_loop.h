#pragma once

#include <array>
#include <functional>
#include <memory>
#include <stop_token>
#include <vector>

#include "engine/runtime/clock.h"
#include "engine/runtime/current.h"
#include "engine/runtime/listeners.h"
#include "engine/runtime/random.h"
#include "engine/runtime/task.h"

namespace Engine {

/// The steps of a frame, in the order they run. `FixedStep` runs as often as it has become due.
enum class FramePhase {
  FirstFrame,
  FixedStep,
  Dispatch,
  Update,
  Routines,
  Tweens,
  LateUpdate,
  Layout,
  Draw,
  EndOfFrame,
  Destruction,
  Count
};

/// The heart of the program: runs one frame after another on the thread that made it, the main
/// thread, and brings waiting routines back to it. While it lives it is the current loop, and its
/// clock and random source are everybody's.
///
/// What completes tasks on other threads (workers, connections) has to end before the loop does.
class FrameLoop {
 public:
  static FrameLoop& Current() { return *current<FrameLoop>; }

  FrameLoop(Clock& clock, Random& random);
  /// Ends all routines of the main thread: their waits throw `TaskCancelled`, now or when the
  /// awaited task ends. So does every wait that a routine starts after that.
  ~FrameLoop();

  void RunFrame();

  /// `step` runs in every frame, after those added before it. What it throws is logged, and the
  /// frame goes on.
  Handle On(FramePhase phase, std::function<void()> step);

  /// The task ends in the next `phase` in which `is_due` returns true, and fails when that throws.
  /// waits.h has shorter forms.
  Task<> When(FramePhase phase, std::function<bool()> is_due, std::stop_token cancel = {});

  /// The thread that runs the frames.
  std::shared_ptr<Executor> Thread() const;

  Seconds FixedStep() const { return _fixed_step; }
  void SetFixedStep(Seconds step) { _fixed_step = step; }

  Random& RandomForLooks() { return _random_for_looks; }

 private:
  class MainThread;

  struct Wait {
    std::function<bool()> is_due;
    std::stop_token cancel;
    TaskCompletionSource<> source;
  };

  struct Phase {
    Listeners<> steps;
    std::vector<Wait> waits;
  };

  void Run(FramePhase phase);
  void RunFixedSteps();
  static void EndDueWaits(std::vector<Wait>& waits);

  Clock& _clock;
  MakeCurrent<Clock> _current_clock;
  MakeCurrent<Random> _current_random;
  Random _random_for_looks{1};
  MakeCurrent<FrameLoop> _current_loop;
  std::shared_ptr<MainThread> _main_thread;
  std::shared_ptr<Executor> _previous_executor;

  std::array<Phase, static_cast<std::size_t>(FramePhase::Count)> _phases;
  Seconds _fixed_step{1.0 / 60};
  Seconds _fixed_time{0};
  bool _is_closing = false;
};

}  // namespace Engine
