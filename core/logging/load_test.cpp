#include <atomic>
#include <gtest/gtest.h>
#include <thread>

#include "core/logging/log_config.h"
#include "core/results/result.h"

// Several threads do at once what any thread may do. The thread sanitizer says whether that is
// safe.

namespace Qorvel::Core {
namespace {

TEST(UnderLoad, FailuresChecksAndLogRulesAreForAnyThread) {
  const Util::Result<int, std::string> shared = Util::Fail("known to all");
  std::vector<std::jthread> threads;
  for (int thread = 0; thread < 4; ++thread) {
    threads.emplace_back([&, thread] {
      for (int i = 0; i < 500; ++i) {
        std::atomic<int> heard = 0;
        const auto failures = Util::OnAnyError([&](const auto&) { ++heard; });
        ErrorHandling::Preconditions::EnablePreconditionFailCallback([](const auto&) {});
        EXPECT_EQ(shared.SuccessValue(), 0);
        EXPECT_FALSE(shared.IsSuccessful());
        Util::Fail(thread);
        EXPECT_GE(heard, 1);

        const auto changes = QLogger::Config::OnConfigChanged([&] { ++heard; });
        const auto key = ToText(thread);
        EXPECT_TRUE(QLogger::Config::RegisterAppender(
            key, std::make_shared<QLogger::EngineConsoleAppender>()));
        QLogger::Config::Current()->AddLogConfig(std::make_shared<const QLogger::LogConfig>());
        EXPECT_TRUE(QLogger::Config::UnRegisterAppender(key));
      }
    });
  }
  threads.clear();
  ErrorHandling::Preconditions::DisablePreconditionFailCallback();
}

}  // namespace
}  // namespace Qorvel::Core
