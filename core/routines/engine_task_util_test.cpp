#include "core/routines/engine_task_util.h"

#include <gtest/gtest.h>
#include <stdexcept>

#include "engine/runtime/waits.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Core::Tasks::EngineTaskUtil {
namespace {

using namespace std::chrono_literals;
using CustomCoroutines::Routine;
using Engine::Task;

class EngineTaskUtilTest : public testing::Test {
 protected:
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
  main.Frame();
  EXPECT_FALSE(breaking.IsCompleted());
  main.Frame();
  EXPECT_THROW(breaking.Result(), std::runtime_error);
}

TEST_F(EngineTaskUtilTest, ACancelledRoutineTakesNoFurtherStep) {
  std::stop_source cancel;
  const auto task = RunEngineCoroutine(Counting(10), cancel.get_token());
  main.Frame();
  cancel.request_stop();
  EXPECT_TRUE(task.IsCancelled());
  main.Run(1s);
  EXPECT_EQ(steps, 2);
}

TEST_F(EngineTaskUtilTest, ARoutineWaitsForATaskButNotForEver) {
  const Engine::TaskCompletionSource<> endless;
  const auto limited = RunEngineCoroutine(ToEngineCoroutine(endless.Task(), 1s));
  const auto failed = RunEngineCoroutine(
      ToEngineCoroutine(Task<>::Failed(std::runtime_error("somebody else's trouble"))));
  EXPECT_TRUE(failed.IsDone());
  main.Run(900ms);
  EXPECT_FALSE(limited.IsCompleted());
  main.Run(200ms);
  EXPECT_TRUE(limited.IsDone());
}

TEST_F(EngineTaskUtilTest, TooManyAreRefused) {
  for (int i = 0; i < MaxEngineCoroutines; ++i) RunEngineCoroutine(Counting(2));
  EXPECT_TRUE(RunEngineCoroutine(Counting(2)).IsFailed());
  main.Frame();
  EXPECT_FALSE(RunEngineCoroutine(Counting(2)).IsFailed());
  main.Frame();
}

}  // namespace
}  // namespace Qorvel::Core::Tasks::EngineTaskUtil
