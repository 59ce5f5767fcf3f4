#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/results/result.h"
#include "services/service_client.h"
#include "telemetry/events/calls.h"
#include "telemetry/events/social_calls.h"
#include "telemetry/standard_props.h"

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
/// through the `BatchedTrackService`. Somebody has to be signed in. For the main thread.
class TrackRequests {
 public:
  template <class T>
  using Reply = Engine::Task<Core::Util::Result<T, std::string>>;

  using Outcome = Core::Util::Result<std::string>;

  TrackRequests(std::shared_ptr<Common::ServiceClient> client, StandardProps sender,
                std::shared_ptr<TrackHooks> hooks)
      : _client(std::move(client)), _sender(std::move(sender)), _hooks(std::move(hooks)) {}

  /// Sends any call. Fails when it lacks something, or when the service doesn't take it.
  template <Record T>
  Engine::Task<Outcome> Log(const T& call) const {
    return SendCall(ToTrackEvent(call));
  }
  // The player who is signed in counts when the call names no other.
  Engine::Task<Outcome> Log(MessageCall call) const;
  Engine::Task<Outcome> Log(MessageClickCall call) const;
  /// Needs `AuthFlow` and `SessionId`.
  Engine::Task<Outcome> Log(const AuthCall& call) const;

  /// Empty when the service gives none.
  Reply<std::string> BuildSendKey(const SendKeyContent& content) const;
  Reply<std::string> RebuildSendKey(const SendKeyChange& change) const;

  Reply<AnalyticsFlow> GetAnalyticsFlow(std::string app_id) const;
  Reply<AnalyticsFlow> GetSandboxAndAnalyticsFlow(std::string app_id) const;

 private:
  Engine::Task<Outcome> SendCall(TrackEvent call) const;
  Reply<std::string> AskForSendKey(std::string path, std::string content) const;
  Reply<AnalyticsFlow> AskForFlow(std::string path, std::string app_id) const;

  const std::shared_ptr<Common::ServiceClient> _client;
  const StandardProps _sender;
  const std::shared_ptr<TrackHooks> _hooks;
};

}  // namespace Qorvel::Qdk::Services::Track
