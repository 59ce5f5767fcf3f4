#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/dispatchers/time_util.h"
#include "core/json/json_value.h"
#include "engine/runtime/clock.h"
#include "services/job_storage.h"

namespace Qorvel::Qdk::Services::Track {

/// One record of telemetry, as it is stored and sent. `ToTrackEvent` makes it from an event, such
/// as `QTrackClientMemory`, or from a call, the older kind, such as `CountCall`.
struct TrackEvent {
  /// "count.client_memory"; only the type of a call: "count".
  std::string Name;
  /// Calls have none.
  std::string Version;
  /// The members of a JSON object, without the braces.
  std::string Data;
  bool IsHighPriority = false;
  /// Counts the telemetry itself, and is sent with the time of sending.
  bool IsHeartbeat = false;

  /// An event that arrives twice is known by these two.
  std::string BatchUuid;
  int BatchIndex = -1;

  /// Where a storage keeps it.
  int Place = Common::JobStorage::Nowhere;

  bool IsValid() const { return !Name.empty() && !Data.empty(); }
  bool IsCall() const { return Version.empty(); }
  void AddIfMissing(std::string_view key, std::string_view text);
};

/// For an event that has no type of its own. Sorts the members by key, and leaves out nulls and
/// empty keys; of a repeated key, the last value counts. Without a name, a version or any member
/// the event is invalid, otherwise it gets the time if it has none.
TrackEvent MakeTrackEvent(std::string name, std::string version,
                          std::vector<Core::JsonUtil::JsonObject::Member> members);

/// The members of a JSON object that has some.
std::string WithoutBraces(std::string object);

/// "1990-03-05". The earliest date stands for none.
inline std::optional<std::string> DateText(const std::optional<Engine::UtcTime>& date) {
  if (!date || *date == Core::Util::TimeUtil::EarliestDate) return {};
  return Engine::TimeText(*date, "%Y-%m-%d");
}

/// For members that are left out when their text is empty. Other members are sent with an empty
/// text.
inline std::optional<std::string_view> UnlessEmpty(const std::optional<std::string>& text) {
  if (!text || text->empty()) return {};
  return *text;
}

}  // namespace Qorvel::Qdk::Services::Track
