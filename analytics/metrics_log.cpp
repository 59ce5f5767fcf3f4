#include "analytics/metrics_log.h"

namespace Qorvel::Metrics::Analytics {

using Core::JsonUtil::JsonObject;
using Qdk::Services::Log::PerformanceMetric;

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
  for (const auto& [name, value] : figures) {
    JsonObject description = Describe(name, origin);
    description["frameTime"] = static_cast<double>(value);
    description["numberOfSamples"] = samples;
    metrics.push_back({"analytics_performance", std::move(description)});
  }
  _log->LogPerformance(std::move(metrics));
}

void MetricsLog::LogLoadTime(const std::string& type, Engine::Seconds time,
                             const Origin& origin) const {
  JsonObject description = Describe(type, origin);
  description["loadTime"] = time.count();
  _log->LogPerformance(PerformanceMetric{"analytics_load_time", std::move(description)});
}

void MetricsLog::LogCrash(const std::string& info, Engine::Seconds session,
                          const Origin& origin) const {
  JsonObject description = Describe("crash", origin);
  description["crashInfo"] = info;
  description["sessionDuration"] = session.count();
  _log->LogPerformance(PerformanceMetric{"analytics_crash", std::move(description)});
}

JsonObject MetricsLog::Describe(const std::string& category, const Origin& origin) const {
  return {{"category", category},
          {"gamePhase", origin.Place},
          {"appVersion", _app.AppVersion},
          {"memUsageMB", _device->CurrentMemoryMB()},
          {"sessionId", origin.SessionId},
          {"deviceModel", _device->DeviceModel()},
          {"clientId", int{_device->ClientId()}},
          {"deviceMemoryMB", _device->DeviceMemoryMB()},
          {"carrierName", _device->CarrierName()}};
}

}  // namespace Qorvel::Metrics::Analytics
