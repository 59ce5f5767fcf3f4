#pragma once

#include <memory>
#include <optional>

#include "core/dispatchers/heart_beat.h"
#include "engine/runtime/listeners.h"

namespace Qorvel::Core::Util {

enum class PeriodicJobSchedulerState { Stopped, Running };

/// Calls its listeners once every interval, on the first beat at or after the due time. Intervals
/// that passed while the heart was silent give one call, not one each.
class PeriodicJobScheduler {
 public:
  static constexpr Engine::Seconds DefaultInterval{60};

  /// Without a heartbeat, or with an interval that isn't longer than nothing, it can't be started.
  explicit PeriodicJobScheduler(std::shared_ptr<IHeartBeat> heart_beat,
                                Engine::Seconds interval = DefaultInterval);

  /// Without a delay the first call comes with the next beat. False when it is running already.
  bool Start(std::optional<Engine::Seconds> initial_delay = {});
  /// False when it isn't running.
  bool Stop();

  Engine::Seconds Interval() const { return _interval; }
  /// Holds from the next beat on.
  void SetInterval(Engine::Seconds interval);
  PeriodicJobSchedulerState State() const { return _state; }

  Engine::Handle OnUpdate(Action listener) { return _listeners.Add(std::move(listener)); }

 private:
  void Beat();

  const std::shared_ptr<IHeartBeat> _heart_beat;
  Engine::Seconds _interval;
  PeriodicJobSchedulerState _state = PeriodicJobSchedulerState::Stopped;
  Engine::UtcTime _last_run;
  Engine::Listeners<> _listeners;
  Engine::Handle _beats;
};

}  // namespace Qorvel::Core::Util
