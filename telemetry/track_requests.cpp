#include "telemetry/track_requests.h"

#include "core/json/json.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Qdk::Services::Track {

using Core::ToText;
using Core::JsonUtil::JsonObject;
using Core::Util::Fail;
using Core::Util::Result;

namespace {

constexpr auto NobodyIsSignedIn = "Nobody is signed in.";

Common::ServiceRequest Posted(std::string path, std::string body) {
  return {.Method = Core::Net::WebMethod::Post, .Uri = std::move(path), .Body = std::move(body)};
}

}  // namespace

std::string TrackRequests::WithSender(std::string members, const Common::ServiceSession& session,
                                      std::string_view type) const {
  const auto add = [&](const std::string& key, const std::string& value) {
    members += Core::Format(R"(,"{0}":{1})", key, value);
  };
  const auto add_text = [&](const std::string& key, const std::string& value) {
    add(key, '"' + value + '"');
  };
  const bool is_message = type.starts_with("message");
  add_text("overrideSnid", ToText(Core::Util::Snid::Qorvel.Value()));
  add_text("clientId", ToText(int{_device_info->ClientId()}));
  if (type != "messageSendKey") {
    add_text(is_message && type != "messageClickSendKey" ? "qid" : "playerId",
             session.PlayerId.ToString());
  }
  if (is_message) {
    const std::string side = type.starts_with("messageClick") ? "target" : "from";
    add(side + "PrimarySn", ToText(session.Snid.Value()));
    add(side + "PrimaryQid", session.Qid.ToString());
  }
  if (const auto id = _app_load_ids->Current()) add_text("appLoadId", ToText(*id));
  return '{' + members + '}';
}

Engine::Task<Result<std::string>> TrackRequests::SendCall(TrackEvent call) const {
  const auto session = _client->Session();
  if (!session || !session->HasPlayerId()) co_return Fail(NobodyIsSignedIn);
  if (!call.IsValid()) co_return Fail("The call lacks something.");
  const std::string path =
      "track/log" + Engine::InUpperCase(call.Name.substr(0, 1)) + call.Name.substr(1);
  const auto reply =
      co_await _client->RequestString(Posted(path, WithSender(call.Data, *session, call.Name)));
  if (!reply.IsSuccessful()) co_return Fail("The request has failed.", {}, reply.ErrorInfo());
  if (reply.ResponseValue() != "true") {
    co_return Fail("Server returned unrecognized data for track call.");
  }
  co_return Result<std::string>::Success();
}

TrackRequests::Reply<std::string> TrackRequests::BuildSendKey(const SendKeyContent& content) const {
  return AskForSendKey("track/buildSendKey", ToJson(content));
}

TrackRequests::Reply<std::string> TrackRequests::RebuildSendKey(const SendKeyChange& change) const {
  return AskForSendKey("track/rebuildSendKey", ToJson(change));
}

TrackRequests::Reply<std::string> TrackRequests::AskForSendKey(std::string path,
                                                               std::string content) const {
  const auto session = _client->Session();
  if (!session) co_return Fail(NobodyIsSignedIn);
  const auto reply = co_await _client->RequestString(
      Posted(std::move(path), WithSender(WithoutBraces(std::move(content)), *session, "sendKey")));
  if (!reply.IsSuccessful()) co_return Fail("The request has failed.", {}, reply.ErrorInfo());
  const std::string key = reply.ResponseValue();
  const std::string word = Engine::InLowerCase(key);
  co_return word == "true" || word == "false" ? std::string() : key;
}

TrackRequests::Reply<AnalyticsFlow> TrackRequests::GetAnalyticsFlow(std::string app_id) const {
  return AskForFlow("track/getAnalyticsFlow", std::move(app_id));
}

TrackRequests::Reply<AnalyticsFlow> TrackRequests::GetSandboxAndAnalyticsFlow(
    std::string app_id) const {
  return AskForFlow("track/getSandboxAndAnalyticsFlow", std::move(app_id));
}

TrackRequests::Reply<AnalyticsFlow> TrackRequests::AskForFlow(std::string path,
                                                              std::string app_id) const {
  if (!_client->Session()) co_return Fail(NobodyIsSignedIn);
  const auto reply = co_await _client->RequestJson(
      Posted(std::move(path), Core::JsonUtil::Json::Serialize(JsonObject{{"appId", app_id}})));
  if (!reply.IsSuccessful()) co_return Fail("The request has failed.", {}, reply.ErrorInfo());
  co_return FromObject<AnalyticsFlow>(reply.ResponseValue().GetDictionary("data"));
}

}  // namespace Qorvel::Qdk::Services::Track
