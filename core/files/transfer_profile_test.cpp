#include <gtest/gtest.h>

#include "core/files/storage_profiler.h"

namespace Qorvel::Core::Util {
namespace {

TEST(TransferProfile, ReadsWell) {
  TransferProfile result{.Words = StorageProfiler::Words};
  result.Total.InputBytesList = {3, 1, 123456789, 2};
  result.Total.TransferCallers = {"Save", "Load"};
  result.Targets = {{"queue", result.Total}};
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

  const auto summary = result.GetSummary("run");
  ASSERT_EQ(summary.size(), 2);
  EXPECT_EQ(summary[0].GetInt("inputBytesMin"), 1);
  EXPECT_EQ(summary[0].GetDouble("inputBytesMean"), 30864200);
  EXPECT_EQ(summary[0].GetDouble("inputBytesMedian"), 2.5);
  EXPECT_EQ(summary[0].GetString("fileCallers"), "Load, Save");
  EXPECT_EQ(summary[1].GetLong("inputBytesSummary"), 123456795);
}

}  // namespace
}  // namespace Qorvel::Core::Util
