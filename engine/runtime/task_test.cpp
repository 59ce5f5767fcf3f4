/*
 * Checks tasks from the outside: sources end them, routines and `Then` wait for them, and the
 * outcome is compared. Apart from the contention test everything runs on one thread, so a wait is
 * over by the time the call that ends it returns, and the tests can look at the result at once.
 */
#include "engine/runtime/task.h"

#include <gtest/gtest.h>
#include <stdexcept>
#include <string>
#include <thread>

namespace Engine {
namespace {

// Keeps the number of living copies in the test's own variable. An object destroyed twice would
// push it too low.
struct Counted {
  explicit Counted(int& alive_) : alive(&alive_) { ++*alive; }
  Counted(const Counted& other) : alive(other.alive) { ++*alive; }
  ~Counted() { --*alive; }
  int* alive;
};

Task<int> Doubled(Task<int> task) {
  co_return 2 * co_await task;
}

TEST(Task, FirstOutcomeIsFinal) {
  TaskCompletionSource<int> source;
  const auto task = source.Task();
  EXPECT_EQ(task.Status(), TaskStatus::Running);
  EXPECT_TRUE(source.SetResult(1));
  EXPECT_FALSE(source.SetResult(2));
  EXPECT_FALSE(source.SetCancelled());
  EXPECT_EQ(task.Result(), 1);
}

TEST(Task, RoutineGoesOnInsideTheCallThatEndsItsWait) {
  TaskCompletionSource<int> source;
  const auto doubled = Doubled(source.Task());
  EXPECT_FALSE(doubled.IsCompleted());
  // Resumes `Doubled` before it returns, and 2 * 21 is there to read on the next line.
  source.SetResult(21);
  EXPECT_EQ(doubled.Result(), 42);
}

TEST(Task, FailureAndCancellationTravelThroughRoutines) {
  const auto failed = Doubled(Task<int>::Failed(std::runtime_error("broken")));
  EXPECT_THROW(failed.Result(), std::runtime_error);
  // The task has ended before the routine awaits it, so the routine runs to its end without
  // suspending.
  EXPECT_TRUE(Doubled(Task<int>::Cancelled()).IsCancelled());
}

TEST(Task, AbandonedSourceCancels) {
  std::optional<TaskCompletionSource<int>> source(std::in_place);
  std::optional<TaskCompletionSource<int>> copy = source;
  const auto doubled = Doubled(source->Task());
  // Two sources share the task, so this lowers their number from 2 to 1 and ends nothing. The
  // second reset brings it to 0 and cancels.
  source.reset();
  EXPECT_FALSE(doubled.IsCompleted());
  copy.reset();
  EXPECT_TRUE(doubled.IsCancelled());
}

TEST(Task, ContinuationsRunInOrder) {
  TaskCompletionSource<> source;
  std::string heard;
  for (const char* name : {"a", "b", "c"}) {
    source.Task().Then([&heard, name](const Task<>&) { heard += name; });
  }
  source.SetResult();
  // The task is over, so this one runs inside `Then` and comes after the three that waited.
  source.Task().Then([&](const Task<>&) { heard += "d"; });
  EXPECT_EQ(heard, "abcd");
}

TEST(Task, LongChainsDontGrowTheStack) {
  TaskCompletionSource<int> source;
  Task<int> last = source.Task();
  for (int i = 0; i < 200'000; ++i) {
    // Each routine holds the task before it in its parameter. Ending the source therefore sets off
    // 200,000 resumptions, and letting go of `last` as many destructions, one out of the other.
    last = [](Task<int> previous) -> Task<int> { co_return 1 + co_await previous; }(last);
  }
  source.SetResult(0);
  EXPECT_EQ(last.Result(), 200'000);
}

TEST(Task, TemporariesOfAnAwaitAreDestroyedOnce) {
  int alive = 0;
  TaskCompletionSource<> source;
  const auto use = [&](Counted, std::function<void()>) { return source.Task(); };
  const auto routine = [&]() -> Task<> {
    const Counted captured(alive);
    co_await use(Counted{alive}, [captured] {});
  }();
  // At least `captured` and the copy inside the function object live while the routine is
  // suspended.
  EXPECT_GE(alive, 2);
  source.SetResult();
  // `routine` still holds the ended task, so the count shows that locals and temporaries go when
  // the body ends, not with the frame.
  EXPECT_EQ(alive, 0);
}

TEST(Task, ResultThatCannotBeCopiedIsMovedOut) {
  const auto make = []() -> Task<std::unique_ptr<int>> { co_return std::make_unique<int>(5); };
  // `make()` is a temporary, so its awaiter takes the pointer out of the task instead of copying
  // it.
  const auto read = [&]() -> Task<int> { co_return *co_await make(); };
  EXPECT_EQ(read().Result(), 5);
}

TEST(Task, WhenAllWaitsForTheLastAndFailsAsTheFirstThatEnded) {
  const TaskCompletionSource<int> slow;
  const TaskCompletionSource<int> quick;
  const TaskCompletionSource<int> last;
  const auto all = WhenAll(slow.Task(), quick.Task(), last.Task());
  const auto list = WhenAll(std::vector{slow.Task(), quick.Task(), last.Task()});
  // Ends first although it is second in the list, so its exception is the one expected below. The
  // later failure and the cancellation must not replace it.
  quick.SetError(std::out_of_range("quick"));
  slow.SetError(std::runtime_error("slow"));
  EXPECT_FALSE(all.IsCompleted());
  last.SetCancelled();
  EXPECT_THROW(all.Result(), std::out_of_range);
  EXPECT_THROW(list.Result(), std::out_of_range);
}

TEST(Task, EndsOnceUnderContention) {
  for (int round = 0; round < 200; ++round) {
    TaskCompletionSource<int> source;
    std::atomic<int> heard = 0;
    std::atomic<int> wins = 0;
    std::vector<std::jthread> threads;
    for (int i = 0; i < 3; ++i) {
      threads.emplace_back([&, i] { wins += source.SetResult(i); });
      // May come before or after the end. Either way the function has to run exactly once.
      threads.emplace_back([&] { source.Task().Then([&](const Task<int>&) { ++heard; }); });
    }
    // Joins the threads, so that both counts are final.
    threads.clear();
    EXPECT_EQ(wins, 1);
    EXPECT_EQ(heard, 3);
  }
}

}  // namespace
}  // namespace Engine
