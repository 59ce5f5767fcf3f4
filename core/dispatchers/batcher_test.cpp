#include "core/dispatchers/batcher.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <list>
#include <thread>

#include "core/dispatchers/engine_thread_dispatcher.h"
#include "core/dispatchers/periodic_job_scheduler.h"
#include "testing/allocations.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Core::Util {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

class BatcherTest : public testing::Test {
 protected:
  using IntBatcher = Batcher<int>;

  IntBatcher::RunJob Answering(BatchRetryType answer) {
    return [this, answer](const std::vector<int>& jobs, const IntBatcher::Callback& callback) {
      batches.push_back(jobs);
      callback(answer);
    };
  }
  Engine::Handle NoteDrops(IntBatcher& batcher) {
    return batcher.OnJobDropped([this](const JobDroppedEventArgs<int>& args) {
      dropped.emplace_back(args.Job, args.Cause);
    });
  }
  void Beat(Engine::Seconds time = 0s) {
    clock.Advance(time);
    heart->Pump();
  }

  Engine::SteppedClock clock;
  Engine::MakeCurrent<Engine::Clock> current{clock};
  std::shared_ptr<ManualHeartBeat> heart = std::make_shared<ManualHeartBeat>();
  std::vector<std::vector<int>> batches;
  std::vector<std::pair<int, JobDroppedCause>> dropped;
};

TEST_F(BatcherTest, ReportsWhatItCannotWorkWith) {
  using ErrorHandling::Preconditions;
  std::vector<std::string> failed;
  Preconditions::EnablePreconditionFailCallback(
      [&](const std::string& text) { failed.push_back(text.substr(text.rfind(". ") + 2)); });
  IntBatcher batcher(nullptr, {}, {.MaxQueuedJobs = 0});
  batcher.SetSettings({.IntervalTimeSpan = -1s});
  Preconditions::DisablePreconditionFailCallback();
  EXPECT_THAT(failed, ElementsAre("value > 0", "heartBeat", "runJob", "value >= TimeSpan.Zero"));
  EXPECT_EQ(batcher.Settings().MaxQueuedJobs, 64000);
}

TEST_F(BatcherTest, ABatchLeavesWhenItIsFullOrTheIntervalHasPassed) {
  IntBatcher batcher(heart, Answering(BatchRetryType::None));
  batcher.Add(0);
  Beat();
  ASSERT_EQ(batches.size(), 1u);  // nothing was sent before, so nothing to wait for

  batcher.Add(std::vector<int>(1999));
  Beat(4900ms);
  EXPECT_EQ(batches.size(), 1u);
  Beat(100ms);
  EXPECT_EQ(batches.size(), 2u);

  batcher.Add(std::vector<int>(1999));
  Beat();
  EXPECT_EQ(batches.size(), 2u);
  batcher.Add(0);
  Beat();
  EXPECT_EQ(batches.size(), 3u);
}

TEST_F(BatcherTest, GoesOnWhenThePlayerSetsTheClockBack) {
  IntBatcher batcher(heart, Answering(BatchRetryType::None));
  batcher.Add(1);
  Beat();
  clock.SetUtcNow(clock.UtcNow() - 24h);
  batcher.Add(2);
  Beat(5s);
  EXPECT_THAT(batches, ElementsAre(ElementsAre(1), ElementsAre(2)));
}

TEST_F(BatcherTest, JobsAreNeverCopied) {
  using Job = std::unique_ptr<int>;  // has no copy constructor
  std::vector<int> sent;
  Batcher<Job> batcher(
      heart,
      [&](const std::vector<Job>& jobs, const Batcher<Job>::Callback& callback) {
        for (const Job& job : jobs) sent.push_back(*job);
        callback(sent.size() < 3 ? BatchRetryType::CountedRetry : BatchRetryType::None);
      },
      {.IntervalTimeSpan = 0s});
  for (int i = 1; i <= 2; ++i) batcher.Add(std::make_unique<int>(i));
  Beat();
  Beat();
  EXPECT_THAT(sent, ElementsAre(1, 2, 1, 2));
}

