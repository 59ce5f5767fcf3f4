#include "core/dispatchers/periodic_job_scheduler.h"

#include "core/results/preconditions.h"

namespace Qorvel::Core::Util {

using ErrorHandling::Preconditions;

using Engine::Seconds;

PeriodicJobScheduler::PeriodicJobScheduler(std::shared_ptr<IHeartBeat> heart_beat, Seconds interval)
    : _heart_beat(std::move(heart_beat)), _interval(interval) {}

bool PeriodicJobScheduler::Start(std::optional<Seconds> initial_delay) {
  if (!Preconditions::True(_heart_beat != nullptr, "heartBeat") ||
      !Preconditions::True(_interval > Seconds{0}, "settings.Interval > TimeSpan.Zero") ||
      _state == PeriodicJobSchedulerState::Running) {
    return false;
  }
  _last_run = Engine::Clock::Current().RealTime() + initial_delay.value_or(Seconds{0}) - _interval;
  _beats = _heart_beat->OnHeartBeat([this] { Beat(); });
  _state = PeriodicJobSchedulerState::Running;
  return true;
}

bool PeriodicJobScheduler::Stop() {
  if (_state == PeriodicJobSchedulerState::Stopped) return false;
  _beats.End();
  _state = PeriodicJobSchedulerState::Stopped;
  return true;
}

void PeriodicJobScheduler::SetInterval(Seconds interval) {
  if (Preconditions::True(interval > Seconds{0}, "value > TimeSpan.Zero")) {
    _interval = interval;
  }
}

void PeriodicJobScheduler::Beat() {
  const Seconds now = Engine::Clock::Current().RealTime();
  if (now - _last_run < _interval) return;
  _last_run = now;
  _listeners.Call();
}

}  // namespace Qorvel::Core::Util
