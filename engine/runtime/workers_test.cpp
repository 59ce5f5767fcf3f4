/*
 * Checks that workers run jobs on their own threads, hand back results and errors, and bring
 * routines home to the worker they began on. The last tests cover shutdown with work outstanding
 * and a pool without threads.
 */
#include "engine/runtime/workers.h"

#include <gtest/gtest.h>
#include <latch>
#include <numeric>
#include <set>

#include "testing/wait.h"

namespace Engine {
namespace {

using Testing::Wait;

TEST(Workers, RunWorkAsideAndGiveItsResult) {
  Workers workers;
  EXPECT_NE(Wait(workers.Run([] { return std::this_thread::get_id(); })),
            std::this_thread::get_id());
  EXPECT_THROW(Wait(workers.Run([] { throw std::runtime_error("broken"); })), std::runtime_error);
}

TEST(Workers, AreThereBeforeAnybodyMakesSomeAndAfterThoseHaveGone) {
  EXPECT_EQ(Wait(Workers::Current().Run([] { return 1; })), 1);
  {
    // While it lives, this pool is the current one; afterwards `Current()` has to find the usual
    // one again.
    const Workers workers;
  }
  EXPECT_EQ(Wait(Workers::Current().Run([] { return 2; })), 2);
}

TEST(Workers, SeveralWorkAtOnce) {
  Workers workers(3);
  // Each job blocks until three have arrived, so with fewer than three threads at work this would
  // never end.
  std::latch all_there(3);
  std::vector<Task<>> tasks;
  for (int i = 0; i < 3; ++i) tasks.push_back(workers.Run([&] { all_there.arrive_and_wait(); }));
  Wait(WhenAll(std::move(tasks)));
}

TEST(Workers, ARoutineComesBackToItsWorker) {
  Workers workers(3);
  TaskCompletionSource<std::set<std::thread::id>> threads;
  workers.Run([&] {
    // The routine outlives this lambda, so it takes what it needs as parameters instead of
    // captures.
    [](auto& result, Workers& others) -> Task<> {
      std::set<std::thread::id> seen;
      for (int i = 0; i < 100; ++i) {
        seen.insert(std::this_thread::get_id());
        co_await others.Run([] {});
      }
      result.SetResult(std::move(seen));
    }(threads, workers);
  });
  EXPECT_EQ(Wait(threads.Task()).size(), 1u);
}

TEST(Workers, FinishWhatTheyWereGivenBeforeTheyGo) {
  std::atomic<int> done = 0;
  Task<> stranded = Task<>::Done();
  TaskCompletionSource<> late;
  {
    Workers workers(2);
    for (int i = 0; i < 100; ++i) {
      // The inner job may be added while the pool is closing. The worker that ran the outer one
      // looks at the queue again before it ends, so none is lost.
      workers.Run([&] { workers.Run([&] { ++done; }); });
    }
    stranded = Wait(
        workers.Run([&] { return [](Task<> task) -> Task<> { co_await task; }(late.Task()); }));
  }
  EXPECT_EQ(done, 100);
  // The routine's worker has ended, so it is resumed right here, and is done when this call
  // returns.
  late.SetResult();
  EXPECT_TRUE(stranded.IsDone());
}

TEST(Workers, AreNotNeeded) {
  Workers nobody(0);
  const auto thread = nobody.Run([] { return std::this_thread::get_id(); });
  ASSERT_TRUE(thread.IsDone());
  EXPECT_EQ(thread.Result(), std::this_thread::get_id());
}

}  // namespace
}  // namespace Engine
