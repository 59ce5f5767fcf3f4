/*
 * Puts dispatchers, delays, the task lock and the retry helper under contention, with the same
 * work on four threads in each test. Counters are plain integers where the code under test should
 * itself keep their changes apart, so an overlap shows up as a lost count or a reported race.
 */
#include <gtest/gtest.h>
#include <thread>

#include "core/dispatchers/engine_thread_dispatcher.h"
#include "core/dispatchers/single_thread_dispatcher.h"
#include "core/results/result.h"
#include "core/tasks/retry_helper.h"
#include "core/tasks/task_timeouts.h"
#include "engine/runtime/workers.h"
#include "testing/stepped_loop.h"

// What several threads do at once, on the system's clock. The thread sanitizer says whether it is
// safe. Some numbers have no lock on purpose.

namespace Qorvel::Core {
namespace {

using namespace std::chrono_literals;
using Engine::Task;

// Each `std::jthread` joins when the vector is destroyed, so this returns only after all four have
// finished. What `work` captures by reference is shared between them.
void OnFourThreads(const std::function<void()>& work) {
  std::vector<std::jthread> threads;
  for (int i = 0; i < 4; ++i) threads.emplace_back(work);
}

TEST(UnderLoad, DispatchersGoWhileTheirTimersRingAndHeartsBeat) {
  const Engine::Workers workers(3);
  OnFourThreads([] {
    for (int round = 0; round < 200; ++round) {
      int actions = 0;
      // Declared outside the inner block, so the timer and the heartbeat outlive their dispatcher.
      std::unique_ptr<Util::ITimer> timer;
      std::shared_ptr<Util::IHeartBeat> heart;
      {
        Util::SingleThreadDispatcher dispatcher;
        const auto count = [&] { ++actions; };
        timer = dispatcher.StartTimer(50us, count);
        heart = dispatcher.GenerateHeartBeat();
        const auto listener = heart->OnHeartBeat(count);
        for (int i = 0; i < 10; ++i) dispatcher.Invoke(count);
        // Even rounds give the timer time to ring; odd rounds end the dispatcher straight after
        // the calls.
        if (round % 2 == 0) std::this_thread::sleep_for(50us);
      }
      // The ten invoked actions must have run by the time the dispatcher is gone. Timer and
      // heartbeat may add more, so there is no exact number.
      EXPECT_GE(actions, 10);
    }
  });
}

TEST(UnderLoad, TheMainThreadRunsAllThatOthersQueueUntilItEndsItsDispatcher) {
  Testing::SteppedLoop main;
  EngineUtil::EngineThreadDispatcher dispatcher;
  int heard = 0;
  std::atomic<bool> are_done = false;
  std::jthread others([&] {
    OnFourThreads([&] {
      for (int i = 0; i < 5000; ++i) dispatcher.Invoke([&] { ++heard; });
    });
    // Set after the four threads were joined, so everything is queued by then.
    are_done = true;
  });
  while (!are_done) main.Frame();
  // Runs what was queued between the last frame and the flag: 4 * 5000 actions in all.
  main.Frame();
  EXPECT_EQ(heard, 20'000);

  others = std::jthread([&] {
    OnFourThreads([&] {
      for (int i = 0; i < 2000; ++i) {
        dispatcher.Invoke([&] { ++heard; });
        const auto timer = dispatcher.StartTimer(1us, [&] { ++heard; });
      }
    });
  });
  // The threads may still be queueing when the dispatcher is disposed, so the count is no longer
  // checked. `others` is declared last and therefore joined before the things it uses are
  // destroyed.
  main.Frame();
  dispatcher.Dispose();
}

TEST(UnderLoad, ADelayEndsOnceHoweverCloseItsCancellationComes) {
  OnFourThreads([] {
    for (int round = 0; round < 500; ++round) {
      std::stop_source cancel;
      const auto delay = Tasks::TaskUtil::Delay(20us, {}, cancel.get_token());
      // Sleeping as long as the delay lets timer and cancellation meet. Either may win.
      if (round % 2 == 0) std::this_thread::sleep_for(20us);
      cancel.request_stop();
      Tasks::QTaskExtensions::SafeWait(delay, 10s);
      EXPECT_TRUE(delay.IsCompleted());
    }
  });
}

TEST(UnderLoad, SectionsOfALockNeverOverlap) {
  Engine::Workers workers(4);
  Tasks::TaskLock lock;
  int sections = 0;
  OnFourThreads([&] {
    Task<> last = Task<>::Done();
    for (int i = 0; i < 2000; ++i) {
      last = lock.Lock([&]() -> Task<> {
        // Reading before the wait and writing after it makes an overlap visible: two sections that
        // both read 5 would both write 6.
        const int before = sections;
        co_await workers.Run([] {});
        sections = before + 1;
      });
    }
    // Sections run in the order they were added, so the end of this thread's last one covers its
    // earlier ones.
    Tasks::QTaskExtensions::SafeWait(last, 60s);
  });
  EXPECT_EQ(sections, 8000);
}

TEST(UnderLoad, RetriesAreForcedFromOutside) {
  using Answer = Util::Result<std::string>;
  int attempts = 0;
  Tasks::RetryHelper<Answer> helper(
      [&] { return Task<Answer>::Done(++attempts < 200 ? Util::Fail("no") : Answer::Success()); },
      {.InitialDelay = 1h, .MaxRetryDelay = 1h});
  // Each of the 199 waits would last an hour, so the test ends only if all are cut short. Forcing
  // the same wait twice changes nothing.
  const auto outcome = helper.RunTask();
  OnFourThreads([&] {
    while (!outcome.IsCompleted()) helper.ForceRetryNow();
  });
  EXPECT_EQ(attempts, 200);
}

}  // namespace
}  // namespace Qorvel::Core
