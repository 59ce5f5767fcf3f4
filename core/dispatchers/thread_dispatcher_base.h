#pragma once

#include <atomic>
#include <memory>

#include "core/dispatchers/action.h"
#include "core/dispatchers/heart_beat.h"
#include "core/dispatchers/timer.h"
#include "core/results/preconditions.h"

namespace Qorvel::Core::Util {

/// Runs actions on a thread of its own choice. `Invoke` may be called from any thread; on the
/// dispatcher's own thread the action runs at once, ahead of what is queued. After `Dispose` every
/// operation does nothing.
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
  /// How often the heartbeats of dispatchers beat that have no frames to follow.
  static constexpr Engine::Seconds TimerHeartBeatPeriod{0.1};

  bool IsUsable() const { return ErrorHandling::Preconditions::False(_is_disposed, "disposed"); }

 private:
  std::atomic<bool> _is_disposed = false;
};

}  // namespace Qorvel::Core::Util
