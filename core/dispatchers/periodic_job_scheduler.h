#pragma once

#include <memory>
#include <optional>

#include "core/dispatchers/heart_beat.h"
#include "engine/runtime/listeners.h"

namespace Qorvel::Core::Util {

enum class PeriodicJobSchedulerState { Stopped, Running };

/// Calls its listeners once every interval, at the first beat after it is due. When there were no
/// beats for several intervals, the listeners are called once, not several times.
class PeriodicJobScheduler {
 public:
  static constexpr Engine::Seconds DefaultInterval{60};

  /// It can't be started without a heartbeat, or when the interval is 0 or less.
  explicit PeriodicJobScheduler(std::shared_ptr<IHeartBeat> heart_beat,
                                Engine::Seconds interval = DefaultInterval);

  /// Without a delay, the first call comes with the next beat. Returns false when it is already
  /// running.
  bool Start(std::optional<Engine::Seconds> initial_delay = {});
  /// Returns false when it isn't running.
  bool Stop();

  Engine::Seconds Interval() const { return _interval; }
  /// Counts from the next beat on.
  void SetInterval(Engine::Seconds interval);
  PeriodicJobSchedulerState State() const { return _state; }

  Engine::Handle OnUpdate(Action listener) { return _listeners.Add(std::move(listener)); }

 private:
  void Beat();

  const std::shared_ptr<IHeartBeat> _heart_beat;
  Engine::Seconds _interval;
  PeriodicJobSchedulerState _state = PeriodicJobSchedulerState::Stopped;
  Engine::Seconds _last_run;  // in real time, which the player can't change
  Engine::Listeners<> _listeners;
  Engine::Handle _beats;
};

}  // namespace Qorvel::Core::Util
