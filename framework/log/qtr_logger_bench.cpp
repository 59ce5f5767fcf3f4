#include <benchmark/benchmark.h>
#include <chrono>
#include <cstdio>
#include <thread>
#include <vector>

#include "engine/storage/temporary_folder.h"
#include "framework/log/qtr_logger.h"
#include "testing/full_disk.h"

namespace Qtr::Systems::Logging {
namespace {

/// How long a line holds up the main thread while so many other threads log as fast as they can,
/// and while the disk fills up again and again. May be 20 µs on average.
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
    if (state.range(1)) {
      others.emplace_back([](const std::stop_token& stop) {
        while (!stop.stop_requested()) {
          const Testing::FullDisk full(1000);
          std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
      });
    }
    for (auto _ : state) log();
  }
  QtrLogger::Terminate();
}
BENCHMARK(LogALine)
    ->ArgNames({"others", "full"})
    ->Args({0, false})
    ->Args({7, false})
    ->Args({7, true})
    ->Iterations(10'000)
    ->UseRealTime();

}  // namespace
}  // namespace Qtr::Systems::Logging
