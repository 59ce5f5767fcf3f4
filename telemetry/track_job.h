#pragma once

#include <optional>
#include <string>

#include "telemetry/events/track_event.h"

/// An event as the line of text that a storage keeps. Events end with "|v2", calls with their type
/// and "|v1". Calls of the first versions end with their type alone.
namespace Qorvel::Qdk::Services::Track {

std::string ToJob(const TrackEvent& event);
/// None when the line is damaged or of another kind.
std::optional<TrackEvent> FromJob(const Common::JobStorage::StoredJob& job);

}  // namespace Qorvel::Qdk::Services::Track
