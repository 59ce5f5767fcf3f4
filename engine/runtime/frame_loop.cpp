#include "engine/runtime/frame_loop.h"

#include <atomic>
#include <mutex>
#include <utility>

namespace Engine {

/// Collects routines that other threads continue, until it is their turn in the frame.
class FrameLoop::MainThread final : public Executor {
 public:
  void Resume(std::coroutine_handle<> routine) override {
    {
      const std::scoped_lock lock(_mutex);
      if (_is_open) {
        _arrived.push_back(routine);
        return;
      }
    }
    routine.resume();  // there is no main thread any more, and the routine has to end somewhere
  }

  bool IsClosed() const override { return !_is_open; }

  void RunArrived() {
    {
      const std::scoped_lock lock(_mutex);
      std::swap(_arrived, _running);
    }
    for (const auto routine : _running) routine.resume();
    _running.clear();
  }

  void Close() {
    {
      const std::scoped_lock lock(_mutex);
      _is_open = false;
    }
    RunArrived();
  }

 private:
  std::mutex _mutex;
  std::atomic<bool> _is_open = true;
  std::vector<std::coroutine_handle<>> _arrived;
  std::vector<std::coroutine_handle<>> _running;
};

std::shared_ptr<Executor> FrameLoop::Thread() const {
  return _main_thread;
}

FrameLoop::FrameLoop(Clock& clock, Random& random)
    : _clock(clock),
      _current_clock(clock),
      _current_random(random),
      _current_loop(*this),
      _main_thread(std::make_shared<MainThread>()),
      _previous_executor(std::exchange(Executor::Current(), _main_thread)) {}

FrameLoop::~FrameLoop() {
  _is_closing = true;
  _main_thread->Close();
  for (auto& phase : _phases) {
    // Destroying the last source of a task cancels the task.
    auto waits = std::exchange(phase.waits, {});
  }
  Executor::Current() = _previous_executor;
}

void FrameLoop::RunFrame() {
  _clock.BeginFrame();
  Run(FramePhase::FirstFrame);
  RunFixedSteps();
  Run(FramePhase::Dispatch);
  Run(FramePhase::Update);
  _main_thread->RunArrived();
  Run(FramePhase::Routines);
  Run(FramePhase::Tweens);
  Run(FramePhase::LateUpdate);
  Run(FramePhase::Layout);
  Run(FramePhase::Draw);
  Run(FramePhase::EndOfFrame);
  Run(FramePhase::Destruction);
}

void FrameLoop::RunFixedSteps() {
  // Allows for rounding errors, so that frames and steps of the same length stay in step.
  constexpr Seconds Rounding{1e-6};
  while (_fixed_time + _fixed_step <= _clock.Time() + Rounding) {
    _fixed_time += _fixed_step;
    Run(FramePhase::FixedStep);
  }
}

void FrameLoop::Run(FramePhase phase) {
  auto& [steps, waits] = _phases[static_cast<std::size_t>(phase)];
  steps.Call();
  if (!waits.empty()) EndDueWaits(waits);
}

void FrameLoop::EndDueWaits(std::vector<Wait>& waits) {
  // Routines that continue here may add new waits. Those are for a later frame.
  const std::size_t count = waits.size();
  std::size_t kept = 0;
  for (std::size_t i = 0; i < count; ++i) {
    Wait wait = std::move(waits[i]);
    try {
      if (wait.cancel.stop_requested() || wait.source.IsPointless()) {
        wait.source.SetCancelled();
      } else if (wait.is_due()) {
        wait.source.SetResult();
      } else {
        waits[kept++] = std::move(wait);
      }
    } catch (...) {
      wait.source.SetError(std::current_exception());
    }
  }
  waits.erase(waits.begin() + static_cast<std::ptrdiff_t>(kept),
              waits.begin() + static_cast<std::ptrdiff_t>(count));
}

Handle FrameLoop::On(FramePhase phase, std::function<void()> step) {
  return _phases[static_cast<std::size_t>(phase)].steps.Add(std::move(step));
}

Task<> FrameLoop::When(FramePhase phase, std::function<bool()> is_due, std::stop_token cancel) {
  if (_is_closing) throw TaskCancelled();
  auto& waits = _phases[static_cast<std::size_t>(phase)].waits;
  return waits.emplace_back(std::move(is_due), std::move(cancel)).source.Task();
}

}  // namespace Engine
