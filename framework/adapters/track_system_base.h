#pragma once

#include <string>

#include "framework/adapters/analytics_event.h"

namespace Qtr::Tracking {

/// Takes what the game counts to the telemetry service.
class TrackSystemBase {
 public:
  virtual ~TrackSystemBase() = default;

  virtual std::string SessionId() const = 0;
  virtual void Track(const AnalyticsEvent& event) = 0;
};

}  // namespace Qtr::Tracking
