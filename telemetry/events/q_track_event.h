#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/dispatchers/time_util.h"
#include "core/json/record_json.h"
#include "telemetry/events/track_event.h"

namespace Qorvel::Qdk::Services::Track {

using EventText = std::optional<std::string>;
using EventNumber = std::optional<std::int64_t>;

/// What every event can say about its origin. Telemetry adds most of it by itself.
///
/// An event is a record like this:
///
///     struct QTrackClientMemory : QTrackEvent {
///       static constexpr auto EventName = "count.client_memory";
///       EventText ClientMemory{};
///
///       static void Members(auto& r, auto&& member) {
///         member("counter", "client_memory");
///         member("kingdom", r.ClientMemory);
///       }
///     };
struct QTrackEvent {
  static constexpr auto EventVersion = "1.0.0";
  /// The event always has its time, so it is valid even when nothing else is set.
  static constexpr bool HasTime = true;
  EventNumber AppLoadId{};
  EventNumber ClientDeviceTs{};
  EventNumber ClientId{};
  EventNumber PlayerId{};

  static void Members(auto& r, auto&& member) {
    member("appLoadId", r.AppLoadId);
    member("clientDeviceTs", r.ClientDeviceTs || !r.HasTime
                                 ? r.ClientDeviceTs
                                 : EventNumber(Core::Util::TimeUtil::CurrentTimestamp()));
    member("clientId", r.ClientId);
    member("playerId", r.PlayerId);
  }
};

/// The member with this text, or else the first one.
template <Qorvel::Detail::HasEnumTexts Enum>
Enum ParseOrFirst(std::string_view text) {
  Enum value{};
  Qorvel::Detail::FromEnumText(text, value);
  return value;
}

/// What `Members` calls while an event is made from a record.
class EventMember {
 public:
  using JsonValue = Core::JsonUtil::JsonValue;

  EventMember() { _members.reserve(16); }

  static constexpr bool Reads() { return false; }

  template <class T, class Form = Qorvel::Detail::NoForm>
  void operator()(const char* key, const T& value, const Form& form = {}) {
    _members.emplace_back(key, ToJsonValue(value, form));
  }

  std::vector<Core::JsonUtil::JsonObject::Member> Take() { return std::move(_members); }

 private:
  template <class T, class Form>
  static JsonValue ToJsonValue(const T& value, const Form& form) {
    if constexpr (Qorvel::Detail::IsOptional<T>) {
      return value ? ToJsonValue(*value, form) : JsonValue();
    } else if constexpr (Qorvel::Detail::IsList<T>) {
      Core::JsonUtil::JsonArray list;
      for (const auto& element : value) list.push_back(ToJsonValue(element, form));
      return list;
    } else if constexpr (Qorvel::Detail::Writes<Form, T>) {
      return form.Write(value);
    } else if constexpr (Qorvel::Detail::HasEnumTexts<T>) {
      return TextOf(value);
    } else {
      return value;
    }
  }

  std::vector<Core::JsonUtil::JsonObject::Member> _members;
};

template <std::derived_from<QTrackEvent> T>
TrackEvent ToTrackEvent(const T& event) {
  if constexpr (requires { event.IsComplete(); }) {
    if (!event.IsComplete()) return {};
  }
  EventMember member;
  QTrackEvent::Members(event, member);
  T::Members(event, member);
  return MakeTrackEvent(event.EventName, event.EventVersion, member.Take());
}

}  // namespace Qorvel::Qdk::Services::Track
