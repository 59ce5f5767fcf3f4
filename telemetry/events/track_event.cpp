/*
 * Turns loose members into a telemetry record, and adds further members to a finished one.
 * `MakeTrackEvent` filters, stamps and sorts the members before it serializes them, then strips
 * the braces, so that `AddIfMissing` can append to `Data` as plain text.
 */
#include "telemetry/events/track_event.h"

#include <algorithm>
#include <map>

#include "core/dispatchers/time_util.h"
#include "core/json/json.h"
#include "core/text/json_escapes.h"

namespace Qorvel::Qdk::Services::Track {

using Core::JsonUtil::AppendQuoted;
using Core::JsonUtil::JsonObject;
using Core::JsonUtil::JsonValue;

namespace {

/// As people sort: "isActive" comes before "SNUid".
bool ComesBefore(std::string_view left, std::string_view right) {
  // Folds only A to Z, so the order doesn't depend on a locale.
  const auto lower = [](char letter) {
    return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 'a' - 'A') : letter;
  };
  return std::ranges::lexicographical_compare(left, right, {}, lower, lower);
}

}  // namespace

void TrackEvent::AddIfMissing(std::string_view key, std::string_view text) {
  std::string member(key);
  member += "\":";
  // A quote inside a text is escaped, so this finds only keys.
  if (Data.find(member) != std::string::npos) return;
  // The comma comes first, so `Data` must already hold a member.
  Data.append(",\"").append(member);
  AppendQuoted(Data, text);
}

TrackEvent MakeTrackEvent(std::string name, std::string version,
                          std::vector<JsonObject::Member> members) {
  // Has to come before the check below: nothing but nulls then gives an invalid event, not one
  // that holds only a time.
  std::erase_if(members,
                [](const auto& member) { return member.first.empty() || member.second.IsNull(); });
  if (name.empty() || version.empty() || members.empty()) return {};
  constexpr auto Time = "clientDeviceTs";
  if (std::ranges::find(members, Time, &JsonObject::Member::first) == members.end()) {
    members.emplace_back(Time, Core::Util::TimeUtil::CurrentTimestamp());
  }
  // Equal keys stay in their order, so that the object takes the last value.
  const std::multimap<std::string, JsonValue, decltype(&ComesBefore)> sorted(
      members.begin(), members.end(), ComesBefore);
  std::string json = Core::JsonUtil::Json::Serialize(
      JsonObject(std::vector<JsonObject::Member>(sorted.begin(), sorted.end())));
  return {.Name = std::move(name),
          .Version = std::move(version),
          .Data = WithoutBraces(std::move(json))};
}

std::string WithoutBraces(std::string object) {
  // Cuts both ends without looking at them, so the text must begin and end with its braces:
  // `{"a":1}` becomes `"a":1`, and `{}` becomes empty.
  object.pop_back();
  object.erase(0, 1);
  return object;
}

}  // namespace Qorvel::Qdk::Services::Track
