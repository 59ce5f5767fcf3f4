#pragma once

#include <utility>

#include "core/dispatchers/action.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/shared_listeners.h"

namespace Qorvel::Core::Util {

/// Calls its listeners again and again. Batchers, schedulers and connection checks run on it.
class IHeartBeat {
 public:
  virtual ~IHeartBeat() = default;

  /// For any thread.
  Engine::Handle OnHeartBeat(Action listener) { return _listeners.Add(std::move(listener)); }

 protected:
  /// A function that makes one beat. It keeps the listeners alive, so a beat may still be running
  /// when the heart is destroyed.
  Action Beat() const {
    return [listeners = _listeners] { listeners.Call(); };
  }

 private:
  Engine::SharedListeners<> _listeners;
};

/// Beats when it is told to, which the main thread's dispatcher does once a frame.
class ManualHeartBeat final : public IHeartBeat {
 public:
  void Pump() { _beat(); }

 private:
  const Action _beat = Beat();
};

/// Beats at once, and then every `period`. `invoke` decides on which thread.
class TimerHeartBeat final : public IHeartBeat {
 public:
  TimerHeartBeat(Engine::Seconds period, std::function<void(const Action& beat)> invoke);

 private:
  const Engine::Handle _timer;
};

}  // namespace Qorvel::Core::Util
