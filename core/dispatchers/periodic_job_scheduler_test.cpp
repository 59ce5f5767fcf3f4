#include "core/dispatchers/periodic_job_scheduler.h"

#include <gtest/gtest.h>

namespace Qorvel::Core::Util {
namespace {

using namespace std::chrono_literals;

class PeriodicJobSchedulerTest : public testing::Test {
 protected:
  void Beat(Engine::Seconds time = 0s) {
    clock.Advance(time);
    heart->Pump();
  }

  Engine::SteppedClock clock;
  Engine::MakeCurrent<Engine::Clock> current{clock};
  std::shared_ptr<ManualHeartBeat> heart = std::make_shared<ManualHeartBeat>();
};

TEST_F(PeriodicJobSchedulerTest, CallsOncePerIntervalAndOnceAfterASilence) {
  PeriodicJobScheduler scheduler(heart);
  int calls = 0;
  const auto listener = scheduler.OnUpdate([&] { ++calls; });
  EXPECT_TRUE(scheduler.Start());
  EXPECT_FALSE(scheduler.Start());
  Beat();
  EXPECT_EQ(calls, 1);
  Beat(59s);
  EXPECT_EQ(calls, 1);
  Beat(1s);
  EXPECT_EQ(calls, 2);
  Beat(600s);
  Beat();
  EXPECT_EQ(calls, 3);
  EXPECT_TRUE(scheduler.Stop());
  EXPECT_FALSE(scheduler.Stop());
  Beat(600s);
  EXPECT_EQ(calls, 3);
}

TEST_F(PeriodicJobSchedulerTest, GoesOnWhenThePlayerSetsTheClockBack) {
  PeriodicJobScheduler scheduler(heart);
  int calls = 0;
  const auto listener = scheduler.OnUpdate([&] { ++calls; });
  scheduler.Start();
  Beat();
  clock.SetUtcNow(clock.UtcNow() - 24h);
  Beat(60s);
  EXPECT_EQ(calls, 2);
}

TEST_F(PeriodicJobSchedulerTest, WaitsForItsInitialDelayAndRefusesEmptyIntervals) {
  PeriodicJobScheduler scheduler(heart, 60s);
  int calls = 0;
  const auto listener = scheduler.OnUpdate([&] { ++calls; });
  scheduler.SetInterval(0s);
  EXPECT_EQ(scheduler.Interval(), 60s);
  scheduler.Start(10s);
  Beat(9900ms);
  EXPECT_EQ(calls, 0);
  Beat(100ms);
  EXPECT_EQ(calls, 1);

  EXPECT_FALSE(PeriodicJobScheduler(nullptr).Start());
  EXPECT_FALSE(PeriodicJobScheduler(heart, 0s).Start());
}

}  // namespace
}  // namespace Qorvel::Core::Util
