#pragma once

#include "core/dispatchers/action.h"
#include "engine/runtime/clock.h"

namespace Qorvel::Core::Util {

/// Runs an action once, after a delay. The timer belongs to whoever started it and ends with it.
class ITimer {
 public:
  virtual ~ITimer() = default;

  virtual void Cancel() = 0;
  /// Runs the action once, `delay` from now, however long the old delay had left.
  virtual void RestartWithTime(Engine::Seconds delay) = 0;
};

/// Measures real time. Its action runs on the clock's thread, so it should only pass its work on to
/// a dispatcher.
class ThreadedTimer final : public ITimer {
 public:
  ThreadedTimer(Engine::Seconds delay, Action action);

  void Cancel() override;
  void RestartWithTime(Engine::Seconds delay) override;

 private:
  const Action _action;
  Engine::Handle _running;
};

}  // namespace Qorvel::Core::Util
