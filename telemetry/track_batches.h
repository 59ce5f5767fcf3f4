#pragma once

#include <optional>
#include <string>
#include <vector>

#include "telemetry/events/track_event.h"
#include "telemetry/track_hooks.h"

/// How the service takes many events at once, and what it answers.
namespace Qorvel::Qdk::Services::Track {

/// What the service says about an event in which something is wrong.
struct TrackEventError {
  int ErrorCode = -1;
  std::string ErrorMsg = "unknown error";
  /// Whether the service has taken the event all the same.
  bool EventHasBeenLogged = false;

  std::string ToString() const { return ErrorMsg; }
};

/// Gives ids to events that have none because they haven't come through the `BatchedTrackService`,
/// and counts the calls among them.
void Prepare(std::vector<TrackEvent>& events, const TrackHooks& hooks);

/// `has_index` is true for the records of a batch.
void AppendRecord(std::string& json, const TrackEvent& event, bool has_index);
/// The records of each batch, in the order in which the batches began.
std::string WriteBatches(const std::vector<TrackEvent>& events);

enum class TrackBatchKind { Events, Calls };
/// The errors of the events, in their order. Throws when the answer can't be read.
std::vector<std::optional<TrackEventError>> ReadBatchResults(const std::vector<TrackEvent>& events,
                                                             const std::string& answer,
                                                             TrackBatchKind kind);

}  // namespace Qorvel::Qdk::Services::Track
