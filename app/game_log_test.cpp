/*
 * Checks that a GameLog leaves the packages with a single rule, which sends everything from Trace
 * up to the console.
 */
#include "app/game_log.h"

#include <gtest/gtest.h>

#include "core/logging/log_config.h"
#include "engine/storage/temporary_folder.h"

namespace Glintara {
namespace {

TEST(GameLog, LetsPackagesWriteEverythingToTheConsole) {
  // Made before the log, which keeps its files there, and removed after it.
  const Engine::TemporaryDataFolder folder;
  const GameLog log;
  const auto rules = Qorvel::Core::QLogger::Config::Current()->LogConfigs();
  // Ends the test here on failure, as rules[0] is read below.
  ASSERT_EQ(rules.size(), 1);
  EXPECT_TRUE(rules[0]->Enable);
  EXPECT_EQ(rules[0]->Level, Qorvel::Core::QLogger::LogLevel::Trace);
  EXPECT_EQ(rules[0]->Pattern, ".*");
  EXPECT_EQ(rules[0]->Appenders, std::set<std::string>{"console"});
}

}  // namespace
}  // namespace Glintara
