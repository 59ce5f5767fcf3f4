/*
 * Fills a profile by hand, compares the whole text report and then single fields of the summary.
 * The clock and the time zone are fixed, which makes the date predictable.
 */
#include <cstdlib>
#include <gtest/gtest.h>

#include "core/files/storage_profiler.h"
#include "engine/runtime/clock.h"

namespace Qorvel::Core::Util {
namespace {

using namespace std::chrono_literals;

TEST(TransferProfile, ReadsWell) {
  TransferProfile result{.Words = StorageProfiler::Words};
  // The sizes are unsorted and one is huge, so that mean and median differ widely: 30864198.75 and
  // 2.5.
  result.Total.InputBytesList = {3, 1, 123456789, 2};
  // The callers are a set, so they come out in alphabetical order as "Load, Save".
  result.Total.TransferCallers = {"Save", "Load"};
  result.Targets = {{"queue", result.Total}};
  // A place without transfers covers the empty lists, whose averages must be 0.
  result.Scopes = {{"Start", 2, {}}};
  EXPECT_EQ(result.ToString(),
            "\nStorage Profiling Results:\n"
            "Total: output=0 bytes (0 transfers), input=123456795 bytes (4 transfers), "
            "output_average=0 bytes, input_average=30864198.75 bytes\n"
            "------------\nStorage transfer per places in code:\n"
            "Place: \"Start\" output=0 bytes (0 transfers), input=0 bytes (0 transfers), "
            "output_average=0 bytes, input_average=0 bytes, calls=2\n"
            "\n------------\nStorage transfer per files:\n"
            "File: \"queue\" output=0 bytes (0 transfers), input=123456795 bytes (4 transfers), "
            "output_average=0 bytes, input_average=30864198.75 bytes\n");

  EXPECT_EQ(result.GetStorageScopeInfo("Start")->NumberOfCalls, 2);
  EXPECT_FALSE(result.GetStorageScopeInfo("End"));

  Engine::SteppedClock clock(std::chrono::sys_days{std::chrono::January / 1 / 2026} + 1ms);
  const Engine::MakeCurrent<Engine::Clock> current(clock);
  ::setenv("TZ", "IST-5:30", 1);
  // In this form of TZ the offset counts westward, so "IST-5:30" is 5:30 ahead of UTC. The
  // variable holds for the whole process and is removed right afterwards.
  const auto summary = result.GetSummary("run");
  ::unsetenv("TZ");
  EXPECT_EQ(summary[0].GetString("dateTime"), "2026-01-01T05:30:00.0010000+05:30");
  ASSERT_EQ(summary.size(), 2);
  EXPECT_EQ(summary[0].GetInt("inputBytesMin"), 1);
  EXPECT_EQ(summary[0].GetDouble("inputBytesMean"), 30864200);
  EXPECT_EQ(summary[0].GetDouble("inputBytesMedian"), 2.5);
  EXPECT_EQ(summary[0].GetString("fileCallers"), "Load, Save");
  EXPECT_EQ(summary[1].GetLong("inputBytesSummary"), 123456795);
}

}  // namespace
}  // namespace Qorvel::Core::Util
