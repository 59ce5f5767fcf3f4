#pragma once

#include <cstdint>
#include <string>

#include "engine/runtime/current.h"
#include "framework/adapters/analytics_event.h"
#include "telemetry/events/track_event.h"

namespace Qtr::Tracking {

/// Takes what the game tells about itself to telemetry. For the main thread.
class TrackSystemBase {
 public:
  static TrackSystemBase& Current() { return *Engine::current<TrackSystemBase>; }

  virtual ~TrackSystemBase() = default;

  /// The stretch of play that the player is in, for events that belong together.
  virtual std::string SessionId() const = 0;
  virtual void Track(const AnalyticsEvent& event) = 0;
  /// For the events that telemetry has records for: `Log(ToTrackEvent(QTrackGameLocale{...}))`.
  virtual void Log(Qorvel::Qdk::Services::Track::TrackEvent event) = 0;
  /// Says that the game's user plays on this device.
  virtual void LogAssociate(std::int64_t user_id) = 0;
  /// Says now and every few minutes that the game is running.
  virtual void StartPingLog() = 0;

 private:
  Engine::MakeCurrent<TrackSystemBase> _current{*this};
};

}  // namespace Qtr::Tracking
