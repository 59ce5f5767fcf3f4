/*
 * Measures the average time of an `Info` call, first from one thread and then from eight at once.
 * Setup and teardown start and end the log outside the measured loop.
 */
#include <benchmark/benchmark.h>
#include <cstdio>
#include <memory>

#include "framework/qtr_logger.h"
#include "testing/temporary_folder.h"

namespace Qtr::Systems::Logging {
namespace {

std::unique_ptr<Testing::TemporaryFolder> folder;

void BeginLog(const benchmark::State&) {
  // Keeps the speed of a terminal out of the result.
  std::freopen("/dev/null", "w", stderr);
  folder = std::make_unique<Testing::TemporaryFolder>();
  QtrLogger::Initialize({.Path = folder->Path(), .RotationThreshold = 3, .MaxArchiveFiles = 100});
}

void EndLog(const benchmark::State&) {
  // Ending the log writes its remaining lines, so the folder has to outlast it.
  QtrLogger::Terminate();
  folder.reset();
}

/// May take 20 µs on average, also while others log.
void LogALine(benchmark::State& state) {
  for (auto _ : state) QtrLogger::Info("[PopupSystem]::ShowPopup Popup - Info, Normal, stacking");
}
BENCHMARK(LogALine)->Setup(BeginLog)->Teardown(EndLog)->Iterations(10'000)->Threads(1)->Threads(8);

}  // namespace
}  // namespace Qtr::Systems::Logging
