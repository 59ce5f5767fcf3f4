#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/results/result.h"
#include "services/service_client.h"
#include "telemetry/app_load_ids.h"
#include "telemetry/events/social_calls.h"

namespace Qorvel::Qdk::Services::Track {

/// What a send key, which travels with a message between players, is to say.
struct SendKeyContent {
  CallText Channel{};
  Taxonomy Classes{};
  std::optional<int> ExternalSendId{};
  std::optional<Core::Util::ClientId> FromClientId{};
  std::optional<Core::Util::ClientId> ToClientId{};
  std::optional<int> ToGameId{};
  std::optional<Core::Util::Snid> ToSnid{};
  std::optional<Common::Qid> ToQid{};
  std::optional<Common::Pid> FromPlayerId{};
  std::optional<Common::Pid> TargetPlayerId{};
  std::optional<Common::Pid> SendPlayerId{};

  static void Members(auto& r, auto&& member) {
    member("channel", Core::JsonUtil::JsonValue(r.Channel));
    Track::Members(r.Classes, member);
    member("externalSendId", r.ExternalSendId);
    member("fromClientId", r.FromClientId, AsNumber);
    member("toClientId", r.ToClientId, AsNumber);
    member("toGameId", r.ToGameId);
    member("toSnid", r.ToSnid, AsNumber);
    member("toQid", r.ToQid, AsNumber);
    member("fromPlayerId", r.FromPlayerId, AsText);
    member("targetPlayerId", r.TargetPlayerId, AsText);
    member("sendPlayerId", r.SendPlayerId, AsText);
  }
};

/// What is to be different from an earlier send key.
struct SendKeyChange {
  std::string SendKeyOld;
  SendKeyOverrides Overrides{};
  CallText Channel{};
  std::optional<bool> SetNewSendTime{};
  std::optional<Core::Util::ClientId> FromClientId{};
  std::optional<Core::Util::ClientId> ToClientId{};
  std::optional<int> ToGameId{};
  std::optional<Core::Util::Snid> ToSnid{};
  std::optional<Common::Qid> ToQid{};
  std::optional<Common::Pid> FromPlayerId{};
  std::optional<Common::Pid> TargetPlayerId{};
  std::optional<Common::Pid> SendPlayerId{};

  static void Members(auto& r, auto&& member) {
    member("sendKeyOld", r.SendKeyOld);
    SendKeyOverrides::ClassMembers(r.Overrides, member);
    member("overrideChannel", UnlessEmpty(r.Channel));
    member("overrideExternalSendId", r.Overrides.ExternalSendId);
    member("setNewSendTime", r.SetNewSendTime);
    SendKeyOverrides::KeyMembers(r.Overrides, member);
    member("overrideFromClientId", r.FromClientId, AsNumber);
    member("overrideToClientId", r.ToClientId, AsNumber);
    member("overrideToGameId", r.ToGameId);
    member("overrideToSnid", r.ToSnid, AsNumber);
    member("overrideToQid", r.ToQid, AsNumber);
    member("overrideFromPlayerId", r.FromPlayerId, AsText);
    member("overrideTargetPlayerId", r.TargetPlayerId, AsText);
    member("overrideSendPlayerId", r.SendPlayerId, AsText);
  }
};

struct AnalyticsFlow {
  std::string Name;
  bool IsSandbox = false;

  static void Members(auto& r, auto&& member) {
    member("analyticsFlow", r.Name);
    member("isSandbox", r.IsSandbox);
  }
};

/// Asks the telemetry service for things, and sends it calls one by one. No events: they go
/// through the `BatchedTrackService`. A player has to be signed in. For the main thread.
class TrackRequests {
 public:
  template <class T>
  using Reply = Engine::Task<Core::Util::Result<T, std::string>>;

  TrackRequests(std::shared_ptr<Common::ServiceClient> client,
                std::shared_ptr<Core::Platform::DeviceInfoBase> device_info,
                std::shared_ptr<AppLoadIds> app_load_ids)
      : _client(std::move(client)),
        _device_info(std::move(device_info)),
        _app_load_ids(std::move(app_load_ids)) {}

  /// Sends any call. Fails when it lacks something, or when the service doesn't take it.
  template <Record T>
  Engine::Task<Core::Util::Result<std::string>> Log(const T& call) const {
    return SendCall(ToTrackEvent(call));
  }
  /// Empty when the service gives none.
  Reply<std::string> BuildSendKey(const SendKeyContent& content) const;
  Reply<std::string> RebuildSendKey(const SendKeyChange& change) const;

  Reply<AnalyticsFlow> GetAnalyticsFlow(std::string app_id) const;
  Reply<AnalyticsFlow> GetSandboxAndAnalyticsFlow(std::string app_id) const;

 private:
  /// The members that say who asks, after those that are there.
  std::string WithSender(std::string members, const Common::ServiceSession& session,
                         std::string_view type) const;
  Engine::Task<Core::Util::Result<std::string>> SendCall(TrackEvent call) const;
  Reply<std::string> AskForSendKey(std::string path, std::string content) const;
  Reply<AnalyticsFlow> AskForFlow(std::string path, std::string app_id) const;

  const std::shared_ptr<Common::ServiceClient> _client;
  const std::shared_ptr<Core::Platform::DeviceInfoBase> _device_info;
  const std::shared_ptr<AppLoadIds> _app_load_ids;
};

}  // namespace Qorvel::Qdk::Services::Track
