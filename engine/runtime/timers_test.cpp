/*
 * These tests drive timers through the clocks that own them. A stepped clock stands still until it
 * is told to advance, then runs what falls due on the way, so order and times can be checked
 * exactly. The system clock runs its actions by itself, so that test shares its counters under a
 * mutex.
 */
#include "engine/runtime/timers.h"

#include <condition_variable>
#include <gtest/gtest.h>
#include <string>

#include "engine/runtime/clock.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

TEST(Timers, RunAtTheirTimeWhileASteppedClockPassesIt) {
  SteppedClock clock;
  std::string heard;
  const auto note = [&](char letter) {
    return [&, letter] { heard += letter + std::to_string(clock.RealTime() / 100ms).substr(0, 1); };
  };
  Lifetime timers;
  timers += clock.After(300ms, note('c'));
  timers += clock.After(200ms, note('b'));
  timers += clock.Every(200ms, note('e'));
  auto ended = clock.After(100ms, note('x'));
  ended.End();
  EXPECT_EQ(heard, "");
  clock.Advance(450ms);
  // The repeating timer first rings at 0, but not before the clock advances. At 200 ms `b`
  // precedes `e`, which was added later; the next `e` would come at 600 ms, beyond 450.
  EXPECT_EQ(heard, "e0b2e2c3e4");
}

TEST(Timers, AnActionMayStartTheNextAndEndItself) {
  SteppedClock clock;
  int rings = 0;
  Handle next;
  std::function<void()> ring = [&] {
    // Assigning `next` ends the handle of the very action that is running, which must not wait for
    // itself. 1000 rings a second apart fit into the hour.
    if (++rings < 1000) next = clock.After(1s, ring);
  };
  next = clock.After(1s, ring);
  clock.Advance(1h);
  EXPECT_EQ(rings, 1000);
}

TEST(Timers, ADelayBeyondAllTimeNeverEnds) {
  SteppedClock clock;
  // 1e30 seconds don't fit into 64-bit nanoseconds, which end after about 292 years.
  const auto endless = clock.After(Seconds{1e30}, [] { ADD_FAILURE(); });
  clock.Advance(24h);
}

TEST(Timers, AnActionThatThrowsStopsNoOthers) {
  SteppedClock clock;
  bool has_rung = false;
  Lifetime timers;
  timers += clock.After(1s, [] { throw std::runtime_error("broken"); });
  timers += clock.After(1s, [&] { has_rung = true; });
  clock.Advance(1s);
  EXPECT_TRUE(has_rung);
}

TEST(Timers, RunByThemselvesOnTheSystemClock) {
  SystemClock clock;
  std::mutex mutex;
  std::condition_variable changed;
  int beats = 0;
  bool has_rung = false;
  Lifetime timers;
  timers += clock.After(1h, [] { ADD_FAILURE(); });
  timers += clock.Every(1ms, [&] {
    const std::scoped_lock lock(mutex);
    ++beats;
    changed.notify_all();
  });
  timers += clock.After(2ms, [&] {
    const std::scoped_lock lock(mutex);
    has_rung = true;
    changed.notify_all();
  });
  std::unique_lock lock(mutex);
  EXPECT_TRUE(changed.wait_for(lock, 10s, [&] { return beats >= 3 && has_rung; }));
  // Ending a timer waits for its running action, which may itself be waiting for this mutex.
  lock.unlock();
}

}  // namespace
}  // namespace Engine
