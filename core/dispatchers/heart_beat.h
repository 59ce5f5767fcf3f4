#pragma once

#include <utility>

#include "core/dispatchers/action.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/console.h"
#include "engine/runtime/shared_listeners.h"

namespace Qorvel::Core::Util {

/// Calls its listeners again and again: the pulse of batchers, schedulers and connection checks.
/// A listener that throws ends the beat: those after it are skipped this time.
class IHeartBeat {
 public:
  virtual ~IHeartBeat() = default;

  /// For any thread.
  Engine::Handle OnHeartBeat(Action listener) { return _listeners.Add(std::move(listener)); }

 protected:
  /// One beat. Copies keep the listeners alive, so that a beat under way may outlive its heart.
  Action Beat() const {
    return [listeners = _listeners] { listeners.Call(); };
  }

 private:
  Engine::SharedListeners<> _listeners;
};

/// Beats when it is told to, which the main thread's dispatcher does once a frame.
class ManualHeartBeat final : public IHeartBeat {
 public:
  void Pump() { Engine::RunGuarded(_beat); }

 private:
  const Action _beat = Beat();
};

/// Beats at once and then every `period`, wherever `invoke` runs the beat that it is given.
class TimerHeartBeat final : public IHeartBeat {
 public:
  TimerHeartBeat(Engine::Seconds period, std::function<void(const Action& beat)> invoke);

 private:
  const Engine::Handle _timer;
};

}  // namespace Qorvel::Core::Util
