#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/device/device_facts.h"
#include "core/json/json_value.h"
#include "engine/runtime/clock.h"
#include "services/identifiers.h"

/// Messages that are shown inside the game.
namespace Qorvel::Qdk::Services::Messaging {

enum class IamType { InAppMessage, NewsFeedItem };

/// How often a message was read, and when last.
struct IamMetadata {
  int ReadCount = 0;
  std::optional<Engine::UtcTime> LastRead;
};

struct IamMessagePayload {
  int Id = 0;
  IamType Type{};
  std::string Title;
  std::string Content;
  std::string ShortTitle;
  std::string ShortContent;
  std::string SendKey;
  Engine::UtcTime CreatedTime;
  Engine::UtcTime EndTime;
  int MaxViewCount = 0;
  int CoolDownHours = 0;
  int Priority = 0;
  Core::JsonUtil::JsonObject UserData;
  Core::JsonUtil::JsonObject LocalizedUserData;
  std::optional<IamMetadata> Metadata;
};

struct GetIamMessagesResponse {
  std::vector<IamMessagePayload> InAppMessages;
  std::vector<IamMessagePayload> InAppMessagesGlobal;
  std::vector<IamMessagePayload> NewsFeed;
  std::vector<IamMessagePayload> NewsFeedGlobal;
};

struct IamMetadataPayload {
  int MessageId = 0;
  bool IsGlobal = false;
  std::optional<IamMetadata> Metadata;
};

/// Skips messages that are hidden, unreadable or for other platforms.
GetIamMessagesResponse ParseIamMessages(const Core::JsonUtil::JsonObject& reply,
                                        Core::Platform::Platform platform);
/// Throws when a read message has no time.
std::vector<IamMetadataPayload> ParseIamMetadata(const Core::JsonUtil::JsonObject& reply);

}  // namespace Qorvel::Qdk::Services::Messaging
