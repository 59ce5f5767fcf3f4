/*
 * Drives routines on a main loop that the tests step by hand, and checks their order through the
 * characters that they append to `heard`. `Begin` is called on the dispatcher's own thread, so a
 * routine has run up to its first unfinished wait when it returns, and ending a task or notifying
 * a wait resumes it within that call. Tests that need hooks or handlers before the first step use
 * `Wrap`. Those about lifetime make a runner of their own and end it early.
 */
#include "core/routines/coroutines.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/dispatchers/engine_thread_dispatcher.h"
#include "core/routines/engine_coroutine_adapter.h"
#include "engine/runtime/waits.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Core::CustomCoroutines {
namespace {

using namespace std::chrono_literals;
using testing::HasSubstr;

class CoroutinesTest : public testing::Test {
 protected:
  // Writes a small letter before its wait and a capital after it; `Calling` does the same around a
  // child.
  Routine Waiting(Engine::Task<> task) {
    heard += 'w';
    co_yield task;
    heard += 'W';
  }
  Routine Calling(Engine::Task<> task) {
    heard += 'c';
    co_yield Waiting(task);
    heard += 'C';
  }
  Routine TakingTurns(Engine::Task<> task) {
    co_yield coroutines.Exclusive();
    heard += 't';
    co_yield task;
  }

