/*
 * Turns an event into a line of text for a storage and back. What follows the last comma tells the
 * type and the form, and what precedes it is JSON or, in the oldest form, the bare data. FromJob
 * checks the characters, reads the line by its ending, and then checks that the data makes up one
 * whole JSON object. A check that fails or an exception from the reader gives no event, so one
 * damaged line doesn't disturb the others.
 */
#include "telemetry/track_job.h"

#include "core/json/record_json.h"
#include "core/text/json_escapes.h"
#include "engine/runtime/plain_text.h"
#include "engine/runtime/utf8.h"
#include "telemetry/events/track_call.h"

namespace Qorvel::Qdk::Services::Track {

namespace {

// Stored lines end with these texts, so changing one makes older lines unreadable. ToJob spells
// them out itself and has to agree.
constexpr std::string_view CallVersion = "v1";
constexpr std::string_view EventVersion = "v2";
// A single bit, so a stored tag of 3 marks a heartbeat too.
constexpr int HeartbeatTag = 1;

// Has no priority, because ToCall finds it from the type.
struct StoredCall {
  std::string Data;
  std::optional<std::string> BatchUuid;
  std::optional<int> BatchIndex;
  std::optional<int> Tag;

  static void Members(auto& r, auto&& member) {
    member("trackCall", r.Data);
    member("bUuid", r.BatchUuid);
    member("bIndex", r.BatchIndex);
    member("tag", r.Tag);
  }
};

struct StoredEvent {
  std::string Name;
  std::string Version;
  bool IsHighPriority = false;
  std::string Data;
  std::optional<std::string> BatchUuid;
  std::optional<int> BatchIndex;

  static void Members(auto& r, auto&& member) {
    member("eventName", r.Name);
    member("eventVersion", r.Version);
    member("isHPEvent", r.IsHighPriority);
    member("trackEvent", r.Data);
    member("bUuid", r.BatchUuid);
    member("bIndex", r.BatchIndex);
  }
};

TrackEvent ToCall(std::string type, std::string data) {
  // Has to come before the type is moved away in the next line.
  const bool is_high_priority = IsHighPriorityCall(type);
  return {.Name = std::move(type), .Data = std::move(data), .IsHighPriority = is_high_priority};
}

template <class Stored>
TrackEvent WithBatch(TrackEvent event, const Stored& stored) {
  // Takes the id and the index together or not at all. An id "u" without an index leaves the event
  // with neither, and Prepare can then give it new ones.
  if (stored.BatchUuid && !stored.BatchUuid->empty() && stored.BatchIndex.value_or(-1) >= 0) {
    event.BatchUuid = *stored.BatchUuid;
    event.BatchIndex = *stored.BatchIndex;
  }
  return event;
}

bool IsCleanText(std::string_view text) {
  while (!text.empty()) {
    const std::size_t size = text.size();
    const char32_t character = Engine::TakeCharacter(text);
    // The replacement character can stand for a bad byte or be in the text itself. The real one is
    // three bytes long, so just a step of one byte means a bad one.
    const bool is_invalid = character == Engine::ReplacementCharacter && size - text.size() == 1;
    if (character < ' ' || is_invalid) return false;
  }
  return true;
}

/// A damaged event would spoil the request that it is sent with.
bool HasWholeData(const TrackEvent& event) {
  if (!event.IsValid() || !IsCleanText(event.Data)) return false;
  const std::string object = '{' + event.Data + '}';
  Core::JsonUtil::JsonReader reader(object);
  // Data such as "k":1},{"l":2 closes the object early. The reader is then content with the first
  // part, but isn't at the end.
  return reader.ReadDictionary() && reader.IsAtEnd();
}

/// Throws what the reader of JSON throws.
TrackEvent Read(const std::string& data, std::string_view kind) {
  // Leaves what follows the first bar in kind: "count|v1" gives "count" and "v1". From
  // "count|x|v1" remains "x|v1", which is no known version.
  std::string type(Engine::TakeUntil(kind, "|"));
  if (kind.empty()) return ToCall(std::move(type), data);
  if (kind == CallVersion) {
    const auto stored = FromJson<StoredCall>(data);
    if (!stored) return {};
    TrackEvent call = WithBatch(ToCall(std::move(type), stored->Data), *stored);
    call.IsHeartbeat = stored->Tag.value_or(0) & HeartbeatTag;
    return call;
  }
  // The type isn't used here, as an event's name is in its JSON.
  const auto stored = FromJson<StoredEvent>(data);
  if (kind != EventVersion || !stored || stored->Version.empty()) return {};
  return WithBatch({.Name = stored->Name,
                    .Version = stored->Version,
                    .Data = stored->Data,
                    .IsHighPriority = stored->IsHighPriority},
                   *stored);
}

}  // namespace

std::string ToJob(const TrackEvent& event) {
  std::optional<std::string> uuid;
  std::optional<int> index;
  // The index is stored just along with an id, since it means nothing without one.
  if (!event.BatchUuid.empty()) {
    uuid = event.BatchUuid;
    index = event.BatchIndex;
  }
  if (!event.IsCall()) {
    return ToJson(StoredEvent{event.Name, event.Version, event.IsHighPriority, event.Data, uuid,
                              index}) +
           ",|v2";
  }
  const auto tag = event.IsHeartbeat ? std::optional(HeartbeatTag) : std::nullopt;
  return ToJson(StoredCall{event.Data, uuid, index, tag}) + ',' + event.Name + "|v1";
}

std::optional<TrackEvent> FromJob(const Common::JobStorage::StoredJob& job) {
  // The JSON may hold commas, so the last one divides the line. A call's type must therefore
  // contain none.
  const auto comma = job.Text.rfind(',');
  if (comma == std::string::npos || !IsCleanText(job.Text)) return {};
  try {
    TrackEvent event =
        Read(job.Text.substr(0, comma), std::string_view(job.Text).substr(comma + 1));
    if (!HasWholeData(event)) return {};
    event.Place = job.Place;
    return event;
  } catch (const std::exception&) {
    return {};
  }
}

}  // namespace Qorvel::Qdk::Services::Track
