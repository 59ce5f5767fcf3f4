#include <benchmark/benchmark.h>
#include <cstdio>
#include <thread>
#include <vector>

#include "engine/storage/temporary_folder.h"
#include "framework/log/qtr_logger.h"

namespace Qtr::Systems::Logging {
namespace {

/// How long a line holds up the main thread while so many other threads log as fast as they can.
/// May be 20 µs on average.
void LogALine(benchmark::State& state) {
  std::freopen("/dev/null", "w", stderr);
  const Engine::TemporaryFolder folder;
  QtrLogger::Initialize({.Path = folder.Path(), .RotationThreshold = 3, .MaxArchiveFiles = 100});
  const auto log = [] {
    QtrLogger::Info("[PopupSystem]::ShowPopup Popup - Info, Normal, stacking");
  };
  {
    std::vector<std::jthread> others;
    for (int i = 0; i < state.range(0); ++i) {
      others.emplace_back([log](const std::stop_token& stop) {
        while (!stop.stop_requested()) log();
      });
    }
    for (auto _ : state) log();
  }
  QtrLogger::Terminate();
}
BENCHMARK(LogALine)->Arg(0)->Arg(7)->Iterations(10'000)->UseRealTime();

}  // namespace
}  // namespace Qtr::Systems::Logging
