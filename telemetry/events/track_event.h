#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/json/json_value.h"
#include "core/json/record_json.h"

namespace Qorvel::Qdk::Services::Track {

/// One record of telemetry, as it is stored and sent. It is made from
///
/// - an event: a record with an `EventName` and an `EventVersion`, such as `QTrackClientMemory`;
/// - a call, the older kind: a record with a `TrackType`, such as `CountCall`;
/// - `MakeTrackEvent`, for an event that has no record.
struct TrackEvent {
  /// "count.client_memory"; the type alone for a call: "count".
  std::string Name;
  /// Calls have none.
  std::string Version;
  /// The members of a JSON object, without the braces. Never empty in a valid event.
  std::string Data;
  bool IsHighPriority = false;
  /// Counts the telemetry itself, and is sent with the time of sending.
  bool IsHeartbeat = false;

  /// An event that arrives twice is known by these two.
  std::string BatchUuid;
  int BatchIndex = -1;

  bool IsValid() const { return !Name.empty() && !Data.empty(); }
  bool IsCall() const { return Version.empty(); }
  bool Has(std::string_view key) const;
  void Add(std::string_view key, std::string_view text);

  bool operator==(const TrackEvent&) const = default;
};

using EventData = std::vector<Core::JsonUtil::JsonObject::Member>;

/// Sorts the data by key and leaves out nulls. Adds the time if it isn't there. Invalid when there
/// is no data at all.
TrackEvent MakeTrackEvent(std::string name, std::string version, EventData data);

/// The text when there is any: an event leaves out a member that has no value.
inline std::optional<std::string_view> UnlessEmpty(const std::optional<std::string>& text) {
  if (!text || text->empty()) return {};
  return *text;
}

namespace Detail {

/// What `Members` calls while an event is made from a record.
class EventMember {
 public:
  static constexpr bool Reads() { return false; }

  template <class T, class Form = Qorvel::Detail::NoForm>
  void operator()(const char* key, const T& value, const Form& form = {}) {
    _data.emplace_back(key, ToJsonValue(value, form));
  }

  EventData TakeData() { return std::move(_data); }

 private:
  template <class T, class Form>
  static Core::JsonUtil::JsonValue ToJsonValue(const T& value, const Form& form) {
    if constexpr (Qorvel::Detail::IsOptional<T>) {
      if (!value) return nullptr;
      return ToJsonValue(*value, form);
    } else if constexpr (Qorvel::Detail::IsList<T>) {
      Core::JsonUtil::JsonArray list;
      for (const auto& element : value) list.push_back(ToJsonValue(element, form));
      return list;
    } else if constexpr (Qorvel::Detail::Writes<Form, T>) {
      return form.Write(value);
    } else if constexpr (Qorvel::Detail::HasEnumTexts<T>) {
      const auto texts = EnumTexts(value);
      const auto index = static_cast<std::size_t>(value);
      return texts[index < texts.size() ? index : 0];
    } else {
      return value;
    }
  }

  EventData _data;
};

}  // namespace Detail

template <Record T>
  requires requires { T::EventName; }
TrackEvent ToTrackEvent(const T& event) {
  Detail::EventMember member;
  T::Members(event, member);
  return MakeTrackEvent(T::EventName, T::EventVersion, member.TakeData());
}

/// The members keep their order. A call that lacks something is invalid.
template <Record T>
  requires requires { T::TrackType; }
TrackEvent ToTrackEvent(const T& call) {
  if (!call.IsComplete()) return {};
  const std::string json = ToJson(call);
  return {.Name = T::TrackType, .Data = json.substr(1, json.size() - 2)};
}

}  // namespace Qorvel::Qdk::Services::Track
