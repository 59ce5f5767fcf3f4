#include <gtest/gtest.h>
#include <latch>
#include <thread>

#include "core/dispatchers/engine_thread_dispatcher.h"
#include "core/dispatchers/immediate_thread_dispatcher.h"
#include "core/dispatchers/single_thread_dispatcher.h"
#include "engine/runtime/workers.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Core::Util {
namespace {

using namespace std::chrono_literals;
using EngineUtil::EngineThreadDispatcher;

class SingleThreadDispatcherTest : public testing::Test {
 protected:
  Engine::SteppedClock clock;
  Engine::MakeCurrent<Engine::Clock> current{clock};
  Engine::Workers workers{4};
};

TEST_F(SingleThreadDispatcherTest, RunsActionsOneByOneInOrder) {
  SingleThreadDispatcher dispatcher(10'000);
  std::vector<int> heard;  // unguarded on purpose: only one action runs at a time
  for (int i = 0; i < 10'000; ++i) {
    dispatcher.Invoke([&heard, i] { heard.push_back(i); });
  }
  dispatcher.WaitToFinish();
  EXPECT_EQ(heard.size(), 10'000u);
  EXPECT_TRUE(std::is_sorted(heard.begin(), heard.end()));
  EXPECT_EQ(dispatcher.Count(), 0);
}

TEST_F(SingleThreadDispatcherTest, DropsWhatDoesntFit) {
  SingleThreadDispatcher dispatcher(2);
  std::latch release(1);
  std::string heard;
  dispatcher.Invoke([&] {
    release.wait();
    heard += '1';
  });
  dispatcher.Invoke([&] { heard += '2'; });
  dispatcher.Invoke([&] { heard += '3'; });
  release.count_down();
  dispatcher.WaitToFinish();
  dispatcher.Invoke([&] { heard += '4'; });
  dispatcher.WaitToFinish();
  EXPECT_EQ(heard, "124");
}

TEST_F(SingleThreadDispatcherTest, AnActionMayQueueMoreAndDisposeItsDispatcher) {
  SingleThreadDispatcher dispatcher;
  std::string heard;
  std::latch done(1);
  dispatcher.Invoke([&] {
    dispatcher.Invoke([&] { heard += 'i'; });
    heard += 'o';
    dispatcher.Dispose();
    dispatcher.Invoke([&] { heard += '!'; });
    done.count_down();
  });
  done.wait();
  EXPECT_EQ(heard, "io");
  EXPECT_FALSE(dispatcher.StartTimer(1s, [] {}));
}

TEST_F(SingleThreadDispatcherTest, DisposedByItsOwnActionItFinishesWhatWaitsBehind) {
  auto dispatcher = std::make_unique<SingleThreadDispatcher>();
  std::string heard;
  std::latch all_there(1);
  std::latch done(1);
  dispatcher->Invoke([&] {
    all_there.wait();
    heard += '1';
    dispatcher.reset();
    heard += '.';
    done.count_down();
  });
  dispatcher->Invoke([&] { heard += '2'; });
  dispatcher->Invoke([&] { heard += '3'; });
  all_there.count_down();
  done.wait();
  EXPECT_EQ(heard, "123.");
}

TEST_F(SingleThreadDispatcherTest, WhatAnActionHoldsHasGoneWhenTheWaitEnds) {
  std::atomic<bool> has_gone = false;
  const auto leave = [&](void*) {
    std::this_thread::sleep_for(5ms);
    has_gone = true;
  };
  SingleThreadDispatcher dispatcher;
  dispatcher.Invoke([held = std::shared_ptr<void>(nullptr, leave)] {});
  dispatcher.WaitToFinish();
  EXPECT_TRUE(has_gone);
}

TEST_F(SingleThreadDispatcherTest, TheWorkersMayGoFirst) {
  std::optional<Engine::Workers> short_lived(2);
  SingleThreadDispatcher dispatcher;
  int actions = 0;
  for (int i = 0; i < 100; ++i) dispatcher.Invoke([&] { ++actions; });
  short_lived.reset();
  EXPECT_EQ(actions, 100);
  dispatcher.Invoke([&] { ++actions; });
  dispatcher.WaitToFinish();
  EXPECT_EQ(actions, 101);
}

TEST_F(SingleThreadDispatcherTest, TimersAndHeartsMayOutliveTheirDispatcher) {
  auto dispatcher = std::make_unique<SingleThreadDispatcher>();
  const auto timer = dispatcher->StartTimer(1s, [] { ADD_FAILURE(); });
  const auto heart = dispatcher->GenerateHeartBeat();
  const auto listener = heart->OnHeartBeat([] { ADD_FAILURE(); });
  dispatcher.reset();
  clock.Advance(2s);
}

TEST_F(SingleThreadDispatcherTest, AThrowingActionDoesntStopTheNext) {
  SingleThreadDispatcher dispatcher;
  bool has_run = false;
  dispatcher.Invoke([] { throw std::runtime_error("broken"); });
  dispatcher.Invoke([&] { has_run = true; });
  dispatcher.WaitToFinish();
  EXPECT_TRUE(has_run);
}

TEST_F(SingleThreadDispatcherTest, TimersRestartAndHeartsBeatAtOnce) {
  SingleThreadDispatcher dispatcher;
  std::atomic<int> fired = 0;
  std::atomic<int> beats = 0;
  const auto timer = dispatcher.StartTimer(10s, [&] { ++fired; });
  timer->RestartWithTime(1500ms);
  const auto heart = dispatcher.GenerateHeartBeat();
  const auto listener = heart->OnHeartBeat([&] { ++beats; });
  EXPECT_NE(heart, dispatcher.GenerateHeartBeat());
  clock.Advance(1s);
  dispatcher.WaitToFinish();
  EXPECT_EQ(fired, 0);
  EXPECT_EQ(beats, 11);
  clock.Advance(20s);
  dispatcher.WaitToFinish();
  EXPECT_EQ(fired, 1);
}

class EngineThreadDispatcherTest : public testing::Test {
 protected:
  Testing::SteppedLoop main;
  EngineThreadDispatcher dispatcher;
  std::string heard;
};

TEST_F(EngineThreadDispatcherTest, WorkersActionsRunInTheNextFrameBeforeItsHeartbeat) {
  const auto listener = dispatcher.GenerateHeartBeat()->OnHeartBeat([&] { heard += 'b'; });
  dispatcher.Invoke([&] { heard += 'm'; });
  std::jthread([&] { dispatcher.Invoke([&] { heard += 'w'; }); }).join();
  EXPECT_EQ(heard, "m");
  main.Frame();
  EXPECT_EQ(heard, "mwb");
}

TEST_F(EngineThreadDispatcherTest, TimersFollowGameTimeAndEndWithTheirDispatcher) {
  const auto restarted = dispatcher.StartTimer(10s, [&] { heard += 'r'; });
  const auto cancelled = dispatcher.StartTimer(100ms, [&] { heard += 'c'; });
  auto dropped = dispatcher.StartTimer(100ms, [&] { heard += 'd'; });
  restarted->RestartWithTime(1s);
  cancelled->Cancel();
  dropped.reset();
  main.Frame(500ms);
  EXPECT_EQ(heard, "");
  main.Frame(500ms);
  EXPECT_EQ(heard, "r");
  restarted->RestartWithTime(1s);
  dispatcher.Dispose();
  restarted->RestartWithTime(1s);
  main.Frame(10s);
  EXPECT_EQ(heard, "r");
}

TEST_F(EngineThreadDispatcherTest, AnActionMayEndItAndWhatIsStillQueuedIsDropped) {
  auto doomed = std::make_unique<EngineThreadDispatcher>();
  auto task = Engine::Task<>::Done();
  std::jthread([&] {
    const Engine::TaskCompletionSource<> dropped;
    task = dropped.Task();
    doomed->Invoke([&] { doomed.reset(); });
    doomed->Invoke([dropped] { dropped.SetResult(); });
  }).join();
  main.Frame();
  EXPECT_TRUE(task.IsCancelled());
}

TEST(ManualHeartBeat, BeatsForAllWhateverAListenerThrows) {
  ManualHeartBeat heart;
  int beats = 0;
  Engine::Lifetime listeners;
  listeners += heart.OnHeartBeat([] { throw std::runtime_error("broken"); });
  listeners += heart.OnHeartBeat([&] { ++beats; });
  heart.Pump();
  EXPECT_EQ(beats, 1);
}

}  // namespace
}  // namespace Qorvel::Core::Util
