/*
 * Checks when attempts are made and what ends them, on a clock that moves only when a test
 * advances it. The fixture wraps each operation so that the time of every attempt is noted before
 * it runs.
 */
#include "core/tasks/retry_helper.h"

#include <gtest/gtest.h>
#include <vector>

#include "core/results/result.h"

namespace Qorvel::Core::Tasks {
namespace {

using namespace std::chrono_literals;
using Engine::Task;

class RetryHelperTest : public testing::Test {
 protected:
  using Answer = Util::Result<std::string>;

  // The first wait of 1 second and the factor 2 are the defaults. Six retries allow seven
  // attempts.
  static constexpr RetrySettings Settings{.MaxRetries = 6, .MaxRetryDelay = Engine::Seconds{10}};

  RetryHelper<Answer> Retrying(std::function<Task<Answer>()> attempt,
                               const RetrySettings& settings = Settings) {
    return RetryHelper<Answer>(
        [this, attempt = std::move(attempt)] {
          attempt_times.push_back(static_cast<int>(clock.RealTime().count()));
          return attempt();
        },
        settings);
  }
  void Run(int seconds) {
    for (int i = 0; i < seconds; ++i) clock.Advance(1s);
  }
  // The task itself is done; only its result is a failure.
  static Task<Answer> Failing() { return Task<Answer>::Done(Answer(Util::Fail("no"))); }

  Engine::SteppedClock clock;
  // Refers to the clock, so it must come after it and be destroyed before it.
  Engine::MakeCurrent<Engine::Clock> current{clock};
  std::vector<int> attempt_times;
};

TEST_F(RetryHelperTest, WaitsGrowUpToTheirLimitAndTheLastOutcomeCounts) {
  auto helper = Retrying(Failing);
  const auto outcome = helper.RunTask();
  Run(100);
  // The waits are 1, 2, 4 and 8 seconds, then 10 twice, because 16 is cut to the limit.
  EXPECT_EQ(attempt_times, (std::vector{0, 1, 3, 7, 15, 25, 35}));
  EXPECT_FALSE(outcome.Result().IsSuccessful());
}

TEST_F(RetryHelperTest, FailuresOfEveryKindAreTriedAgainUntilSuccess) {
  int attempts = 0;
  auto helper = Retrying([&]() -> Task<Answer> {
    // Thrown before there is a task; the helper turns it into a failed one. The third attempt
    // succeeds after 1 + 2 seconds.
    if (++attempts == 1) throw std::runtime_error("broken before it began");
    if (attempts == 2) return Task<Answer>::Failed(std::runtime_error("broken"));
    return Task<Answer>::Done(Answer::Success());
  });
  const auto outcome = helper.RunTask();
  Run(3);
  EXPECT_TRUE(outcome.Result().IsSuccessful());
}

TEST_F(RetryHelperTest, CancellationAndStopEndIt) {
  EXPECT_TRUE(Retrying(Task<Answer>::Cancelled).RunTask().IsCancelled());

  attempt_times.clear();
  auto helper = Retrying(Failing);
  const auto outcome = helper.RunTask();
  // The first attempt has already failed, so this falls into the wait.
  helper.Stop();
  Run(10);
  EXPECT_EQ(attempt_times.size(), 2u);  // one more attempt after the wait
  EXPECT_TRUE(outcome.IsDone());
}

TEST_F(RetryHelperTest, AWaitCanBeCutShort) {
  auto helper = Retrying(Failing, {.InitialDelay = 30s});
  const auto outcome = helper.RunTask();
  helper.ForceRetryNow();
  EXPECT_EQ(attempt_times, (std::vector{0, 0}));
  // Cutting the wait short doesn't reset its growth: 30 seconds double to 60, so the third attempt
  // comes at second 60 and not at 59.
  Run(59);
  EXPECT_EQ(attempt_times.size(), 2u);
  Run(1);
  EXPECT_EQ(attempt_times.size(), 3u);
}

}  // namespace
}  // namespace Qorvel::Core::Tasks
