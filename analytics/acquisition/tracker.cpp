/*
 * Keeps the tracker that games without a container make for themselves. Only `Initialize` fills
 * `own_tracker`, so `TearDown` leaves a container's tracker alone and returns false.
 */
#include "analytics/acquisition/tracker.h"

#include <algorithm>
#include <array>
#include <memory>
#include <string_view>

namespace Qorvel::Metrics::UserAcquisition {

namespace {

/// The tracker that belongs to no container.
std::shared_ptr<UATracker> own_tracker;

}  // namespace

bool Tracker::Initialize(const SessionStartSettings& session, UATracker::Parts parts) {
  if (IsInitialized() || !session.Check()) return false;
  own_tracker = std::make_shared<UATracker>(std::move(parts), UATrackerSettings{});
  return own_tracker->StartTrackingSession(session);
}

bool Tracker::TearDown() {
  if (!own_tracker) return false;
  // Needed besides the reset, because other holders of the pointer could keep the object alive.
  own_tracker->Dispose();
  own_tracker.reset();
  return true;
}

bool Tracker::OnRegistration(const std::string& network) {
  constexpr std::array<std::string_view, 4> OlderNames{"GooglePlay", "Google", "GameCenter",
                                                       "QorvelCircle"};
  // Older names are tried only when this finds nothing, and are sent as given: "GameCenter"
  // becomes registrar=GameCenter.
  if (const auto found = Core::Util::Snid::Find(network)) return OnRegistration(*found);
  return std::ranges::find(OlderNames, network) != OlderNames.end() &&
         TrackCustomEvent("Registration", {{"registrar", network}});
}

}  // namespace Qorvel::Metrics::UserAcquisition
