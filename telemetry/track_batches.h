#pragma once

#include <optional>
#include <string>
#include <vector>

#include "telemetry/events/track_event.h"
#include "telemetry/track_hooks.h"

/// How the service takes many events at once, and what it answers.
namespace Qorvel::Qdk::Services::Track {

/// What the service says of an event that it didn't like.
struct TrackEventError {
  int ErrorCode = -1;
  std::string ErrorMsg = "unknown error";
  /// It has taken it all the same.
  bool EventHasBeenLogged = false;

  std::string ToString() const { return ErrorMsg; }
};

/// Events that haven't come through the `BatchedTrackService` have no ids. They get a new one
/// together, and their calls are counted.
void Prepare(std::vector<TrackEvent>& events, const TrackHooks& hooks);

/// Only in batches do records have indexes.
void AppendRecord(std::string& json, const TrackEvent& event, bool has_index);
/// The records of each batch, in the order in which the batches began.
std::string WriteBatches(const std::vector<TrackEvent>& events);

enum class TrackBatchKind { Events, Calls };
/// The errors of the events, in their order. Throws when the answer can't be read.
std::vector<std::optional<TrackEventError>> ReadBatchResults(const std::vector<TrackEvent>& events,
                                                             const std::string& answer,
                                                             TrackBatchKind kind);

}  // namespace Qorvel::Qdk::Services::Track
