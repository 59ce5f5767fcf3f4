/*
 * Checks the utility and coroutine modules in small containers, and the lifecycle and time
 * functions on their own. A SteppedLoop stands for the main thread: time moves and frames run only
 * when a test says so, which makes it possible to look at the state between the two.
 */
#include "core/packages/qdk_dependency_core_util.h"

#include <gtest/gtest.h>

#include "core/dispatchers/application_lifecycle.h"
#include "core/dispatchers/heart_beat.h"
#include "core/dispatchers/time_util.h"
#include "core/files/preferences.h"
#include "core/packages/qdk_dependency_custom_coroutines.h"
#include "core/tasks/task_util.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Core {
namespace {

using namespace std::chrono_literals;

TEST(QdkDependencyCoreUtil, TheGamesContainerBeatsAndEndsDelaysOnTheMainThread) {
  Testing::SteppedLoop main;
  Qdk::Builder builder({"app", "1.0"});
  // The tasks module comes before the engine module on purpose here: its decorator must also apply
  // to the dispatcher whose factory is set later.
  builder.Register<QdkDependencyCoreTasks>();
  builder.Register<QdkDependencyCoreUtilEngine>();
  const Qdk services = builder.Build();

  int beats = 0;
  const auto listener = services.Get<Util::IHeartBeat>()->OnHeartBeat([&] { ++beats; });
  const auto delay = Tasks::TaskUtil::Delay(1s);
  // The second passes on another thread, which has ended before the next line. The delay is still
  // open then, because it completes in a frame of the main loop and not on the thread that moves
  // the clock.
  std::jthread([&] { main.clock.Advance(1s); }).join();
  EXPECT_FALSE(delay.IsCompleted());
  main.loop.RunFrame();
  EXPECT_TRUE(delay.IsDone());
  EXPECT_EQ(beats, 1);
}

TEST(QdkDependencyCoreUtil, OnlyAProgramWithFramesKeepsItsPreferences) {
  const Testing::SteppedLoop main;
  Engine::KeyValueStore store;
  // Default-constructed preferences write to the current store, so the test can look into it from
  // outside.
  const Engine::MakeCurrent<Engine::KeyValueStore> current(store);
  const auto set = [](auto module) {
    Qdk::Builder builder({"app", "1.0"});
    builder.Register<decltype(module)>();
    // The container is a temporary that is gone after this statement, so the preferences have to
    // work without it.
    const auto preferences = builder.Build().template Get<Util::Preferences>();
    preferences->SetInt("visits", 1);
    return preferences->GetInt("visits");
  };
  EXPECT_EQ(set(QdkDependencyCoreUtil()), 1);
  EXPECT_FALSE(store.HasKey("visits"));
  EXPECT_EQ(set(QdkDependencyCoreUtilEngine()), 1);
  EXPECT_TRUE(store.HasKey("visits"));
}

TEST(QdkDependencyCustomCoroutines, RunsRoutinesInTheFramesOfTheMainThread) {
  Testing::SteppedLoop main;
  Engine::KeyValueStore store;
  const Engine::MakeCurrent<Engine::KeyValueStore> current(store);
  Qdk::Builder builder({"app", "1.0"});
  builder.Register<CustomCoroutines::QdkDependencyCustomCoroutines>();
  const Qdk services = builder.Build();
  int frames = 0;
  const auto counting = [&]() -> CustomCoroutines::Routine {
    // The first run stops at the yield with frames still 0, and each resumption adds one, so a
    // count of 2 means two resumptions.
    for (;; ++frames) co_yield std::any();
  };
  services.Get<CustomCoroutines::Coroutines>()->Begin(counting());
  main.Frame();
  main.Frame();
  EXPECT_EQ(frames, 2);
}

TEST(ApplicationLifecycle, AListenerThatThrowsStopsNobody) {
  Util::ApplicationLifecycle lifecycle;
  std::string heard;
  Engine::Lifetime listeners;
  listeners += lifecycle.OnPaused([&](bool paused) { heard += paused ? 'p' : 'r'; });
  // Stands between the two other listeners, so the '.' after each letter proves that the calls
  // went on past the exception.
  listeners += lifecycle.OnPaused([](bool) { throw std::runtime_error("broken"); });
  listeners += lifecycle.OnPaused([&](bool) { heard += '.'; });
  lifecycle.Pause(true);
  lifecycle.Pause(false);
  EXPECT_EQ(heard, "p.r.");
}

TEST(TimeUtil, TimestampsFromOutsideStayWithinTheCalendar) {
  using namespace Util::TimeUtil;
  // Whole seconds are cut off, not rounded: 1999 ms gives 1.
  EXPECT_EQ(DateTimeToTimestamp(Epoch + 1999ms), 1);
  EXPECT_EQ(TimestampToDateTime(1.5), Epoch + 1500ms);
  // A number far beyond the calendar ends at its nearest limit instead of overflowing.
  EXPECT_EQ(TimestampToDateTime(-1e300), EarliestDate);
  EXPECT_EQ(TimestampToDateTime(1e300), LatestDate);
}

}  // namespace
}  // namespace Qorvel::Core
