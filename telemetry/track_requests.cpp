/*
 * Turns single calls and questions into POST requests and reads the short answers. The Log
 * overloads fill in or check what their call needs and end in SendCall, while send keys and flows
 * have a helper each. Calls and send keys are JSON objects left open until the standard properties
 * are written into them; flows send only an app id. Failures come back as results with a text.
 */
#include "telemetry/track_requests.h"

#include "core/json/json.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Qdk::Services::Track {

using Core::JsonUtil::JsonObject;
using Core::Util::Fail;
using Engine::Task;

namespace {

constexpr auto PreconditionFailed = "Precondition failed";

Common::ServiceRequest Posted(std::string path, std::string body) {
  return {.Method = Core::Net::WebMethod::Post, .Uri = std::move(path), .Body = std::move(body)};
}

/// The error, with the text of what has caused it.
Core::Util::Failure<std::string> Failed(const Core::Util::Result<>& reply) {
  return Fail(reply.ErrorInfo()->Message(), {}, reply.ErrorInfo());
}

}  // namespace

Task<TrackRequests::Outcome> TrackRequests::Log(MessageCall call) const {
  // The call is a copy, so the player can be filled in without touching the caller's.
  if (!call.FromPlayerId) call.FromPlayerId = _client->PlayerId();
  return SendCall(ToTrackEvent(call));
}

Task<TrackRequests::Outcome> TrackRequests::Log(MessageClickCall call) const {
  if (!call.TargetPlayerId) call.TargetPlayerId = _client->PlayerId();
  return SendCall(ToTrackEvent(call));
}

Task<TrackRequests::Outcome> TrackRequests::Log(const AuthCall& call) const {
  // An empty event isn't valid, so SendCall refuses it before it is counted or sent.
  return SendCall(call.AuthFlow && call.SessionId ? ToTrackEvent(call) : TrackEvent());
}

Task<TrackRequests::Outcome> TrackRequests::SendCall(TrackEvent call) const {
  // Message calls need user auth up front. For the others it is the sender's Write that fails when
  // nobody is signed in.
  const bool is_message = call.Name.starts_with("message");
  if (!call.IsValid() || (is_message && !_client->HasUserAuth()))
    co_return Fail(PreconditionFailed);
  // Counts attempts: a call is included even if the properties can't be written or the service
  // turns it down.
  _hooks->TrackCallsGenerated.Call(call.Name, 1);
  // Each type has its own address: "level" becomes "track/logLevel".
  const std::string path =
      "track/log" + Engine::InUpperCase(call.Name.substr(0, 1)) + call.Name.substr(1);
  // Data holds members without braces. The sender appends its own, chosen by the call's name, and
  // the closing brace follows in the request.
  std::string body = '{' + call.Data;
  if (!_sender.Write(body, call.Name)) co_return Fail("serviceClient.Session must be set");
  const auto reply = co_await _client->RequestString(Posted(path, body + '}'));
  if (!reply.IsSuccessful()) co_return Failed(reply);
  // A successful status isn't enough. The body has to be exactly "true", so "false" fails as well.
  if (reply.ResponseValue() != "true") {
    co_return Fail("Server returned unrecognized data for track call.");
  }
  co_return Outcome::Success();
}

TrackRequests::Reply<std::string> TrackRequests::BuildSendKey(const SendKeyContent& content) const {
  return AskForSendKey("track/buildSendKey", ToJson(content));
}

TrackRequests::Reply<std::string> TrackRequests::RebuildSendKey(const SendKeyChange& change) const {
  // Checked here, so that no request is made without an old key.
  if (change.SendKeyOld.empty()) {
    return Reply<std::string>::Done(Fail("Precondition failed when creating RebuildSendKey"));
  }
  return AskForSendKey("track/rebuildSendKey", ToJson(change));
}

TrackRequests::Reply<std::string> TrackRequests::AskForSendKey(std::string path,
                                                               std::string content) const {
  // Opens the object again for the standard properties: {"channel":"email"} loses its brace, gets
  // "qid" and the others, and is closed in the request.
  content.pop_back();  // the closing brace
  if (!_sender.Write(content, "sendKey")) co_return Fail(PreconditionFailed);
  const auto reply = co_await _client->RequestString(Posted(std::move(path), content + '}'));
  if (!reply.IsSuccessful()) co_return Failed(reply);
  const std::string key = reply.ResponseValue();
  const std::string word = Engine::InLowerCase(key);
  // The service may answer with a flag in place of a key, in any case: "False" gives an empty
  // string, while "k7" is returned as it came. The lower-case copy is only for comparing.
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
  // A session is all that is needed here, since no standard properties are written.
  if (!_client->Session()) co_return Fail(PreconditionFailed);
  const auto reply = co_await _client->RequestJson(
      Posted(std::move(path), Core::JsonUtil::Json::Serialize(JsonObject{{"appId", app_id}})));
  if (!reply.IsSuccessful()) co_return Failed(reply);
  co_return FromObject<AnalyticsFlow>(reply.ResponseValue().GetDictionary("data"));
}

}  // namespace Qorvel::Qdk::Services::Track
