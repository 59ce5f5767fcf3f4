/*
 * Runs many nested routines while tasks end, timeouts pass and routines are stopped in changing
 * order. The first test steps a main loop while two threads of `Others` end the tasks that the
 * branches wait for. The second destroys the runner while the thread of its dispatcher may still
 * be taking steps. Both then check that nothing is left behind or finished twice.
 */
#include <atomic>
#include <gtest/gtest.h>
#include <mutex>
#include <optional>
#include <thread>

#include "core/dispatchers/engine_thread_dispatcher.h"
#include "core/dispatchers/single_thread_dispatcher.h"
#include "core/routines/coroutines.h"
#include "engine/runtime/random.h"
#include "engine/runtime/workers.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Core::CustomCoroutines {
namespace {

using namespace std::chrono_literals;

/// Checks that what a routine holds is destroyed on the main thread.
struct Held {
  ~Held() { EXPECT_EQ(std::this_thread::get_id(), main_thread); }
  const std::thread::id main_thread = std::this_thread::get_id();
};

/// Tasks that other threads end, in any order.
class Others {
 public:
  // Only sets the flag. The threads return once `_open` is empty too, so each task handed out has
  // ended before they are joined.
  ~Others() { _is_ending = true; }

  Engine::Task<> NewTask() {
    const Engine::TaskCompletionSource<> source;
    const std::scoped_lock lock(_mutex);
    _open.push_back(source);
    return source.Task();
  }

 private:
  void Run(std::uint64_t seed) {
    Engine::Random random(seed);
    while (true) {
      std::unique_lock lock(_mutex);
      if (_open.empty()) {
        if (_is_ending) return;
        lock.unlock();
        std::this_thread::yield();
        continue;
      }
      // Moves a random entry to the end, where it is cheap to remove: with 5 open tasks, 0.5 picks
      // index 2.
      std::swap(_open[static_cast<std::size_t>(random.Unit() * std::ssize(_open))], _open.back());
      const auto source = _open.back();
      _open.pop_back();
      // Unlocked before the task ends, so that whatever goes on then can call `NewTask` without
      // waiting for this thread.
      lock.unlock();
      random.Unit() < 0.9 ? source.SetResult() : source.SetCancelled();
    }
  }

  std::mutex _mutex;
  std::vector<Engine::TaskCompletionSource<>> _open;
  std::atomic<bool> _is_ending = false;
  // The threads come last: they start when the members they use exist, and are joined before those
  // are destroyed.
  std::jthread _first{[this] { Run(1); }};
  std::jthread _second{[this] { Run(2); }};
};

// From depth 3 a branch nests down to depth 0, so a root that runs through adds 4 to `ended`. The
// plain `int` is enough as long as all steps stay on one thread.
Routine Branch(int depth, Others& others, Engine::Random& random, int& ended) {
  const Held held;
  co_yield others.NewTask();
  if (depth > 0) co_yield Branch(depth - 1, others, random, ended);
  if (random.Unit() < 0.3) co_yield std::make_shared<Wait>(20ms);
  co_yield others.NewTask();
  ++ended;
}

TEST(RoutinesUnderLoad, EndOnceAndOnTheirOwnThreadHoweverTheirWaitsAndLimitsMeet) {
  Testing::SteppedLoop main;
  std::optional<Others> others(std::in_place);
  Engine::Random random(3);
  int ended = 0;
  for (int round = 0; round < 300; ++round) {
    int finished = 0;
    std::vector<std::shared_ptr<CustomCoroutine>> roots;
    {
      Coroutines coroutines(std::make_shared<EngineUtil::EngineThreadDispatcher>());
      const auto listener = coroutines.OnUnhandledException([](const auto&, const auto&) {});
      for (int i = 0; i < 20; ++i) {
        roots.push_back(coroutines.Wrap(Branch(3, *others, random, ended)));
        roots.back()->Finally([&] { ++finished; });
        if (i % 2 == 0) roots.back()->OnTimeout(random.Unit() * 100ms, [](const auto&) {});
        coroutines.Begin(roots.back());
      }
      for (int frame = 0; frame < 10; ++frame) {
        std::this_thread::sleep_for(30us);
        main.Frame();
        roots[static_cast<std::size_t>(random.Unit() * 20)]->Stop();
      }
      // Even rounds stop all roots, some for the second time, and still each `Finally` must have
      // run exactly once. Odd rounds leave the open ones to the end of `coroutines`.
      if (round % 2 == 0) {
        for (const auto& root : roots) root->Stop();
        EXPECT_EQ(finished, 20);
      }
    }
    roots.clear();
  }
  others.reset();  // tasks that end now take effect in the next frame
  main.Frame();
  EXPECT_GT(ended, 0);
}

TEST(RoutinesUnderLoad, TheirRunnerMayGoOnAnotherThread) {
  const Engine::Workers workers(3);
  const auto steps = std::make_shared<std::atomic<int>>(0);
  const auto inner = [](auto count) -> Routine {
    for (int i = 0; i < 5; ++i) {
      ++*count;
      co_yield std::make_shared<Wait>(20us);
    }
  };
  const auto outer = [&](auto count) -> Routine {
    co_yield inner(count);
    co_yield inner(count);
  };
  for (int round = 0; round < 300; ++round) {
    const auto dispatcher = std::make_shared<Util::SingleThreadDispatcher>();
    {
      Coroutines coroutines(dispatcher);
      for (int i = 0; i < 10; ++i) coroutines.Begin(outer(steps));
      // Odd rounds leave time for some of the 20us waits to pass; even rounds let the runner go at
      // once.
      if (round % 2) std::this_thread::sleep_for(50us);
    }
    // Without this, the dispatcher's thread could still hold routines, and with them copies of
    // `steps`.
    dispatcher->WaitToFinish();
    EXPECT_EQ(steps.use_count(), 1);
  }
  EXPECT_GT(*steps, 0);
}

}  // namespace
}  // namespace Qorvel::Core::CustomCoroutines
