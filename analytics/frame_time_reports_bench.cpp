#include <benchmark/benchmark.h>

#include "analytics/frame_time_reports.h"

namespace Qorvel::Metrics::Analytics {
namespace {

/// The frames end before the first report is due.
void AMillionFrames(benchmark::State& state) {
  const std::string session;
  const AnalyticsSettings settings;
  FrameTimeReports reports(nullptr, session, settings);
  const GamePlace place{GamePhase::InGame, "77:High:420:320"};
  for (auto _ : state) {
    for (int i = 0; i < 1'000'000; ++i) reports.Add(place, i % 30);
  }
}
BENCHMARK(AMillionFrames)->Unit(benchmark::kMillisecond)->Iterations(10);

}  // namespace
}  // namespace Qorvel::Metrics::Analytics