  Testing::SteppedLoop main;
  Coroutines coroutines{std::make_shared<EngineUtil::EngineThreadDispatcher>()};
  std::string heard;
};

TEST_F(CoroutinesTest, AChildThatEndsInItsFirstStepLetsItsParentGoOnWithinTheCall) {
  // The task is done, so the child finishes while `_is_starting` is set. It doesn't resume the
  // parent itself: `WaitFor` returns true, and the parent's own loop takes the next step.
  const auto coroutine = coroutines.Begin(Calling(Engine::Task<>::Done()));
  EXPECT_TRUE(coroutine->Executed());
  EXPECT_EQ(heard, "cwWC");
}

TEST_F(CoroutinesTest, AParentWaitsForItsChildWhoeverHoldsThem) {
  const Engine::TaskCompletionSource<> source;
  // Nobody keeps the returned pointer. Until the task ends, `GoOnAfter` holds the child, and the
  // child's `_parent` holds the parent.
  coroutines.Begin(Calling(source.Task()))->Finally([this] { heard += '.'; });
  main.Frame();
  EXPECT_EQ(heard, "cw");
  source.SetResult();
  EXPECT_EQ(heard, "cwWC.");
}

TEST_F(CoroutinesTest, AnUnhandledErrorEndsEveryAncestorAndIsReportedOnceDeepestFirst) {
  std::vector<CoroutineStack> stacks;
  const auto listener = coroutines.OnUnhandledException(
      [&](const std::exception_ptr&, const CoroutineStack& stack) { stacks.push_back(stack); });
  const Engine::TaskCompletionSource<> source;
  const auto coroutine = coroutines.Begin(Calling(source.Task()));
  source.SetError(std::runtime_error("broken"));
  EXPECT_TRUE(coroutine->ExceptionThrown());
  EXPECT_EQ(heard, "cw");
  ASSERT_EQ(stacks.size(), 1u);
  ASSERT_EQ(stacks[0].Frames.size(), 2u);
  EXPECT_THAT(stacks[0].Frames[0], HasSubstr("Waiting"));
  EXPECT_THAT(stacks[0].Frames[1], HasSubstr("Calling"));
  // The root reports the error, and its own frame is the second of two: `Waiting` is 0, `Calling`
  // is 1.
  EXPECT_EQ(stacks[0].OwnFrame, 1u);
}

TEST_F(CoroutinesTest, AHandlerOfTheRightTypeStopsAnError) {
  bool is_reported = false;
  const auto listener = coroutines.OnUnhandledException(
      [&](const std::exception_ptr&, const CoroutineStack&) { is_reported = true; });
  const Engine::TaskCompletionSource<> endless;
  const auto coroutine = coroutines.Begin(Calling(endless.Task()));
  // This handler finds that the error isn't a `std::bad_alloc` and leaves it to the next one,
  // which marks it as handled, so nothing is reported.
  coroutine->TryCatch<std::bad_alloc>([this](const auto&, const auto&) { heard += '!'; });
  coroutine->TryCatch<CoroutineTimeoutException>(
      [this](const CoroutineTimeoutException& error, const CoroutineStack&) {
        heard += '?';
        EXPECT_THAT(error.what(), HasSubstr("Coroutine has timed out: "));
      });
  coroutine->SetTimeout(50ms);
  main.Frame(50ms);
  EXPECT_EQ(heard, "cw?");
  EXPECT_FALSE(is_reported);
}

TEST_F(CoroutinesTest, ATimeLimitCountsFromTheStart) {
  const Engine::TaskCompletionSource<> endless;
  const auto coroutine = coroutines.Wrap(Waiting(endless.Task()));
  std::shared_ptr<const CustomCoroutine> late;
  coroutine->OnTimeout(100ms, [&](const auto& error) { late = error.TimedOutCoroutine.lock(); });
  main.Frame(200ms);
  // `IsTimeout` counts from the making of the routine, 200 ms ago. The timer starts only with
  // `Begin`: 50 ms are within the limit of 100 ms, 110 ms are not.
  EXPECT_TRUE(coroutine->IsTimeout());
  coroutines.Begin(coroutine);
  main.Frame(50ms);
  EXPECT_FALSE(coroutine->Executed());
  main.Frame(60ms);
  EXPECT_EQ(late, coroutine);
}

/// A number is a pause of so many seconds.
class Pauses final : public ICoroutineAdapter {
 public:
  std::shared_ptr<ICoroutineWait> Convert(const std::any& value) override {
    // The pointer form of `any_cast` gives null for another type instead of throwing, so the next
    // adapter is asked.
    const int* seconds = std::any_cast<int>(&value);
    return seconds ? std::make_shared<Wait>(Engine::Seconds(*seconds)) : nullptr;
  }
};

TEST_F(CoroutinesTest, WaitsForWhateverItsAdaptersKnow) {
  const auto notice = std::make_shared<WaitForNotify>();
  const auto waiting = [&]() -> Routine {
    co_yield std::any();
    heard += '1';
    co_yield std::any(2);
    heard += '2';
    co_yield notice;
    heard += '3';
    co_yield std::any(2.5);
  };
  Coroutines adapted(std::make_shared<EngineUtil::EngineThreadDispatcher>(),
                     {std::make_shared<Pauses>(), std::make_shared<EngineCoroutineAdapter>()});
  const auto coroutine = adapted.Begin(waiting());
  EXPECT_EQ(heard, "");
  main.Frame();
  EXPECT_EQ(heard, "1");
  // The pause of 2 s began in the last frame: 1.9 s are too few, and 0.2 s more make 2.1 s.
  main.Run(1900ms);
  EXPECT_EQ(heard, "1");
  main.Run(200ms);
  EXPECT_EQ(heard, "12");
  std::string message;
  coroutine->TryCatch<std::runtime_error>(
      [&](const std::runtime_error& error, const auto&) { message = error.what(); });
  // The rest runs within this call: the routine adds its 3 and yields 2.5, which neither adapter
  // converts, so `ToWait` throws and `MoveNext` finishes the routine with that error.
  notice->Notify();
  EXPECT_EQ(heard, "123");
  EXPECT_EQ(message, "Unexpected object returned from custom coroutine: double");
}

TEST_F(CoroutinesTest, AStoppedRoutineWaitsNoLonger) {
  const auto notice = std::make_shared<WaitForNotify>();
  const auto waiting = [&](auto wait) -> Routine {
    co_yield wait;
    heard += '.';
  };
  const auto first = coroutines.Begin(waiting(notice));
  const auto second = coroutines.Begin(waiting(std::make_shared<Wait>(10ms)));
  // Stopping doesn't take the callback out of the notice. It still comes, but `MoveNext` finds the
  // routine finished and takes no step.
  first->Stop();
  second->Stop();
  notice->Notify();
  main.Run(100ms);
  EXPECT_EQ(heard, "");
}

TEST_F(CoroutinesTest, SeveralRoutinesMayWaitForTheSame) {
  const auto waiting = [&](std::shared_ptr<ICoroutineWait> wait) -> Routine {
    co_yield wait;
    heard += '.';
  };
  const auto notice = std::make_shared<WaitForNotify>();
  for (const std::shared_ptr<ICoroutineWait>& wait :
       std::vector<std::shared_ptr<ICoroutineWait>>{notice, std::make_shared<Wait>(10ms)}) {
    coroutines.Begin(waiting(wait));
    // Stopping one of three must not end the wait for the others: two waits with two remaining
    // routines each make four dots.
    coroutines.Begin(waiting(wait))->Stop();
    coroutines.Begin(waiting(wait));
  }
  notice->Notify();
  main.Run(100ms);
  EXPECT_EQ(heard, "....");
}

TEST_F(CoroutinesTest, TellsWhoeverMeasuresOfEachStepAndChild) {
  std::function<void(CustomCoroutine&)> measure;
  measure = [&](CustomCoroutine& coroutine) {
    coroutine.OnRunStart([this] { heard += '('; });
    coroutine.OnRunEnd([this] { heard += ')'; });
    coroutine.OnChildStarted(measure);
  };
  const auto coroutine = coroutines.Wrap(Calling(Engine::NextFrame()));
  measure(*coroutine);
  coroutines.Begin(coroutine);
  // A parent's step is over before its child starts, so the brackets don't nest.
  EXPECT_EQ(heard, "(c)(w)");
  main.Frame();
  EXPECT_EQ(heard, "(c)(w)(W)(C)");

  const auto broken = coroutines.Wrap(Waiting(Engine::Task<>::Done()));
  broken->OnRunStart([] { throw std::runtime_error("broken"); });
  coroutines.Begin(broken);
  EXPECT_TRUE(broken->ExceptionThrown());
}

TEST_F(CoroutinesTest, ACancelledTaskEndsItsRoutine) {
  const auto coroutine = coroutines.Wrap(Waiting(Engine::Task<>::Cancelled()));
  std::string message;
  // Added before the start, because the routine ends within `Begin`. A later handler would still
  // be called, but only after the error had been reported.
  coroutine->TryCatch<std::runtime_error>(
      [&](const std::runtime_error& error, const auto&) { message = error.what(); });
  coroutines.Begin(coroutine);
  EXPECT_EQ(message, "Task was canceled");
}

TEST_F(CoroutinesTest, StoppingEndsTheWaitingDescendantsToo) {
  const Engine::TaskCompletionSource<> source;
  const auto coroutine = coroutines.Begin(Calling(source.Task()));
  coroutine->Stop();
  source.SetResult();
  EXPECT_EQ(heard, "cw");
}

TEST_F(CoroutinesTest, AChildMayStopItsRootAndStillUseWhatThatHolds) {
  std::shared_ptr<CustomCoroutine> root;
  // `text` refers to a variable in the parent's frame. `Stop` finishes both routines, but the
  // child is still in a step, so `LetGoOfRoutine` keeps both frames until that step returns.
  const auto child = [](const std::string& text, auto& outermost, std::string& result) -> Routine {
    co_yield Engine::NextFrame();
    outermost->Stop();
    result = text;
  };
  const auto parent = [&](auto& outermost, std::string& result) -> Routine {
    const std::string text = "longer than the text's own buffer";
    co_yield child(text, outermost, result);
  };
  root = coroutines.Begin(parent(root, heard));
  main.Frame();
  EXPECT_EQ(heard, "longer than the text's own buffer");
  EXPECT_TRUE(root->Executed());
}

TEST_F(CoroutinesTest, NothingRunsWhenTheRunnerHasGone) {
  const Engine::TaskCompletionSource<> source;
  {
    Coroutines short_lived(std::make_shared<EngineUtil::EngineThreadDispatcher>());
    short_lived.Begin(Calling(source.Task()))->Finally([this] { heard += '.'; });
  }
  // The runner has gone, so `Invoke` drops the step that the task would resume, and neither `W`
  // nor the dot is added.
  source.SetResult();
  EXPECT_EQ(heard, "cw");
}

TEST_F(CoroutinesTest, WhatStillWaitsGoesWithTheRunnerAndTheInnermostFirst) {
  struct Farewell {
    // Reads the parent's string while the child's frame is being destroyed. `~CustomCoroutine`
    // makes that possible: it resets the routine while `_parent` still holds the parent.
    ~Farewell() { heard += text; }
    const std::string& text;
    std::string& heard;
  };
  const auto child = [this](const std::string& text) -> Routine {
    const Farewell farewell{text, heard};
    co_yield std::make_shared<WaitForNotify>();
  };
  const auto parent = [&]() -> Routine {
    const std::string text = "longer than the text's own buffer";
    co_yield child(text);
  };
  {
    Coroutines short_lived(std::make_shared<EngineUtil::EngineThreadDispatcher>());
    short_lived.Begin(parent());
    EXPECT_EQ(heard, "");
  }
  EXPECT_EQ(heard, "longer than the text's own buffer");
}

TEST_F(CoroutinesTest, AStepMayEndTheDispatcherOrTheRunner) {
  const auto dispatcher = std::make_shared<EngineUtil::EngineThreadDispatcher>();
  std::optional<Coroutines> short_lived(dispatcher);
  const auto end = [this](auto last_act) -> Routine {
    last_act();
    heard += '.';
    co_return;
  };
  // `Begin` is still running when its own object is destroyed; after that it uses only its local
  // pointer.
  short_lived->Begin(end([&] { short_lived.reset(); }));
  short_lived.emplace(dispatcher);
  short_lived->Begin(end([&] { dispatcher->Dispose(); }));
  EXPECT_EQ(heard, "..");
}

TEST_F(CoroutinesTest, RoutinesOfOneFunctionTakeTurns) {
  const Engine::TaskCompletionSource<> first;
  coroutines.Begin(TakingTurns(first.Task()));
  coroutines.Begin(TakingTurns(Engine::Task<>::Done()));
  coroutines.Begin(TakingTurns(Engine::Task<>::Done()));
  EXPECT_EQ(heard, "t");
  // The other two yield tasks that are already done, so this one result lets both end without a
  // further frame.
  first.SetResult();
  EXPECT_EQ(heard, "ttt");
}

}  // namespace
}  // namespace Qorvel::Core::CustomCoroutines
