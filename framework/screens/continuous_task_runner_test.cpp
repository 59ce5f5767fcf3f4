/*
 * Steps a frame loop by hand and notes in `done` what the queue's tasks did, frame by frame. This
 * shows the order of the tasks and also the frame in which each one starts. The later tests pause,
 * clear or destroy the runner from inside its own calls, where `GoOn` must not touch it
 * afterwards.
 */
#include "framework/screens/continuous_task_runner.h"

#include <gmock/gmock.h>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/runtime/waits.h"
#include "testing/console_texts.h"
#include "testing/stepped_loop.h"

namespace Qtr::Tasks {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

class ContinuousTaskRunnerTest : public testing::Test {
 protected:
  // Fits both as a task and as a listener; the text is copied into the function, which may run
  // much later.
  auto Note(std::string text) {
    return [this, text] { done.push_back(text); };
  }
  std::vector<std::string> DoneInNextFrame() {
    done.clear();
    main.Frame();
    return done;
  }

  // Declared before the runner and so destroyed after it: the runner's subscription ends while the
  // loop still exists.
  Testing::SteppedLoop main;
  std::unique_ptr<ContinuousTaskRunner> runner = std::make_unique<ContinuousTaskRunner>();
  std::vector<std::string> done;
};

TEST_F(ContinuousTaskRunnerTest, RunsOneTaskAfterTheOtherEachWithAFixedStepOfItsOwn) {
  runner->AddTask(Note("first"));
  runner->AddTask([&]() -> Task<> {
    done.emplace_back("slow");
    // Started in the second frame, this ends in the fourth, after that frame's fixed step. The
    // queue notices in the fifth, which is when "last" runs.
    co_await Frames(2);
    done.emplace_back("slow ended");
  });
  runner->AddTask(Note("last"));
  EXPECT_THAT(done, IsEmpty());

  EXPECT_THAT(DoneInNextFrame(), ElementsAre("first"));
  EXPECT_EQ(runner->Count(), 2);
  EXPECT_THAT(DoneInNextFrame(), ElementsAre("slow"));
  EXPECT_EQ(runner->Count(), 1);
  EXPECT_THAT(DoneInNextFrame(), IsEmpty());
  EXPECT_THAT(DoneInNextFrame(), ElementsAre("slow ended"));
  EXPECT_THAT(DoneInNextFrame(), ElementsAre("last"));

  runner->AddTask(Note("much later"));
  EXPECT_THAT(DoneInNextFrame(), ElementsAre("much later"));
}

TEST_F(ContinuousTaskRunnerTest, AFailedTaskIsToldOfAndTheNextOneFollows) {
  Testing::ConsoleTexts messages;
  const auto listener = runner->OnException(Note("failed"));
  // The runner wraps a plain function in a routine of its own, so what it throws ends up in the
  // task's error and not in the frame loop.
  runner->AddTask([] { throw std::runtime_error("no bonus today"); });
  runner->AddTask([]() -> Task<> {
    co_await NextFrame();
    throw std::runtime_error("no league either");
  });
  runner->AddTask(Note("next"));
  // The step that finds a failure tells the listener and also starts the next task, so five frames
  // are enough for all three.
  for (int frame = 0; frame < 5; ++frame) main.Frame();
  EXPECT_THAT(done, ElementsAre("failed", "failed", "next"));
  EXPECT_THAT(messages, ElementsAre("Exception: no bonus today", "Exception: no league either"));
}

TEST_F(ContinuousTaskRunnerTest, APauseLetsTheTaskInFlightEnd) {
  // The pause comes from the running task itself, which still ends, while "next" waits for
  // `Resume`.
  runner->AddTask([&]() -> Task<> {
    runner->Pause();
    co_await NextFrame();
    done.emplace_back("in flight");
  });
  runner->AddTask(Note("next"));
  main.Run(1s);
  EXPECT_THAT(done, ElementsAre("in flight"));
  runner->Resume();
  EXPECT_THAT(DoneInNextFrame(), ElementsAre("next"));
}

TEST_F(ContinuousTaskRunnerTest, ATaskMayClearItsOwnQueueAndFillItAnew) {
  // `kept` belongs to the function, which has moved into the running routine. Clearing the queue
  // therefore doesn't destroy it, and it can still be read three frames later.
  runner->AddTask([&, kept = std::make_shared<std::string>("abandoned")]() -> Task<> {
    runner->Clear();
    runner->AddTask(Note("a"));
    runner->AddTask(Note("b"));
    co_await Frames(3);
    done.push_back(*kept);
  });
  runner->AddTask(Note("dropped"));
  EXPECT_THAT(DoneInNextFrame(), IsEmpty());
  // The queue doesn't wait for the abandoned task: "a" and "b" run in frames two and three, before
  // it ends in frame four.
  EXPECT_THAT(DoneInNextFrame(), ElementsAre("a"));
  EXPECT_THAT(DoneInNextFrame(), ElementsAre("b"));
  EXPECT_THAT(DoneInNextFrame(), ElementsAre("abandoned"));
}

TEST_F(ContinuousTaskRunnerTest, MayGoWithTheScreenThatATaskOrAListenerCloses) {
  // Destroys the runner while its `GoOn` is still on the stack, first from a task and then from a
  // failure listener. The waiting tasks go with it, so `done` stays empty.
  const auto close = [&] { runner.reset(); };
  runner->AddTask(close);
  runner->AddTask(Note("dropped"));
  main.Run(1s);

  runner = std::make_unique<ContinuousTaskRunner>();
  const auto listener = runner->OnException(close);
  runner->AddTask([] { throw std::runtime_error("lost"); });
  runner->AddTask(Note("dropped"));
  main.Run(1s);
  EXPECT_FALSE(runner);
  EXPECT_THAT(done, IsEmpty());
}

}  // namespace
}  // namespace Qtr::Tasks
