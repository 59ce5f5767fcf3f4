#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>

#include "analytics/frame_times.h"
#include "analytics/game_place.h"
#include "analytics/metrics_log.h"
#include "analytics/report_times.h"
#include "telemetry/batched_track_service.h"

namespace Qorvel::Metrics::Analytics {

using Qdk::Services::Track::BatchedTrackService;

/// Tells telemetry how long frames take: after a minute, or sooner when they are slow, and then
/// each time after twice as long. For the main thread.
class FrameTimeReports {
 public:
  /// `session_id` is always that of the running session. `log` is optional.
  FrameTimeReports(std::shared_ptr<BatchedTrackService> telemetry, const std::string& session_id,
                   std::shared_ptr<MetricsLog> log = {})
      : _telemetry(std::move(telemetry)), _session_id(session_id), _log(std::move(log)) {}

  void Add(const GamePlace& place, double milliseconds);

 private:
  void Report();
  void Report(const GamePlace& place, const TimeFigures& figures) const;

  const std::shared_ptr<BatchedTrackService> _telemetry;
  const std::string& _session_id;
  const std::shared_ptr<MetricsLog> _log;

  std::map<GamePlace, FrameTimes> _frames;
  ReportTimes _report_times;

  // Since the last report.
  int _count = 0;
  double _sum = 0;
};

}  // namespace Qorvel::Metrics::Analytics
