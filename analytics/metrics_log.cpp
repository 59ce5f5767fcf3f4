/*
 * Turns figures, load times and crashes into JSON descriptions and hands them to the remote log.
 * The public methods take the common fields from `Describe` and add their own behind a separate
 * check. The two checks don't depend on each other, so a metric may arrive with its own fields but
 * without the common ones, or the other way round.
 */
#include "analytics/metrics_log.h"

#include <algorithm>
#include <span>

#include "core/results/multi_preconditions.h"

namespace Qorvel::Metrics::Analytics {

using Core::ErrorHandling::MultiPreconditions;
using Core::ErrorHandling::Preconditions;
using Core::JsonUtil::JsonObject;
using Qdk::Services::Log::PerformanceMetric;

// Pairs the names with the values by index, so both lists must keep the same order. A figure is
// called `name`, an underscore and its own name, and all of them go out as one batch.
void MetricsLog::LogTimes(const std::string& name, const TimeFigures& times,
                          const Origin& origin) const {
  Figures figures;
  for (std::size_t i = 0; i < times.Values.size(); ++i) {
    figures.emplace_back(name + '_' + TimeFigures::Names[i], times.Values[i]);
  }
  LogPerformance(figures, times.Count, origin);
}

void MetricsLog::LogPerformance(const Figures& figures, int samples, const Origin& origin) const {
  std::vector<PerformanceMetric> metrics;
  // Skips the oldest figures at the front: of 130 with a limit of 100, 30 are dropped and those
  // from index 30 on are sent. Without `min`, a shorter list would make the unsigned difference
  // wrap.
  const std::size_t dropped = figures.size() - std::min(figures.size(), _batch_limit);
  for (const auto& [name, value] : std::span(figures).subspan(dropped)) {
    JsonObject description = Describe(name, origin);
    MultiPreconditions checks;
    // A negative value costs just this figure its numbers. `samples` is shared, so 0 takes them
    // from the whole batch.
    checks.True(value >= 0, "builder.FrameTime >= 0");
    checks.True(samples > 0, "builder.NumberOfSamples > 0");
    if (checks.IsSuccessful()) {
      description["frameTime"] = static_cast<double>(value);
      description["numberOfSamples"] = samples;
    }
    metrics.push_back({"analytics_performance", std::move(description)});
  }
  _log->LogPerformance(std::move(metrics));
}

void MetricsLog::LogLoadTime(const std::string& type, Engine::Seconds time,
                             const Origin& origin) const {
  JsonObject description = Describe(type, origin);
  if (Preconditions::True(time.count() >= 0, "builder.LoadTime >= 0")) {
    description["loadTime"] = time.count();
  }
  _log->LogPerformance(PerformanceMetric{"analytics_load_time", std::move(description)});
}

void MetricsLog::LogCrash(const std::string& info, Engine::Seconds session,
                          const Origin& origin) const {
  JsonObject description = Describe("crash", origin);
  // The session's duration sits behind this check too: without a crash text, neither is sent.
  if (Preconditions::NotNullOrEmpty(info, "string.IsNullOrEmpty(builder.CrashInfo)")) {
    description["crashInfo"] = info;
    description["sessionDuration"] = session.count();
  }
  _log->LogPerformance(PerformanceMetric{"analytics_crash", std::move(description)});
}

JsonObject MetricsLog::Describe(const std::string& category, const Origin& origin) const {
  const std::string& version = origin.AppVersion.empty() ? _app.AppVersion : origin.AppVersion;
  // Read when the metric is logged, not when it was measured, and read again for each figure of a
  // batch.
  const double memory = _device->CurrentMemoryMB();
  MultiPreconditions checks;
  checks.NotNullOrEmpty(category, "string.IsNullOrEmpty(builder.Category)");
  checks.NotNullOrEmpty(origin.Place, "string.IsNullOrEmpty(builder.GamePhase)");
  checks.NotNullOrEmpty(version, "string.IsNullOrEmpty(builder.AppVersion)");
  checks.True(memory >= 0, "builder.MemoryUsageMB >= 0");
  // One failed check empties the whole description: without a place, the category and the device
  // are left out as well. Callers still add their own fields to the empty object.
  if (!checks.IsSuccessful()) return {};
  return {{"category", category},
          {"gamePhase", origin.Place},
          {"appVersion", version},
          {"memUsageMB", memory},
          {"sessionId", origin.SessionId},
          {"deviceModel", _device->DeviceModel()},
          {"clientId", int{_device->ClientId()}},
          {"deviceMemoryMB", _device->DeviceMemoryMB()},
          {"carrierName", _device->CarrierName()}};
}

}  // namespace Qorvel::Metrics::Analytics
