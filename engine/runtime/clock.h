#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <thread>

#include "engine/runtime/current.h"
#include "engine/runtime/lifetime.h"
#include "engine/runtime/timers.h"

namespace Engine {

using Seconds = std::chrono::duration<double>;
using UtcTime = std::chrono::sys_time<std::chrono::microseconds>;

/// The program's one source of time. `RealTime` and `UtcNow` go on by themselves and are for any
/// thread; the frame's times stand still during a frame and belong to the main thread.
class Clock {
 public:
  /// The clock of the running program (or test); the system's own until one is made current.
  static Clock& Current();

  virtual ~Clock() = default;

  /// Since the program started.
  virtual Seconds RealTime() const = 0;
  virtual UtcTime UtcNow() const = 0;

  /// Calls `action` when `delay` has passed in real time, unless the handle ends it before. Actions
  /// run one after another on a thread of the clock: hand what takes long to the `Workers`.
  Handle After(Seconds delay, std::function<void()> action);
  /// Calls `action` at once and then every `period`.
  Handle Every(Seconds period, std::function<void()> action);

  /// Game time: real time without the pauses in the background.
  Seconds Time() const { return _time; }
  Seconds DeltaTime() const { return _delta; }
  std::int64_t FrameCount() const { return _frame_count; }

  /// Moves the frame's times up to now.
  void BeginFrame();
  /// Call this after the program was in the background: the frame's times go on as if the pause
  /// hadn't happened.
  void LeaveOutPause() { _left_out = RealTime() - _time; }

 protected:
  const std::shared_ptr<Timers> _timers = std::make_shared<Timers>();

 private:
  Seconds _time{0};
  Seconds _left_out{0};
  Seconds _delta{0};
  std::int64_t _frame_count = 0;
};

/// Time as it passes outside.
class SystemClock final : public Clock {
 public:
  SystemClock();

  Seconds RealTime() const override;
  UtcTime UtcNow() const override;

 private:
  const std::chrono::steady_clock::time_point _start = std::chrono::steady_clock::now();
  const std::jthread _timer_thread;
};

/// A clock that moves only when it is told to: for tests, and for scripted runs that have to look
/// the same every time.
class SteppedClock final : public Clock {
 public:
  explicit SteppedClock(UtcTime start = std::chrono::sys_days{std::chrono::January / 1 / 2026});

  Seconds RealTime() const override;
  UtcTime UtcNow() const override;

  /// Timers that become due on the way run at their time, inside this call.
  void Advance(Seconds step);
  /// As when the player sets the device's clock. Real time goes on as before.
  void SetUtcNow(UtcTime now);

 private:
  std::atomic<UtcTime> _start;
  std::atomic<std::int64_t> _passed_nanoseconds = 0;
};

std::int64_t UnixMilliseconds(UtcTime time);
/// The date and the time of day as `strftime` writes them, in UTC.
std::string TimeText(UtcTime time, const char* format);

}  // namespace Engine
