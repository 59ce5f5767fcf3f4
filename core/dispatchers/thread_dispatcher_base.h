#pragma once

#include <atomic>
#include <memory>

#include "core/dispatchers/action.h"
#include "core/dispatchers/heart_beat.h"
#include "core/dispatchers/timer.h"
#include "core/results/preconditions.h"

namespace Qorvel::Core::Util {

/// Runs actions on its own thread. `Invoke` may be called from any thread. When it is called on the
/// dispatcher's own thread, the action runs at once, before those that are queued. After `Dispose`,
/// every operation does nothing.
class ThreadDispatcherBase {
 public:
  virtual ~ThreadDispatcherBase() = default;

  virtual void Invoke(Action action) = 0;
  /// Runs `action` on the dispatcher's thread after `delay`, as long as the timer is kept.
  virtual std::unique_ptr<ITimer> StartTimer(Engine::Seconds delay, Action action) = 0;
  /// Beats on the dispatcher's thread.
  virtual std::shared_ptr<IHeartBeat> GenerateHeartBeat() = 0;

  virtual void Dispose() { _is_disposed = true; }
  bool IsDisposed() const { return _is_disposed; }

 protected:
  /// For dispatchers that don't run once a frame.
  static constexpr Engine::Seconds TimerHeartBeatPeriod{0.1};

  bool IsUsable() const { return ErrorHandling::Preconditions::False(_is_disposed, "disposed"); }

 private:
  std::atomic<bool> _is_disposed = false;
};

}  // namespace Qorvel::Core::Util