TEST_F(BatcherTest, TheIntervalCanStartWithTheFirstJob) {
  IntBatcher batcher(heart, Answering(BatchRetryType::None), {.ResetTimerOnNewBatch = true});
  clock.Advance(10s);
  batcher.Add(1);
  Beat(4s);
  EXPECT_THAT(batches, IsEmpty());
  Beat(1s);
  EXPECT_THAT(batches, ElementsAre(ElementsAre(1)));
}

TEST_F(BatcherTest, TheOldestJobsMakeRoom) {
  IntBatcher batcher(heart, Answering(BatchRetryType::None), {.MaxQueuedJobs = 3});
  const auto listener = NoteDrops(batcher);
  for (int job = 1; job <= 4; ++job) batcher.Add(job);
  EXPECT_THAT(dropped, ElementsAre(std::pair(1, JobDroppedCause::QueueSizeExceeded)));
  Beat();
  EXPECT_THAT(batches, ElementsAre(ElementsAre(2, 3, 4)));
}

TEST_F(BatcherTest, CountedRetriesEndAndUncountedOnesDont) {
  IntBatcher counted(heart, Answering(BatchRetryType::CountedRetry), {.IntervalTimeSpan = 0s});
  const auto listener = NoteDrops(counted);
  counted.Add(7);
  for (int i = 0; i < 10; ++i) Beat();
  EXPECT_EQ(batches.size(), 4u);
  EXPECT_THAT(dropped, ElementsAre(std::pair(7, JobDroppedCause::MaxRetriesReached)));

  IntBatcher uncounted(heart, Answering(BatchRetryType::UncountedRetry), {.IntervalTimeSpan = 0s});
  uncounted.Add(8);
  for (int i = 0; i < 10; ++i) Beat();
  EXPECT_EQ(batches.size(), 14u);
}

TEST_F(BatcherTest, SendingThatThrowsLosesNothing) {
  int attempts = 0;
  IntBatcher batcher(heart,
                     [&](const std::vector<int>& jobs, const IntBatcher::Callback& callback) {
                       if (++attempts == 1) throw std::runtime_error("broken");
                       batches.push_back(jobs);
                       callback(BatchRetryType::None);
                     },
                     {.MaxBatchSize = 2, .IntervalTimeSpan = 0s});
  batcher.Add({1, 2, 3});
  Beat();
  EXPECT_THAT(batches, ElementsAre(ElementsAre(3)));
  Beat();
  EXPECT_THAT(batches, ElementsAre(ElementsAre(3), ElementsAre(1, 2)));
}

TEST_F(BatcherTest, AnswersLimitWhatIsOnItsWay) {
  std::vector<IntBatcher::Callback> answers;
  std::optional<IntBatcher> batcher(
      std::in_place, heart,
      [&](const std::vector<int>& jobs, const IntBatcher::Callback& callback) {
        batches.push_back(jobs);
        answers.push_back(callback);
      },
      BatcherSettings{.MaxConcurrentBatches = 1, .MaxBatchSize = 1});
  batcher->Add({1, 2});
  Beat();
  Beat(10s);
  EXPECT_THAT(batches, ElementsAre(ElementsAre(1)));
  EXPECT_FALSE(batcher->DrainBatch());
  answers[0](BatchRetryType::None);
  answers[0](BatchRetryType::CountedRetry);
  EXPECT_EQ(batcher->QueuedJobs(), 1);
  EXPECT_THAT(*batcher->DrainBatch(), ElementsAre(2));
  batcher.reset();
  answers[0](BatchRetryType::CountedRetry);
}

TEST_F(BatcherTest, ListenersMayCancelJobsOfABatch) {
  IntBatcher batcher(heart, Answering(BatchRetryType::None));
  Engine::Lifetime listeners;
  listeners += NoteDrops(batcher);
  listeners += batcher.OnBeforeBatch([](std::vector<CancelableJob<int>>& jobs) {
    for (auto& job : jobs) job.IsCanceled = job.Job != 2;
  });
  batcher.Add({1, 2, 3});
  Beat();
  EXPECT_THAT(batches, ElementsAre(ElementsAre(2)));
  EXPECT_EQ(dropped.size(), 2u);
}

