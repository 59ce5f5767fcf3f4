/*
 * Drives delays, exclusive runs, locks, timeouts and retries with a clock that the tests move by
 * hand, so 1000 hours pass without sleeping. A test starts tasks, then advances the clock or
 * settles a completion source, and looks at the outcomes straight away, because continuations run
 * inside that call. Two tests do without the fixture: one needs a frame loop, the other has to
 * destroy the clock midway.
 */
#include "core/tasks/task_util.h"

#include <gtest/gtest.h>
#include <thread>

#include "core/results/result.h"
#include "core/tasks/retry_helper.h"
#include "core/tasks/task_timeouts.h"
#include "testing/console_texts.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Core::Tasks {
namespace {

using namespace std::chrono_literals;
using Engine::Task;
using Engine::TaskCompletionSource;

class TaskUtilTest : public testing::Test {
 protected:
  Engine::SteppedClock clock;
  // Declared after the clock it refers to: members are destroyed in reverse order, so the clock
  // outlives it.
  Engine::MakeCurrent<Engine::Clock> current{clock};
};

TEST_F(TaskUtilTest, DelaysEndInTimeOrWhenCancelled) {
  std::stop_source cancel;
  const auto delay = TaskUtil::Delay(2s);
  const auto cancelled = TaskUtil::Delay(2s, {}, cancel.get_token());
  // The steps add up: at 1.9 s a delay of 2 s is still running, and the next 0.1 s reaches exactly
  // 2 s, which is enough. The other delay ends inside the stop request, without the clock.
  clock.Advance(1900ms);
  EXPECT_FALSE(delay.IsCompleted());
  cancel.request_stop();
  EXPECT_TRUE(cancelled.IsCancelled());
  clock.Advance(100ms);
  EXPECT_TRUE(delay.IsDone());
}

TEST_F(TaskUtilTest, TheFirstOfSeveral) {
  const TaskCompletionSource<int> slow;
  const TaskCompletionSource<int> quick;
  const auto first = TaskUtil::WhenAny<int>({slow.Task(), quick.Task()});
  // A failure counts as an end. The outer task succeeds and holds the failed one, so the error
  // shows one level further in, and the 1 that comes later changes nothing.
  quick.SetError(std::runtime_error("broken"));
  slow.SetResult(1);
  EXPECT_TRUE(first.Result().IsFailed());
  EXPECT_TRUE(first.Result().Error());
  EXPECT_THROW(TaskUtil::WhenAny<int>({}), std::invalid_argument);
}

TEST_F(TaskUtilTest, ExclusiveRunsOfOneIdFollowEachOther) {
  const TaskCompletionSource<> first;
  std::string heard;
  const auto noting = [&](char letter) {
    return [&heard, letter] {
      heard += letter;
      return Task<>::Done();
    };
  };
  const auto run = TaskUtil::RunExclusively([&] { return first.Task(); }, "a");
  // Queued behind the first run. Its exception ends just this run; the one after it still gets its
  // turn.
  TaskUtil::RunExclusively([]() -> Task<> { throw std::runtime_error("broken"); }, "a").Error();
  TaskUtil::RunExclusively(noting('a'), "a");
  TaskUtil::RunExclusively(noting('b'), "b");
  // "b" has a lock of its own, so it is heard while the runs of "a" are still waiting.
  EXPECT_EQ(heard, "b");
  first.SetResult();
  EXPECT_EQ(heard, "ba");
  EXPECT_TRUE(run.IsDone());
}

TEST_F(TaskUtilTest, TooManyExclusiveIdsAreRefused) {
  const TaskCompletionSource<> endless;
  const auto wait = [&] { return endless.Task(); };
  for (int id = 0; id < TaskUtil::MaxExclusiveTasks; ++id) {
    TaskUtil::RunExclusively(wait, std::to_string(id));
  }
  // Ids 0 to 255 hold their locks now, so a 257th gets a failed task. An id in use is still
  // accepted, as it needs no new lock, and its run queues up.
  EXPECT_TRUE(TaskUtil::RunExclusively(wait, "one more").Error());
  EXPECT_FALSE(TaskUtil::RunExclusively(wait, "0").IsCompleted());
  endless.SetResult();
  // The earlier runs have ended and let go of their locks, which makes room for the id refused
  // before.
  EXPECT_TRUE(TaskUtil::RunExclusively(wait, "one more").IsDone());
}

TEST_F(TaskUtilTest, RoutinesKeepWhatTheyHaveCapturedUntilTheyEnd) {
  const TaskCompletionSource<> first;
  const TaskCompletionSource<> second;
  std::string heard;
  // A coroutine made from a lambda reads captures through the lambda object, not from its own
  // frame, so whoever starts it must keep that object until the end. The long text lies in heap
  // memory that is freed with the object.
  const auto routine = [&, kept = std::string("longer than the text's own buffer")]() -> Task<> {
    co_await second.Task();
    heard += kept[0];
  };
  TaskLock lock;
  lock.Lock(routine);
  TaskUtil::RunExclusively(routine, "id");
  QTaskExtensions::Callback(first.Task(), [routine](const Task<>&) { return routine(); });
  // This starts the third routine. Settling the second source then resumes all three, and each
  // adds the 'l' that its text begins with.
  first.SetResult();
  second.SetResult();
  EXPECT_EQ(heard, "lll");
}

TEST_F(TaskUtilTest, ALockEndsManyWaitingSectionsWithoutGrowingTheStack) {
  TaskLock lock;
  const TaskCompletionSource<> first;
  lock.Lock([&] { return first.Task(); });
  int sections = 0;
  // These sections are done as soon as they start. A lock that started the next one from inside
  // the end of the last would nest 100,000 calls deep.
  for (int i = 0; i < 100'000; ++i) {
    lock.Lock([&] {
      ++sections;
      return Task<>::Done();
    });
  }
  first.SetResult();
  EXPECT_EQ(sections, 100'000);
}

TEST_F(TaskUtilTest, Timeouts) {
  const TaskCompletionSource<int> source;
  std::stop_source cancel;
  const auto kept = QTaskExtensions::Timeout(source.Task(), 2s);
  const auto late = QTaskExtensions::Timeout(source.Task(), 1s);
  const auto given_up = QTaskExtensions::WithTimeout(source.Task(), 1s, cancel);
  // The two limits of 1 s have passed. Timeout shows that as a cancelled task, WithTimeout as an
  // empty result and a stop request on the source it was given. The limit of 2 s has time left and
  // still hands on the 5.
  clock.Advance(1500ms);
  EXPECT_TRUE(late.IsCancelled());
  EXPECT_FALSE(given_up.Result());
  EXPECT_TRUE(cancel.stop_requested());
  source.SetResult(5);
  EXPECT_EQ(kept.Result().Result(), 5);
  EXPECT_EQ(QTaskExtensions::WithTimeout(source.Task(), 0s).Result(), 5);
  EXPECT_THROW(QTaskExtensions::WithTimeout(source.Task(), -1s).Result(), std::out_of_range);
}

TEST_F(TaskUtilTest, ATimeoutOfNothingSetsNoLimit) {
  const TaskCompletionSource<> source;
  std::stop_source give_up;
  const auto patient = QTaskExtensions::EndsWithin(source.Task(), 0s);
  const auto forced = QTaskExtensions::EndsWithin(source.Task(), 0s, {}, give_up.get_token());
  // Zero means no limit rather than one that has already passed. A stop request ends such a wait
  // with false, the task's own end with true.
  clock.Advance(1000h);
  EXPECT_FALSE(patient.IsCompleted());
  give_up.request_stop();
  EXPECT_FALSE(forced.Result());
  source.SetResult();
  EXPECT_TRUE(patient.Result());
}

TEST_F(TaskUtilTest, GivingUpInTheMomentWhenTimeRunsOutStopsNoTimer) {
  const TaskCompletionSource<> endless;
  std::stop_source give_up;
  bool has_given_up = false;
  QTaskExtensions::EndsWithin(endless.Task(), 1s, {}, give_up.get_token())
      .Then([&](const Task<bool>&) {
        // The continuation blocks here, in the middle of the clock's step, until another thread
        // has requested the stop. If the timeout still held a lock that the stop callback needs,
        // the join would never return.
        std::jthread([&] { has_given_up = give_up.request_stop(); }).join();
      });
  clock.Advance(1s);
  EXPECT_TRUE(has_given_up);
}

TEST_F(TaskUtilTest, ContinuationsFollowOnlyTheOutcomesTheyAreFor) {
  using QTaskExtensions::CallbackOrForwardErrors;
  const auto next = [](const Task<int>& ended) { return Task<int>::Done(ended.Result() + 1); };
  EXPECT_EQ(CallbackOrForwardErrors(Task<int>::Done(1), next).Result(), 2);
  EXPECT_TRUE(CallbackOrForwardErrors(Task<int>::Cancelled(), next).IsCancelled());
  EXPECT_THROW(
      CallbackOrForwardErrors(Task<int>::Failed(std::runtime_error("broken")), next).Result(),
      std::runtime_error);

  using Answer = Util::Result<int, std::string>;
  const auto count = [](const Task<Answer>& ended) { return ended.Result().SuccessValue(); };
  const auto answered = [&](Answer answer) {
    return QTaskExtensions::CallbackOrLogIfUnsuccessful(Task<Answer>::Done(std::move(answer)),
                                                        count)
        .Result();
  };
  EXPECT_EQ(answered(7), 7);
  // The task is done but its answer is a failure, so the result is the default value of int.
  EXPECT_EQ(answered(Util::Fail("no")), 0);
}

TEST_F(TaskUtilTest, OutcomesAreOnlyGivenOnceTheyAreThere) {
  const TaskCompletionSource<> running;
  const TaskCompletionSource<> target;
  // Outcomes of a running task can't be copied: the call throws and leaves the target open, so it
  // can still be settled later.
  EXPECT_THROW(QTaskExtensions::MarshalResults(target, running.Task()), std::logic_error);
  EXPECT_FALSE(target.Task().IsCompleted());
  const auto ignored = QTaskExtensions::IgnoreExceptions(running.Task());
  EXPECT_FALSE(ignored.IsCompleted());
  running.SetError(std::runtime_error("broken"));
  EXPECT_TRUE(ignored.IsDone());
}

TEST_F(TaskUtilTest, AFailureIsReportedUnlessItsCallerHasSaidOtherwise) {
  const Testing::ConsoleTexts console;
  const auto broken = Task<>::Failed(std::runtime_error("broken"));
  const auto nothing = [](const Task<>&) {};
  EXPECT_TRUE(QTaskExtensions::CallbackOrLogErrors(broken, nothing).IsFailed());
  EXPECT_TRUE(QTaskExtensions::LogIfAnyErrors(broken).IsFailed());
  EXPECT_TRUE(console.empty());
  // The failed task returned here is dropped unread, and that puts one text on the console.
  QTaskExtensions::CallbackOrForwardErrors(broken, nothing);
  EXPECT_EQ(console.size(), 1);
}

TEST(TaskUtil, ADelayComesBackToTheMainThread) {
  Testing::SteppedLoop main;
  std::thread::id ended_on;
  TaskUtil::Delay(1s).Then([&](const Task<>&) { ended_on = std::this_thread::get_id(); });
  std::jthread([&] { main.clock.Advance(1s); }).join();
  // A default id stands for no thread: the second passed on the other thread, but the continuation
  // waits for the next frame of the loop on this one.
  EXPECT_EQ(ended_on, std::thread::id());
  main.loop.RunFrame();
  EXPECT_EQ(ended_on, std::this_thread::get_id());
}

TEST_F(TaskUtilTest, ReportsLimitsThatMakeNoSense) {
  std::vector<std::string> failed;
  using ErrorHandling::Preconditions;
  Preconditions::EnablePreconditionFailCallback(
      [&](const std::string& text) { failed.push_back(text); });
  const RetryHelper<Util::Result<std::string>> helper(
      {}, {.MaxRetries = -1, .RetryIntervalMultiplier = 0.5});
  // The callback refers to the local list, so it must be gone before the list is. The limits -1
  // and 0.5 are reported once each.
  Preconditions::DisablePreconditionFailCallback();
  EXPECT_EQ(failed.size(), 2);
}

TEST(TaskUtil, NobodyWaitsForAClockThatHasGone) {
  std::optional<Engine::SteppedClock> clock(std::in_place);
  std::optional<Engine::MakeCurrent<Engine::Clock>> current(*clock);
  const auto delay = TaskUtil::Delay(1s);
  const TaskCompletionSource<> endless;
  const auto late = QTaskExtensions::EndsWithin(endless.Task(), 1s);
  int attempts = 0;
  RetryHelper<Util::Result<std::string>> helper(
      [&] {
        ++attempts;
        return Task<Util::Result<std::string>>::Done(Util::Fail("no"));
      },
      {});
  const auto retried = helper.RunTask();
  // Goes before the clock it refers to. The helper has failed once and is waiting to retry; the
  // end of the clock must end that wait without counting as time passed, so there is no second
  // attempt.
  current.reset();
  clock.reset();
  EXPECT_TRUE(delay.IsCancelled());
  EXPECT_TRUE(late.IsCompleted());
  EXPECT_TRUE(retried.IsCompleted());
  EXPECT_EQ(attempts, 1);
}

}  // namespace
}  // namespace Qorvel::Core::Tasks
