#include "telemetry/events/track_event.h"

#include <algorithm>

#include "core/dispatchers/time_util.h"
#include "core/json/json.h"
#include "core/text/json_escapes.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Qdk::Services::Track {

using Core::JsonUtil::AppendQuoted;
using Core::JsonUtil::JsonObject;

void TrackEvent::AddIfMissing(std::string_view key, std::string_view text) {
  std::string member;
  AppendQuoted(member, key);
  member += ':';
  // A quote inside a text is escaped, so this finds only keys.
  if (Data.find(member) != std::string::npos) return;
  Data += ',' + member;
  AppendQuoted(Data, text);
}

TrackEvent MakeTrackEvent(std::string name, std::string version,
                          std::vector<JsonObject::Member> members) {
  std::erase_if(members, [](const auto& member) { return member.second.IsNull(); });
  if (members.empty()) return {};
  constexpr auto Time = "clientDeviceTs";
  if (std::ranges::find(members, Time, &JsonObject::Member::first) == members.end()) {
    members.emplace_back(Time, Core::Util::TimeUtil::CurrentTimestamp());
  }
  // As people sort: "isActive" comes before "SNUid".
  std::ranges::sort(members, {},
                    [](const auto& member) { return Engine::InLowerCase(member.first); });
  const std::string json = Core::JsonUtil::Json::Serialize(JsonObject(std::move(members)));
  return {.Name = std::move(name),
          .Version = std::move(version),
          .Data = json.substr(1, json.size() - 2)};
}

}  // namespace Qorvel::Qdk::Services::Track