TEST_F(BatcherTest, PausedItSendsOnlyWhenTold) {
  IntBatcher batcher(heart, Answering(BatchRetryType::None));
  batcher.Pause();
  batcher.Add(1);
  Beat(10s);
  EXPECT_THAT(batches, IsEmpty());
  batcher.SendBatchImmediately();
  EXPECT_THAT(batches, ElementsAre(ElementsAre(1)));
}

TEST_F(BatcherTest, SettingsThatMakeNoSense) {
  IntBatcher batcher(heart, Answering(BatchRetryType::None), {.MaxQueuedJobs = 0});
  EXPECT_EQ(batcher.Settings().MaxQueuedJobs, 1);
  batcher.SetSettings({.MaxQueuedJobs = -5, .MaxBatchSize = 10});
  EXPECT_EQ(batcher.Settings().MaxQueuedJobs, 1);
  EXPECT_EQ(batcher.Settings().MaxBatchSize, 10);

  IntBatcher without_heart(nullptr, Answering(BatchRetryType::None));
  without_heart.Add(1);
  EXPECT_EQ(without_heart.QueuedJobs(), 0);
}

TEST_F(BatcherTest, WhoeverSendsMayEndTheBatcher) {
  std::optional<IntBatcher> batcher;
  batcher.emplace(
      heart,
      [&](const std::vector<int>& jobs, const IntBatcher::Callback& callback) {
        batches.push_back(jobs);
        batcher.reset();
        callback(BatchRetryType::CountedRetry);
      },
      BatcherSettings{.MaxBatchSize = 1});
  batcher->Add({1, 2, 3});
  batcher->SendBatchImmediately();
  EXPECT_THAT(batches, ElementsAre(ElementsAre(1)));
}

TEST_F(BatcherTest, JobsOfManyThreadsAllLeaveOnce) {
  std::atomic<int> sent = 0;
  IntBatcher batcher(heart,
                     [&](const std::vector<int>& jobs, const IntBatcher::Callback& callback) {
                       sent += static_cast<int>(jobs.size());
                       callback(BatchRetryType::None);
                     },
                     {.MaxBatchSize = 7, .IntervalTimeSpan = 0s});
  std::vector<std::jthread> threads;
  for (int i = 0; i < 4; ++i) {
    threads.emplace_back([&] {
      for (int job = 0; job < 1000; ++job) batcher.Add(job);
    });
  }
  while (sent < 4000) Beat();
  threads.clear();
  Beat();
  EXPECT_EQ(sent, 4000);
}

TEST(IdleFrames, CostNearlyNothing) {
  Testing::SteppedLoop main;
  EngineUtil::EngineThreadDispatcher dispatcher;
  const auto heart = dispatcher.GenerateHeartBeat();
  std::list<Batcher<int>> batchers;
  std::list<PeriodicJobScheduler> schedulers;
  for (int i = 0; i < 4; ++i) batchers.emplace_back(heart, [](const auto&, const auto&) {});
  for (int i = 0; i < 10; ++i) schedulers.emplace_back(heart).Start(1h);
  main.Frame();

  const auto run_sixty = [&] {
    const auto start = std::chrono::steady_clock::now();
    for (int frame = 0; frame < 60; ++frame) main.Frame();
    return std::chrono::steady_clock::now() - start;
  };
  const auto allocations = Testing::Allocations();
  // Without a sanitizer it takes a small part of this, even on a slow machine.
  constexpr auto Limit = 10ms;
  int attempts = 1000;  // the machine may be busy with other things
  while (run_sixty() >= Limit && attempts > 0) --attempts;
  EXPECT_GT(attempts, 0);
  EXPECT_EQ(Testing::Allocations(), allocations);
}

}  // namespace
}  // namespace Qorvel::Core::Util
