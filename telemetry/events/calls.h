#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/dispatchers/time_util.h"
#include "core/json/record_json.h"
#include "core/values/snid.h"
#include "services/identifiers.h"
#include "services/taxonomy.h"
#include "telemetry/events/track_event.h"

/// Calls, the older kind of telemetry. Their members are sent in this order.
namespace Qorvel::Qdk::Services::Track {

/// Some calls don't wait behind all the others.
bool IsHighPriorityCall(std::string_view type);

/// A call that lacks something makes an invalid event.
template <Record T>
  requires requires { T::TrackType; }
TrackEvent ToTrackEvent(const T& call) {
  if (!call.IsComplete()) return {};
  return {.Name = T::TrackType,
          .Data = WithoutBraces(ToJson(call)),
          .IsHighPriority = IsHighPriorityCall(T::TrackType)};
}

/// The given time, or now.
inline std::int64_t Timestamp(const std::optional<Engine::UtcTime>& time) {
  return time ? Core::Util::TimeUtil::DateTimeToTimestamp(*time)
              : Core::Util::TimeUtil::CurrentTimestamp();
}

void Members(const Taxonomy& taxonomy, auto&& member) {
  member("kingdom", UnlessEmpty(taxonomy.Kingdom));
  member("phylum", UnlessEmpty(taxonomy.Phylum));
  member("class", UnlessEmpty(taxonomy.Class));
  member("family", UnlessEmpty(taxonomy.Family));
  member("genus", UnlessEmpty(taxonomy.Genus));
}

/// Something has happened, `Value` times.
struct CountCall {
  static constexpr auto TrackType = "count";

  std::string Counter;
  std::optional<std::int64_t> Value{};
  Taxonomy Classes{};
  std::optional<std::string> Attribute{};
  std::optional<bool> SampleByUser{};
  std::optional<double> SampleRate{};
  std::optional<Engine::UtcTime> Time{};
  std::optional<std::string> OverrideAppId{};

  bool IsComplete() const { return !Counter.empty(); }
  static void Members(auto& r, auto&& member) {
    member("counter", r.Counter);
    member("clientDeviceTs", Timestamp(r.Time));
    member("value", Core::JsonUtil::JsonValue(r.Value));
    member("attribute", UnlessEmpty(r.Attribute));
    member("sampleByUser", r.SampleByUser);
    member("sampleRate", r.SampleRate);
    member("overrideAppId", UnlessEmpty(r.OverrideAppId));
    Track::Members(r.Classes, member);
  }
};

/// What belongs together: a player and a device, an account and a network.
struct AssociateCall {
  static constexpr auto TrackType = "associate";

  std::string Attribute;
  std::optional<std::string> Value1{};
  Taxonomy Classes{};
  std::optional<std::int64_t> Value2{};
  std::optional<std::int64_t> Value3{};
  std::optional<std::string> Value4{};
  std::optional<Engine::UtcTime> Time{};
  std::optional<Core::Util::Snid> OverrideSnid{};
  std::optional<Common::Qid> Qid{};

  bool IsComplete() const { return !Attribute.empty(); }
  static void Members(auto& r, auto&& member) {
    member("attribute", r.Attribute);
    member("value1", Core::JsonUtil::JsonValue(r.Value1));
    member("clientDeviceTs", Timestamp(r.Time));
    Track::Members(r.Classes, member);
    member("value2", r.Value2);
    member("value3", r.Value3);
    member("value4", UnlessEmpty(r.Value4));
    if (r.OverrideSnid) member("overrideSnid", Core::ToText(r.OverrideSnid->Value()));
    if (r.Qid) member("qid", r.Qid->Value());
  }
};

}  // namespace Qorvel::Qdk::Services::Track
