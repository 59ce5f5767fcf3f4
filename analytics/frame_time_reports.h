#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>

#include "analytics/analytics_settings.h"
#include "analytics/frame_times.h"
#include "analytics/game_place.h"
#include "analytics/metrics_log.h"
#include "analytics/report_times.h"
#include "telemetry/batched_track_service.h"

namespace Qorvel::Metrics::Analytics {

using Qdk::Services::Track::BatchedTrackService;

/// Tells telemetry how long frames take: the more seldom, the longer the game runs. For the main
/// thread.
class FrameTimeReports {
 public:
  /// `session_id` is always that of the running session. `log` is optional.
  FrameTimeReports(std::shared_ptr<BatchedTrackService> telemetry, const std::string& session_id,
                   const AnalyticsSettings& settings, std::shared_ptr<MetricsLog> log = {})
      : _telemetry(std::move(telemetry)),
        _session_id(session_id),
        _settings(settings),
        _log(std::move(log)) {}

  /// The application starts. The wait for the first report begins anew.
  void Begin() { _report_times.Begin(); }
  void Add(const GamePlace& place, double milliseconds);

 private:
  void Report();
  void Report(const GamePlace& place, const TimeFigures& figures) const;

  const std::shared_ptr<BatchedTrackService> _telemetry;
  const std::string& _session_id;
  const AnalyticsSettings& _settings;
  const std::shared_ptr<MetricsLog> _log;

  std::map<GamePlace, FrameTimes> _frames;
  ReportTimes _report_times{_settings.FrameRateLimiterMultiplier};

  // Since the last report.
  int _count = 0;
  double _sum = 0;
};

}  // namespace Qorvel::Metrics::Analytics
