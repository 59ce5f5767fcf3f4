#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <tuple>

#include "analytics/frame_times.h"
#include "engine/runtime/clock.h"
#include "telemetry/batched_track_service.h"
#include "telemetry/events/game_events.h"

namespace Qorvel::Metrics::Analytics {

using Qdk::Services::Track::BatchedTrackService;
using GamePhase = Qdk::Services::Track::QTrackGamePerformance::EGamePhase;

/// Tells telemetry how long frames take: after a minute, or sooner when they are slow, and then
/// each time after twice as long. For the main thread.
class FrameTimeReports {
 public:
  /// `session_id` gives the session that the player is in.
  FrameTimeReports(std::shared_ptr<BatchedTrackService> service,
                   std::function<std::string()> session_id);

  /// Frames with other `user_data` have figures of their own.
  void Add(GamePhase phase, std::string_view user_data, double milliseconds);

 private:
  void Report();
  void Report(GamePhase phase, const std::string& user_data, const TimeFigures& figures) const;

  const std::shared_ptr<BatchedTrackService> _service;
  const std::function<std::string()> _session_id;

  std::map<std::tuple<GamePhase, std::string>, FrameTimes, std::less<>> _frames;

  // Since the last report.
  int _count = 0;
  double _sum = 0;
  Engine::Seconds _last_report;
  int _patience = 1;
};

}  // namespace Qorvel::Metrics::Analytics
