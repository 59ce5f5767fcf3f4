/*
 * Drives routines with a stepped loop, so that time and frames pass only where a test says so. A
 * routine started on the main thread takes its first step within `RunEngineCoroutine`, and the
 * counts expected below build on that. The fixture's `steps` is shared by the routines of a test
 * and shows how far they got.
 */
#include "core/routines/engine_task_util.h"

#include <gtest/gtest.h>
#include <stdexcept>
#include <thread>

#include "core/tasks/task_util.h"
#include "engine/runtime/waits.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Core::Tasks::EngineTaskUtil {
namespace {

using namespace std::chrono_literals;
using CustomCoroutines::Routine;
using Engine::Task;

class EngineTaskUtilTest : public testing::Test {
 protected:
  // Yields `last - 1` times: `Counting(2)` needs one frame to end, `Counting(3)` two. Each start
  // sets `steps` back to 1.
  Routine Counting(int last) {
    for (steps = 1; steps < last; ++steps) co_yield Engine::NextFrame();
  }
  Routine Breaking() {
    co_yield Counting(3);
    throw std::runtime_error("broken");
  }

  Testing::SteppedLoop main;
  int steps = 0;
};

TEST_F(EngineTaskUtilTest, ATaskEndsAsItsRoutineDoes) {
  const auto counting = RunEngineCoroutine(Counting(2));
  EXPECT_FALSE(counting.IsCompleted());
  main.Frame();
  EXPECT_TRUE(counting.IsDone());

  const auto breaking = RunEngineCoroutine(Breaking());
  // The child's two frames have to pass before `Breaking` goes on and throws, so the first one
  // leaves the task open.
  main.Frame();
  EXPECT_FALSE(breaking.IsCompleted());
  main.Frame();
  EXPECT_THROW(breaking.Result(), std::runtime_error);
}

TEST_F(EngineTaskUtilTest, ACancelledRoutineTakesNoFurtherStep) {
  std::stop_source cancel;
  // The start sets `steps` to 1 and the frame makes it 2. It has to stay there, though a second of
  // frames follows the cancelling.
  const auto task = RunEngineCoroutine(Counting(10), cancel.get_token());
  main.Frame();
  cancel.request_stop();
  EXPECT_TRUE(task.IsCancelled());
  main.Run(1s);
  EXPECT_EQ(steps, 2);
}

TEST_F(EngineTaskUtilTest, ACancelledRoutineLetsGoOfWhatItHolds) {
  // Each routine keeps a copy in its unnamed parameter, so a count of 1 shows that the routines'
  // frames are destroyed.
  const auto kept = std::make_shared<int>();
  // What they wait for never comes, as only they hold it.
  const auto for_notice = [](auto wait, auto) -> Routine { co_yield wait; };
  const auto for_task = [](auto source, auto) -> Routine { co_yield source.Task(); };
  for (const bool cleans_up : {false, true}) {
    std::stop_source cancel;
    RunEngineCoroutine(for_notice(std::make_shared<CustomCoroutines::WaitForNotify>(), kept),
                       cancel.get_token());
    RunEngineCoroutine(for_task(Engine::TaskCompletionSource<>(), kept), cancel.get_token());
    EXPECT_GT(kept.use_count(), 1);
    cleans_up ? Cleanup() : static_cast<void>(cancel.request_stop());
    EXPECT_EQ(kept.use_count(), 1);
  }
}

TEST_F(EngineTaskUtilTest, AnyThreadMayStartARoutineOfTheMainThread) {
  const auto main_thread = std::this_thread::get_id();
  // The routines reach the captures through this lambda, so it has to outlive them; a temporary
  // wouldn't do.
  const auto counting = [&]() -> Routine {
    for (int frame = 0; frame < 2; ++frame) {
      // Adds 1 on the main thread and 0 elsewhere: 100 routines with 2 steps each give 200 only if
      // no step strays.
      steps += std::this_thread::get_id() == main_thread;
      co_yield std::any();
    }
  };
  std::vector<Task<>> running;
  std::jthread([&] {
    for (int i = 0; i < 100; ++i) running.push_back(RunEngineCoroutine(counting()));
  }).join();
  EXPECT_EQ(steps, 0);
  main.Run(100ms);
  EXPECT_EQ(steps, 200);
  EXPECT_TRUE(running.back().IsDone());
}

TEST_F(EngineTaskUtilTest, ARoutineWaitsForATaskButNotForEver) {
  const Engine::TaskCompletionSource<> endless;
  const auto limited = RunEngineCoroutine(ToEngineCoroutine(endless.Task(), 1s));
  // Only the end of the task counts, not its outcome, so the failure doesn't reach the waiting
  // routine.
  const auto failed = RunEngineCoroutine(
      ToEngineCoroutine(Task<>::Failed(std::runtime_error("somebody else's trouble"))));
  EXPECT_TRUE(failed.IsDone());
  main.Run(900ms);
  EXPECT_FALSE(limited.IsCompleted());
  main.Run(200ms);
  EXPECT_TRUE(limited.IsDone());
}

TEST_F(EngineTaskUtilTest, WaitsForFramesAndPauses) {
  const auto pausing = [this]() -> Routine {
    co_yield std::any();
    ++steps;
    co_yield std::make_shared<CustomCoroutines::Wait>(1s);
    co_yield std::any(5);
  };
  const auto task = RunEngineCoroutine(pausing());
  EXPECT_EQ(steps, 0);
  main.Frame();
  EXPECT_EQ(steps, 1);
  main.Run(900ms);
  EXPECT_FALSE(task.IsCompleted());
  main.Run(200ms);
  EXPECT_THROW(task.Result(), std::runtime_error);  // a routine can't wait for a number
}

TEST_F(EngineTaskUtilTest, FramesThatStandStillArePumped) {
  const Engine::TaskCompletionSource<> source;
  const auto counting = [&]() -> Routine {
    for (steps = 0; steps < 3; ++steps) co_yield std::any();
    co_yield source.Task();
    ++steps;
  };
  const auto task = RunEngineCoroutine(counting());
  PumpEngineCoroutines();
  EXPECT_EQ(steps, 1);
  main.Frame();
  EXPECT_EQ(steps, 2);
  // The first pump ends the loop with `steps` at 3 and the routine turns to `source`. The second
  // finds no frame to notify and changes nothing.
  PumpEngineCoroutines();
  PumpEngineCoroutines();
  EXPECT_EQ(steps, 3);
  source.SetResult();
  EXPECT_TRUE(task.IsDone());
}

TEST_F(EngineTaskUtilTest, TooManyAreRefusedUntilTheyEndOrAreCleanedUp) {
  const Engine::TaskCompletionSource<> endless;
  // Takes two places, one for the wait inside `ToEngineCoroutine` and one for the routine around
  // it. The loop from 2 adds 254, which makes 256.
  const auto waiting = RunEngineCoroutine(ToEngineCoroutine(endless.Task()));
  EXPECT_FALSE(waiting.IsCompleted());
  for (int i = 2; i < MaxEngineCoroutines; ++i) RunEngineCoroutine(Counting(2));
  EXPECT_TRUE(RunEngineCoroutine(Counting(2)).IsFailed());
  TaskUtil::Cleanup();
  EXPECT_TRUE(waiting.IsCancelled());
  for (int i = 0; i < MaxEngineCoroutines; ++i) RunEngineCoroutine(Counting(2));
  EXPECT_TRUE(RunEngineCoroutine(Counting(2)).IsFailed());
  main.Frame();
  EXPECT_FALSE(RunEngineCoroutine(Counting(2)).IsFailed());
  // `runs` outlives the test, so the last routine gets the frame it needs to end and leave the
  // set.
  main.Frame();
}

}  // namespace
}  // namespace Qorvel::Core::Tasks::EngineTaskUtil
