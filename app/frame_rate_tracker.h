#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "analytics/frame_time_reports.h"
#include "core/device/device_info_base.h"
#include "engine/runtime/lifetime.h"
#include "framework/display/performance_system.h"

namespace Glintara {

/// Tells how long frames take, apart for lobby and matches, and for each quality of the graphics.
class FrameRateTracker {
 public:
  FrameRateTracker(std::shared_ptr<Qorvel::Metrics::Analytics::BatchedTrackService> telemetry,
                   std::shared_ptr<Qorvel::Core::Platform::DeviceInfoBase> device,
                   const Qtr::Performance::PerformanceSystem& performance);

 private:
  void CountFrame();
  /// Between lobby and match it is still the last one.
  void FollowScene();
  /// "77:High:420:320": the build, the tier of the graphics, and the density of screen and picture.
  const std::string& Circumstances();

  const std::shared_ptr<Qorvel::Core::Platform::DeviceInfoBase> _device;
  const Qtr::Performance::PerformanceSystem& _performance;
  Qorvel::Metrics::Analytics::FrameTimeReports _reports;

  Qorvel::Metrics::Analytics::GamePhase _phase =
      Qorvel::Metrics::Analytics::GamePhase::InAppStartLoading;
  int _frames = 0;
  std::string_view _tier;
  std::string _circumstances;

  const Engine::Handle _counting;
};

}  // namespace Glintara
