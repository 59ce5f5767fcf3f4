/*
 * Drives a frame loop by hand on a stepped clock, so that frames have exact lengths and no test
 * has to sleep. Steps append letters to `heard`, which then shows what ran, how often and in what
 * order. Waits and routines are judged by the state of their tasks before and after a frame.
 */
#include "engine/runtime/frame_loop.h"

#include <gtest/gtest.h>
#include <string>
#include <thread>

#include "engine/runtime/waits.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

class FrameLoopTest : public testing::Test {
 protected:
  void Run(Seconds frame = Seconds{1.0 / 60}, int frames = 1) {
    for (int i = 0; i < frames; ++i) {
      clock.Advance(frame);
      loop->RunFrame();
    }
  }

  Handle Note(FramePhase phase, char letter) {
    return loop->On(phase, [this, letter] { heard += letter; });
  }

  SteppedClock clock;
  Random random{1};
  // Keeps a reference to the clock, so it is declared after it and destroyed before it.
  std::optional<FrameLoop> loop{std::in_place, clock, random};
  std::string heard;
};

TEST_F(FrameLoopTest, PhasesRunInOrderAndALongFrameRunsEveryStepItPassed) {
  Lifetime steps;
  steps += Note(FramePhase::Destruction, 'x');
  steps += Note(FramePhase::Draw, 'D');
  steps += Note(FramePhase::FixedStep, 'f');
  steps += Note(FramePhase::Update, 'u');
  steps += Note(FramePhase::FirstFrame, '1');
  // Steps are due at 1/60, 2/60 and 3/60 s, and the last is exactly these 50 ms: three times `f`.
  Run(50ms);
  EXPECT_EQ(heard, "1fffuDx");
  steps.Clear();
  Run();
  EXPECT_EQ(heard, "1fffuDx");
}

TEST_F(FrameLoopTest, AStepThatThrowsIsLoggedAndTheFrameGoesOn) {
  const Handle broken = loop->On(FramePhase::Update, [] { throw std::runtime_error("broken"); });
  const Handle next = Note(FramePhase::Update, 'u');
  Run();
  EXPECT_EQ(heard, "u");
}

TEST_F(FrameLoopTest, AFrameTakesNoAccountOfAPause) {
  const auto step = Note(FramePhase::FixedStep, 'f');
  const auto delay = Delay(1s);
  Run();
  clock.Advance(1h);
  clock.LeaveOutPause();
  Run();
  EXPECT_EQ(heard, "ff");
  EXPECT_FALSE(delay.IsCompleted());
  Run(1s);
  EXPECT_TRUE(delay.IsDone());
}

TEST_F(FrameLoopTest, StepsAndFramesOfOneLengthMeet) {
  const auto step = Note(FramePhase::FixedStep, 'f');
  // Ten minutes of frames let rounding errors add up; a step that slipped past the last frame
  // would leave 35,999.
  Run(Seconds{1.0 / 60}, 36'000);
  EXPECT_EQ(heard.size(), 36'000u);
}

TEST_F(FrameLoopTest, ARoutineThatWaitsForTheNextFrameRunsOnceAFrame) {
  int frames = 0;
  // The counter is a parameter, as a capture would go with the lambda object at the end of this
  // statement, while the routine lives on.
  [](int& count) -> Task<> {
    while (true) {
      co_await NextFrame();
      ++count;
    }
  }(frames);
  Run(10ms, 5);
  EXPECT_EQ(frames, 5);
}

TEST_F(FrameLoopTest, CancelledAndThrowingConditionsEndTheirWaits) {
  std::stop_source stop;
  const auto endless = Until([] { return false; }, stop.get_token());
  const auto broken = Until([]() -> bool { throw std::runtime_error("broken"); });
  stop.request_stop();
  Run();
  EXPECT_TRUE(endless.IsCancelled());
  EXPECT_TRUE(broken.Error());
}

TEST_F(FrameLoopTest, ARoutineComesBackToTheMainThread) {
  TaskCompletionSource<> worker_done;
  const auto routine = [](Task<> work) -> Task<std::thread::id> {
    co_await work;
    co_return std::this_thread::get_id();
  }(worker_done.Task());
  // Setting the result on another thread only queues the routine; `RunArrived` continues it in the
  // next frame.
  std::jthread([&] { worker_done.SetResult(); }).join();
  EXPECT_FALSE(routine.IsCompleted());
  Run();
  EXPECT_EQ(routine.Result(), std::this_thread::get_id());
}

TEST_F(FrameLoopTest, NobodyWaitsOnAfterTheLoopHasGone) {
  const auto stubborn = []() -> Task<> {
    while (true) co_await Delay(1h).Ended();
  }();
  const TaskCompletionSource<int> work;
  const auto late = [](Task<int> result) -> Task<int> { co_return co_await result; }(work.Task());
  // The result is there, but the routine is still queued when the loop closes, so it ends as
  // cancelled instead of returning 5.
  std::jthread([&] { work.SetResult(5); }).join();
  loop.reset();
  EXPECT_TRUE(stubborn.IsCancelled());
  EXPECT_TRUE(late.IsCancelled()) << "what it works with may be gone";
}

}  // namespace
}  // namespace Engine
