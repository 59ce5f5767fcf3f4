/*
 * Turns replies of the messaging service into typed messages and read states. ParseIamMessages
 * reads four lists, and each item goes through ParseMessage, which returns a message, returns
 * nothing for one that isn't meant to be shown, or throws. ParseList swallows runtime errors per
 * item, while ParseIamMetadata lets them through to its caller.
 */
#include "services/messaging/in_app_messages.h"

#include <stdexcept>

#include "core/dispatchers/time_util.h"
#include "core/values/string_util.h"

namespace Qorvel::Qdk::Services::Messaging {

using Core::JsonUtil::JsonObject;
using Core::Platform::Platform;

namespace {

std::string_view NameOf(Platform platform) {
  switch (platform) {
    case Platform::iOS:
      return "ios";
    case Platform::Android:
      return "android";
    case Platform::Windows:
      return "windows";
    case Platform::macOS:
      return "mac";
    default:
      return "";
  }
}

// Throws std::runtime_error, the type that ParseList catches, so one bad number or time costs only
// its own message.
template <class T>
T Parse(const std::string& text) {
  const auto value = Core::Util::StringUtil::TryParseInvariant<T>(text);
  if (!value) throw std::runtime_error("Unreadable value: " + text);
  return *value;
}

/// What the template says for this platform, or for all.
const JsonObject* FindPlatform(const JsonObject& platforms, Platform platform) {
  // The first match in the object's order wins, whether it is "all" or the platform's own name.
  // Values that aren't objects are passed over.
  for (const auto& [name, value] : platforms) {
    const auto* settings = value.As<JsonObject>();
    if (settings && (name == "all" || name == NameOf(platform))) return settings;
  }
  return nullptr;
}

/// None when the message is hidden, or for another platform or channel.
std::optional<IamMessagePayload> ParseMessage(const JsonObject& item, Platform platform) {
  const auto& meta = item.GetObjectOrThrow<JsonObject>("meta");
  const auto& content = meta.GetObjectOrThrow<JsonObject>("template");
  const auto channel = meta.GetOrThrow<std::string>("channel");
  const auto* settings = FindPlatform(content.GetObjectOrThrow<JsonObject>("platform"), platform);
  // Tested before the remaining fields are read, so a hidden message may lack a subject or an end
  // time without causing an error.
  if (!settings || settings->GetBool("hide") || (channel != "iam" && channel != "newsfeed")) {
    return {};
  }
  // The id can come under two spellings. When messageId gives 0, messageID is read instead and
  // must then be present.
  const int id = item.GetInt("messageId");
  IamMessagePayload message{
      .Id = id != 0 ? id : item.GetOrThrow<int>("messageID"),
      .Type = channel == "iam" ? IamType::InAppMessage : IamType::NewsFeedItem,
      .Title = content.GetOrThrow<std::string>("subject"),
      .Content = content.GetOrThrow<std::string>("contents"),
      .ShortTitle = content.GetString("panel_title"),
      .ShortContent = content.GetString("panel_desc"),
      .SendKey = meta.GetOrThrow<std::string>("sendkey"),
      .CreatedTime = Core::Util::TimeUtil::TimestampToDateTime(item.GetDouble("creationTime")),
      .EndTime = Parse<Engine::UtcTime>(content.GetOrThrow<std::string>("endtime")),
      .MaxViewCount = Parse<int>(content.GetOrThrow<std::string>("max_view_count")),
      .CoolDownHours = Parse<int>(content.GetOrThrow<std::string>("cooldown")),
      .Priority = settings->GetInt("priority"),
      .UserData = meta.GetDictionary("vars"),
      .LocalizedUserData = meta.GetDictionary("loc_vars")};
  // Without a read_status the metadata stays unset, which differs from a count of 0. A missing
  // lastread is accepted here, but not in ParseIamMetadata.
  if (const auto* status = meta.Find<JsonObject>("read_status")) {
    message.Metadata = IamMetadata{.ReadCount = status->GetInt("count")};
    if (const auto last = status->Get<std::string>("lastread")) {
      message.Metadata->LastRead = Parse<Engine::UtcTime>(*last);
    }
  }
  return message;
}

std::vector<IamMessagePayload> ParseList(const JsonObject& data, std::string_view key,
                                         Platform platform) {
  std::vector<IamMessagePayload> messages;
  for (const JsonObject& item : data.GetList<JsonObject>(key)) {
    try {
      // An empty result adds nothing, so the list can be shorter than the one in the reply.
      if (auto message = ParseMessage(item, platform)) messages.push_back(*std::move(message));
    } catch (const std::runtime_error&) {
      // A message that can't be read is skipped, so that the others are still shown.
    }
  }
  return messages;
}

}  // namespace

GetIamMessagesResponse ParseIamMessages(const JsonObject& reply, Platform platform) {
  // Outside the try block of ParseList, so a reply without data fails as a whole.
  const auto& data = reply.GetObjectOrThrow<JsonObject>("data");
  return {.InAppMessages = ParseList(data, "iam", platform),
          .InAppMessagesGlobal = ParseList(data, "iam_global", platform),
          .NewsFeed = ParseList(data, "newsfeed", platform),
          .NewsFeedGlobal = ParseList(data, "newsfeed_global", platform)};
}

std::vector<IamMetadataPayload> ParseIamMetadata(const JsonObject& reply) {
  std::vector<IamMetadataPayload> list;
  for (const JsonObject& item : reply.GetList<JsonObject>("data")) {
    // The reference stays valid because nothing else is added to the list before the next round.
    auto& payload = list.emplace_back(IamMetadataPayload{.MessageId = item.GetInt("message_id"),
                                                         .IsGlobal = item.GetBool("global")});
    // An exception from here discards the entries read so far, as there is no catch around the
    // loop.
    if (const auto* status = item.Find<JsonObject>("read_status")) {
      payload.Metadata = {
          .ReadCount = status->GetInt("count"),
          .LastRead = Parse<Engine::UtcTime>(status->GetOrThrow<std::string>("lastread"))};
    }
  }
  return list;
}

}  // namespace Qorvel::Qdk::Services::Messaging
