/*
 * Implements the clocks and the formatting of times. Timers are kept by due time, counted in
 * nanoseconds of `RealTime`; the system's clock runs them on its own thread, the stepped one
 * inside `Advance`.
 */
#include "engine/runtime/clock.h"

#include <algorithm>
#include <array>
#include <ctime>
#include <utility>

namespace Engine {

using std::chrono::duration_cast;
using std::chrono::nanoseconds;
using std::chrono::round;

Clock& Clock::Current() {
  static SystemClock system;
  Clock* clock = current<Clock>;
  return clock ? *clock : system;
}

Handle Clock::After(Seconds delay, std::function<void()> action) {
  // A delay too long for the nanosecond count is cut to `Never`, since rounding it would overflow.
  const Seconds due = RealTime() + delay;
  return _timers->Add(due < Timers::Never ? round<nanoseconds>(due) : Timers::Never, Timers::Never,
                      std::move(action));
}

Handle Clock::Every(Seconds period, std::function<void()> action) {
  return _timers->Add(round<nanoseconds>(RealTime()), round<nanoseconds>(period),
                      std::move(action));
}

void Clock::BeginFrame() {
  // If the pause began at 10 s and ended at 70 s, `LeaveOutPause` sets 60 s; a frame at 70.02 s
  // then gets the time 10.02 s and a delta of 0.02 s.
  const Seconds now = RealTime() - _left_out;
  _delta = now - _time;
  _time = now;
  ++_frame_count;
}

SystemClock::SystemClock()
    : _timer_thread([this](const std::stop_token& stop) { _timers->RunAll(_start, stop); }) {}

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
  return _start.load() + duration_cast<UtcTime::duration>(nanoseconds{_passed_nanoseconds});
}

void SteppedClock::SetUtcNow(UtcTime now) {
  // Started at 12:00 and ten minutes on, setting 15:00 moves the start to 14:50.
  _start = _start.load() + (now - UtcNow());
}

void SteppedClock::Advance(Seconds step) {
  const auto end = nanoseconds{_passed_nanoseconds} + round<nanoseconds>(step);
  // Asks anew each round, as an action may add timers. With `After` 1 s and a step of 2.5 s, the
  // action sees 1 s; if it asks for 1 s more, that runs at 2 s in the same call.
  for (auto due = _timers->NextDue(); due <= end; due = _timers->NextDue()) {
    // An overdue timer must not turn time back.
    _passed_nanoseconds = std::max(due.count(), _passed_nanoseconds.load());
    _timers->RunNext(due);
  }
  _passed_nanoseconds = end.count();
}

std::int64_t UnixMilliseconds(UtcTime time) {
  return std::chrono::floor<std::chrono::milliseconds>(time.time_since_epoch()).count();
}

std::string TimeText(UtcTime time, const char* format) {
  const std::time_t seconds =
      std::chrono::floor<std::chrono::seconds>(time).time_since_epoch().count();
  std::tm parts{};
  std::array<char, 64> text;
  // A text that doesn't fit into the 64 characters comes out empty.
  return {text.data(), std::strftime(text.data(), text.size(), format, gmtime_r(&seconds, &parts))};
}

}  // namespace Engine
