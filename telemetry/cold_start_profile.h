#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/device/device_info_base.h"
#include "telemetry/events/track_event.h"

namespace Qorvel::Qdk::Services::Track {

struct ColdStart {
  /// The id of the launch before this one.
  std::int64_t LastColdId = 0;
  std::int64_t ServerLoadId = 0;
  std::int64_t ColdStarts = 0;
  std::string Action;
  bool IsAnalyticsTriggered = false;
  std::string AppId;
  std::string AppVersion;
  /// Since the launch before this one.
  bool IsNewVersion = false;
};

/// Describes the game and the device, in a fixed order.
void LogColdStartProfile(const ColdStart& start, const Core::Platform::DeviceInfoBase& device,
                         const std::function<void(TrackEvent)>& log);

}  // namespace Qorvel::Qdk::Services::Track
