#include "services/service_client.h"

#include <utility>

#include "core/json/json.h"
#include "core/tasks/task_timeouts.h"
#include "engine/runtime/plain_text.h"
#include "services/gzip.h"

namespace Qorvel::Qdk::Services::Common {

using Core::ToText;
using Core::JsonUtil::JsonObject;
using Core::Net::SharedRequest;
using Core::Net::SharedResponse;
using Core::Net::WebResult;
using Engine::Task;
namespace QTaskExtensions = Core::Tasks::QTaskExtensions;

namespace {

using Error = Core::Net::WebErrorInfo<TransportError>;
using Sent = ServiceClientResult<SharedResponse>;

Sent Failed(TransportError error, std::string message, bool is_retryable = false,
            std::exception_ptr exception = {}) {
  return {Core::Util::Fail(Error{.ErrorType = error}, std::move(message), {}, std::move(exception)),
          is_retryable};
}

Sent ToSent(const WebResult& result) {
  if (result.IsSuccessful()) return {result.Response(), result.Response()};
  return {Core::Util::Fail(Error{TransportError::InternalError, nullptr, result.Response()},
                           "Web request error.", result.ErrorInfo()),
          result.IsRetryable()};
}

ServiceClientResult<std::string> ToTextResult(const Sent& sent) {
  if (!sent.IsSuccessful()) return {sent.PassOn(), sent.IsRetryable()};
  return {std::string(sent.Response()->Bytes()), sent.Response()};
}

ServiceClientResult<JsonObject> ToJsonResult(const Sent& sent) {
  if (!sent.IsSuccessful()) return {sent.PassOn(), sent.IsRetryable()};
  auto json = Core::JsonUtil::Json::Deserialize(sent.Response()->Bytes());
  if (auto* object = json.As<JsonObject>()) return {std::move(*object), sent.Response()};
  return Core::Util::Fail(
      Error{TransportError::CouldNotDeserializeResponse, nullptr, sent.Response()});
}

bool HasHeader(const SharedResponse& response, std::string_view name, std::string_view value) {
  return Engine::InLowerCase(response->GetHeader(name).value_or("")) == Engine::InLowerCase(value);
}

}  // namespace

ServiceReply<std::string> ServiceClient::RequestString(ServiceRequest request) {
  co_return ToTextResult(co_await SendAsPlayer(std::move(request)));
}

ServiceReply<JsonObject> ServiceClient::RequestJson(ServiceRequest request) {
  co_return ToJsonResult(co_await SendAsPlayer(std::move(request)));
}

ServiceReply<std::string> ServiceClient::SimpleRequestString(ServiceRequest request) {
  co_return ToTextResult(co_await SendOnMainThread(std::move(request)));
}

ServiceReply<JsonObject> ServiceClient::SimpleRequestJson(ServiceRequest request) {
  co_return ToJsonResult(co_await SendOnMainThread(std::move(request)));
}

ServiceClient::Sending ServiceClient::SendAsPlayer(ServiceRequest request) {
  const auto self = shared_from_this();
  const State now = Now();
  const auto& session = request.OverrideSession ? request.OverrideSession : now.session;
  const auto& settings = request.OverrideSettings ? *request.OverrideSettings : _settings;
  request.Headers["app-id"] = settings.QorvelAppId;
  if (now.is_internal) {
    request.Headers["auth-type"] = "app";
  } else if (session && session->HasToken()) {
    request.Headers["Authorization"] = "token " + session->Token;
    request.Headers["network-id"] = ToText(session->Snid.Value());
  }
  Sent sent = co_await SendOnMainThread(std::move(request));
  CheckSession(now.session_number, sent.Response());
  co_return sent;
}

ServiceClient::Sending ServiceClient::SendOnMainThread(ServiceRequest request) {
  if (!_settings.ThreadDispatcher) return Send(std::move(request));
  const Engine::TaskCompletionSource<Sent> answer;
  _settings.ThreadDispatcher->Invoke([=, self = shared_from_this()] {
    self->Send(request).Then(
        [answer](const Task<Sent>& sent) { QTaskExtensions::MarshalResults(answer, sent); });
  });
  return answer.Task();
}

ServiceClient::Sending ServiceClient::Send(ServiceRequest request) {
  const auto settings = request.OverrideSettings.value_or(_settings);
  const auto web_request = MakeRequest(std::move(request), settings);
  if (!web_request) {
    co_return Failed(TransportError::PreconditionFailed, "Service Client is disposed");
  }
  const auto sending = web_request->Send();
  if (!co_await QTaskExtensions::EndsWithin(sending, settings.ServiceTimeoutTimeSpan,
                                            settings.ThreadDispatcher)) {
    web_request->Dispose();
    co_return Failed(TransportError::Timeout, "Service request timed out.", true);
  }
  if (sending.IsDone()) co_return ToSent(sending.Result());
  co_return Failed(TransportError::Unknown,
                   sending.IsCancelled() ? "Web request canceled." : "Web request failed.", false,
                   sending.Error());
}

SharedRequest ServiceClient::MakeRequest(ServiceRequest request, const ServicesSettings& settings) {
  const State now = Now();
  if (now.is_disposed) return nullptr;

  auto body = request.Method == WebMethod::Get ? std::nullopt : std::move(request.Body);
  auto& headers = request.Headers;
  if (body) headers.try_emplace("Content-Type", "application/json");
  if (body && settings.MinimumCompressionLength &&
      body->size() >= *settings.MinimumCompressionLength) {
    std::string compressed = Gzip(*body);
    if (compressed.size() < body->size()) {
      body = std::move(compressed);
      headers["Content-Encoding"] = "gzip";
    }
  }
  headers.try_emplace("app-id", settings.QorvelAppId);
  headers["client-id"] = ToText(int{_device_info->ClientId()});
  if (now.app_load_id) headers["Qx-App-Load-Id"] = ToText(*now.app_load_id);

  if (request.Uri.starts_with('/')) request.Uri.erase(0, 1);
  const auto web_request = _web_client->CreateRequest(
      request.Method, settings.QorvelServiceUrl + request.Uri, std::move(body));
  if (web_request) web_request->Headers() = std::move(headers);
  return web_request;
}

void ServiceClient::CheckSession(int session_number, const SharedResponse& response) {
  if (!response || response->Status() != 403) return;
  const bool is_expired = HasHeader(response, "ERROR-CATEGORY", "pbr.auth.Expired") ||
                          HasHeader(response, "ERROR-CATEGORY", "pbr.auth.NetworkTokenInvalid");
  const bool is_deleted = HasHeader(response, "ERROR-CATEGORY", "pbr.auth.Exception") &&
                          HasHeader(response, "ERROR-MESSAGE", "qis.account.accountNotFound");
  if (!is_expired && !is_deleted) return;
  {
    const std::scoped_lock lock(_mutex);
    if (session_number != _state.session_number) return;
    if (!std::exchange(_state.is_session_valid, false)) return;
  }
  (is_expired ? _expired : _deleted).SafeInvoke();
}

ServiceClient::State ServiceClient::Now() const {
  const std::scoped_lock lock(_mutex);
  return _state;
}

SharedSession ServiceClient::Session() const {
  return Now().session;
}

std::optional<Pid> ServiceClient::PlayerId() const {
  const SharedSession session = Session();
  return session && session->HasPlayerId() ? std::optional(session->PlayerId) : std::nullopt;
}

void ServiceClient::SetSession(SharedSession session) {
  Engine::TaskCompletionSource<> ready;
  {
    const std::scoped_lock lock(_mutex);
    if (_state.is_disposed) return;
    _state.session = std::move(session);
    if (!_state.HasUserAuth()) {
      if (_state.ready.Task().IsCompleted()) _state.ready = {};
      return;
    }
    ++_state.session_number;
    _state.is_session_valid = true;
    ready = _state.ready;
  }
  ready.SetResult();
  _ready.SafeInvoke();
}

void ServiceClient::SetInternalAuth() {
  const std::scoped_lock lock(_mutex);
  _state.is_internal = true;
}

bool ServiceClient::HasUserAuth() const {
  return Now().HasUserAuth();
}

bool ServiceClient::HasInternalAuth() const {
  return Now().is_internal;
}

Task<> ServiceClient::WaitForReady() const {
  return Now().ready.Task();
}

void ServiceClient::SetQxAppLoadId(std::optional<std::int64_t> id) {
  const std::scoped_lock lock(_mutex);
  _state.app_load_id = id;
}

void ServiceClient::Dispose() {
  Engine::TaskCompletionSource<> ready;
  {
    const std::scoped_lock lock(_mutex);
    ready = _state.ready;
    _state = {.is_disposed = true, .ready = ready};
  }
  ready.SetCancelled();
}

}  // namespace Qorvel::Qdk::Services::Common
