#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "core/dispatchers/time_util.h"
#include "core/json/record_json.h"
#include "core/values/client_id.h"
#include "core/values/snid.h"
#include "services/identifiers.h"
#include "services/taxonomy.h"
#include "telemetry/events/track_event.h"

/// A call is the older kind of telemetry: a record with a `TrackType`, whose members are sent in
/// their order. When one has to be there that may be missing, `IsComplete` says whether it is.
namespace Qorvel::Qdk::Services::Track {

/// Some calls don't wait behind all the others.
bool IsHighPriorityCall(std::string_view type);

template <Record T>
  requires requires { T::TrackType; }
TrackEvent ToTrackEvent(const T& call) {
  if constexpr (requires { call.IsComplete(); }) {
    if (!call.IsComplete()) return {};
  }
  return {.Name = T::TrackType,
          .Data = WithoutBraces(ToJson(call)),
          .IsHighPriority = IsHighPriorityCall(T::TrackType)};
}

using CallText = std::optional<std::string>;
using CallNumber = std::optional<std::int64_t>;
using CallTime = std::optional<Engine::UtcTime>;

inline Engine::UtcTime OrNow(const CallTime& time) {
  return time ? *time : Core::Util::TimeUtil::CurrentDateTime();
}

/// Writes an id as its number, and a time as seconds.
inline constexpr struct {
  Core::JsonUtil::JsonValue Write(Engine::UtcTime time) const {
    return Core::Util::TimeUtil::DateTimeToTimestamp(time);
  }
  Core::JsonUtil::JsonValue Write(Core::Util::Snid network) const { return network.Value(); }
  Core::JsonUtil::JsonValue Write(Core::Util::ClientId client) const { return int{client}; }
  Core::JsonUtil::JsonValue Write(Common::Qid account) const { return account.Value(); }
} AsNumber;

/// The number of a network as a text.
inline constexpr struct {
  Core::JsonUtil::JsonValue Write(Core::Util::Snid network) const {
    return Core::ToText(network.Value());
  }
} AsNumberText;

void Members(const Taxonomy& taxonomy, auto&& member) {
  member("kingdom", UnlessEmpty(taxonomy.Kingdom));
  member("phylum", UnlessEmpty(taxonomy.Phylum));
  member("class", UnlessEmpty(taxonomy.Class));
  member("family", UnlessEmpty(taxonomy.Family));
  member("genus", UnlessEmpty(taxonomy.Genus));
}

}  // namespace Qorvel::Qdk::Services::Track
