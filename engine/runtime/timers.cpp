/*
 * Keeps timers in an unsorted list under one mutex and looks for the earliest whenever it is
 * needed. `RunAll` rings what is due through `RunNext` and then sleeps until the next due time, an
 * earlier one being added, or a stop request. Times count from the `start` given to `RunAll`.
 * Actions run without the mutex, so they may add and end timers themselves.
 */
#include "engine/runtime/timers.h"

#include <algorithm>
#include <utility>

#include "engine/runtime/console.h"

namespace Engine {

Handle Timers::Add(Time due, Time period, std::function<void()> action) {
  const std::scoped_lock lock(_mutex);
  auto timer = std::make_shared<Timer>();
  timer->id = ++_last_id;
  timer->due = due;
  timer->period = period;
  timer->action = std::move(action);
  _timers.push_back(std::move(timer));
  _changed.notify_all();
  return Handle(weak_from_this(), _last_id);
}

Timers::List::const_iterator Timers::Next() const {
  // Timers due at the same time ring in the order in which they were added, as ids only grow.
  return std::ranges::min_element(
      _timers, {}, [](const auto& timer) { return std::pair(timer->due, timer->id); });
}

Timers::Time Timers::NextDue() const {
  const std::scoped_lock lock(_mutex);
  return DueOf(Next());
}

Timers::Time Timers::DueOf(List::const_iterator timer) const {
  // With an empty list `Next` gives the end, which must not be dereferenced.
  return timer == _timers.end() ? Never : (*timer)->due;
}

bool Timers::RunNext(Time now) {
  std::shared_ptr<Timer> timer;
  {
    const std::scoped_lock lock(_mutex);
    const auto next = Next();
    if (DueOf(next) > now) return false;
    // With due time 10 and period 5, a timer reached at 27 moves to max(15, 27) = 27: it rings
    // once more right away, and then at 32.
    timer = *next;
    // A late timer doesn't catch up on missed periods. A timer that rings once stays in the list
    // while it runs, so that it can be ended.
    timer->due = timer->period == Never ? Never : std::max(timer->due + timer->period, now);
  }
  if (const RunningCalls::Scope call{timer->calls}) RunGuarded(timer->action);
  if (timer->period == Never) {
    const std::scoped_lock lock(_mutex);
    // Finds nothing when the handle was ended during the action, which is fine.
    std::erase(_timers, timer);
  }
  return true;
}

void Timers::RunAll(std::chrono::steady_clock::time_point start, const std::stop_token& stop) {
  while (!stop.stop_requested()) {
    if (RunNext(std::chrono::steady_clock::now() - start)) continue;
    std::unique_lock lock(_mutex);
    // Read under the lock that the wait releases, so a timer added after this is noticed by
    // `has_changed`.
    const Time due = DueOf(Next());
    const auto has_changed = [&] { return DueOf(Next()) != due; };
    if (due == Never) {
      _changed.wait(lock, stop, has_changed);
    } else {
      _changed.wait_until(lock, stop, start + due, has_changed);
    }
  }
}

void Timers::EndHandle(std::uint64_t id) {
  std::shared_ptr<Timer> ended;
  {
    const std::scoped_lock lock(_mutex);
    const auto found = std::ranges::find(_timers, id, &Timer::id);
    if (found == _timers.end()) return;
    ended = *found;
    _timers.erase(found);
  }
  // Called after the mutex is released: it may wait for a running action, which may need the mutex
  // to finish.
  ended->calls.End();
}

}  // namespace Engine
