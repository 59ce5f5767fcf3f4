#include "telemetry/events/track_event.h"

#include <algorithm>

#include "core/dispatchers/time_util.h"
#include "core/json/json.h"
#include "core/text/json_escapes.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Qdk::Services::Track {

using Core::JsonUtil::AppendQuoted;
using Core::JsonUtil::JsonObject;

bool TrackEvent::Has(std::string_view key) const {
  // A quote inside a text is escaped, so this finds only keys.
  std::string written = "\"";
  written += key;
  written += "\":";
  return Data.find(written) != std::string::npos;
}

void TrackEvent::Add(std::string_view key, std::string_view text) {
  Data += ',';
  AppendQuoted(Data, key);
  Data += ':';
  AppendQuoted(Data, text);
}

TrackEvent MakeTrackEvent(std::string name, std::string version, EventData data) {
  std::erase_if(data, [](const auto& member) { return member.second.IsNull(); });
  if (data.empty()) return {};
  constexpr auto Time = "clientDeviceTs";
  if (std::ranges::find(data, Time, &JsonObject::Member::first) == data.end()) {
    data.emplace_back(Time, Core::Util::TimeUtil::CurrentTimestamp());
  }
  // As people sort: "isActive" comes before "SNUid".
  std::ranges::sort(data, {}, [](const auto& member) { return Engine::InLowerCase(member.first); });
  const std::string json = Core::JsonUtil::Json::Serialize(JsonObject(std::move(data)));
  return {.Name = std::move(name),
          .Version = std::move(version),
          .Data = json.substr(1, json.size() - 2)};
}

}  // namespace Qorvel::Qdk::Services::Track
