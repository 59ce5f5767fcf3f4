#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <stop_token>
#include <vector>

#include "engine/runtime/lifetime.h"
#include "engine/runtime/running_calls.h"

namespace Engine {

/// The timers of a clock. For any thread.
class Timers final : public HandleOwner, public std::enable_shared_from_this<Timers> {
 public:
  using Time = std::chrono::nanoseconds;  // since the clock's start
  static constexpr Time Never = Time::max();

  /// `period` is `Never` for an action that happens once.
  Handle Add(Time due, Time period, std::function<void()> action);

  /// When the next action is due; `Never` when there is none.
  Time NextDue() const;
  /// Runs the next action if it is due at `now`, and says whether it was.
  bool RunNext(Time now);
  /// Runs every action at its time, until `stop` is asked for.
  void RunAll(std::chrono::steady_clock::time_point start, const std::stop_token& stop);

  /// Waits until the action isn't running any more, unless it is called by the action itself.
  void EndHandle(std::uint64_t id) override;

 private:
  struct Timer {
    std::uint64_t id;
    Time due;
    Time period;
    std::function<void()> action;
    RunningCalls calls;
  };
  using List = std::vector<std::shared_ptr<Timer>>;

  List::const_iterator Next() const;
  Time DueOf(List::const_iterator timer) const;

  mutable std::mutex _mutex;
  std::condition_variable_any _changed;
  List _timers;
  std::uint64_t _last_id = 0;
};

}  // namespace Engine
