#include "engine/runtime/clock.h"

namespace Engine {

using std::chrono::duration_cast;
using std::chrono::nanoseconds;

std::atomic<Clock*> Clock::current = nullptr;

Clock& Clock::Current() {
  static SystemClock system;
  Clock* clock = current;
  return clock ? *clock : system;
}

void Clock::BeginFrame() {
  const Seconds now = RealTime();
  _delta = now - _unscaled_time;
  _unscaled_time = now;
  _time += _delta * _time_scale;
  ++_frame_count;
}

Seconds SystemClock::RealTime() const {
  return std::chrono::steady_clock::now() - _start;
}

UtcTime SystemClock::UtcNow() const {
  return std::chrono::floor<UtcTime::duration>(std::chrono::system_clock::now());
}

SteppedClock::SteppedClock(UtcTime start) : _start(start) {}

Seconds SteppedClock::RealTime() const {
  return nanoseconds{_passed_nanoseconds};
}

UtcTime SteppedClock::UtcNow() const {
  return _start + duration_cast<UtcTime::duration>(nanoseconds{_passed_nanoseconds});
}

void SteppedClock::Advance(Seconds step) {
  _passed_nanoseconds += std::chrono::round<nanoseconds>(step).count();
}

std::int64_t UnixMilliseconds(UtcTime time) {
  return std::chrono::floor<std::chrono::milliseconds>(time.time_since_epoch()).count();
}

}  // namespace Engine
