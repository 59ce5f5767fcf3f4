#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "analytics/analytics_service.h"
#include "core/device/device_info_base.h"
#include "engine/runtime/lifetime.h"
#include "framework/display/performance_system.h"

namespace Glintara {

/// Tells how long frames take, apart for lobby and matches, and for each quality of the graphics.
class FrameRateTracker {
 public:
  FrameRateTracker(std::shared_ptr<Qorvel::Metrics::Analytics::AnalyticsService> analytics,
                   std::shared_ptr<Qorvel::Core::Platform::DeviceInfoBase> device,
                   const Qtr::Performance::PerformanceSystem& performance);

 private:
  void CountFrame();
  /// Lobby or match. While another scene is shown, the last of these phases still counts.
  Qorvel::Metrics::Analytics::GamePhase Phase() const;
  /// "77:High:420:320": the build, the tier of the graphics, and the density of screen and picture.
  std::string Circumstances() const;

  const std::shared_ptr<Qorvel::Metrics::Analytics::AnalyticsService> _analytics;
  const std::shared_ptr<Qorvel::Core::Platform::DeviceInfoBase> _device;
  const Qtr::Performance::PerformanceSystem& _performance;

  Qorvel::Metrics::Analytics::GamePhase _phase =
      Qorvel::Metrics::Analytics::GamePhase::InAppStartLoading;
  int _frames = 0;
  std::string_view _tier;

  const Engine::Handle _counting;
};

}  // namespace Glintara
