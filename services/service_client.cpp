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

Sent Failed(TransportError error, std::optional<std::string> message, SharedRequest request = {},
            std::exception_ptr exception = {}) {
  return {Core::Util::Fail(Error{error, std::move(request), nullptr}, std::move(message), {},
                           std::move(exception)),
          error == TransportError::Timeout};
}

Sent ToSent(const WebResult& result, bool allows_null) {
  const SharedResponse& response = result.Response();
  const bool has_text = response && response->Text();
  if (result.IsSuccessful() && (has_text || allows_null)) {
    return {response, response, result.Request()};
  }
  return {Core::Util::Fail(Error{TransportError::InternalError, result.Request(), response},
                           result.IsSuccessful()
                               ? "Response text is null, which is not allowed by ServicesSettings."
                               : "Web request error.",
                           result.ErrorInfo()),
          result.IsRetryable()};
}

std::string_view BytesOf(const Sent& sent) {
  return sent.Response() ? sent.Response()->Bytes() : std::string_view();
}

ServiceClientResult<std::string> ToTextResult(const Sent& sent) {
  if (!sent.IsSuccessful()) return {sent.PassOn(), sent.IsRetryable()};
  return {std::string(BytesOf(sent)), sent.Response(), sent.Request()};
}

ServiceClientResult<JsonObject> ToJsonResult(const Sent& sent) {
  if (!sent.IsSuccessful()) return {sent.PassOn(), sent.IsRetryable()};
  auto json = Core::JsonUtil::Json::Deserialize(BytesOf(sent));
  if (auto* object = json.As<JsonObject>()) {
    return {std::move(*object), sent.Response(), sent.Request()};
  }
  return Core::Util::Fail(
      Error{TransportError::CouldNotDeserializeResponse, sent.Request(), sent.Response()});
}

bool HasHeader(const SharedResponse& response, std::string_view name, std::string_view value) {
  return Engine::InLowerCase(response->GetHeader(name).value_or("")) == Engine::InLowerCase(value);
}

}  // namespace

std::shared_ptr<ServiceClient> ServiceClient::WithSettings(ServicesSettings settings) const {
  auto client = std::make_shared<ServiceClient>(_web_client, std::move(settings), _device_info);
  client->_shared = _shared;
  return client;
}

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
    co_return Failed(TransportError::PreconditionFailed,
                     "Service Client is disposed or uri is null");
  }
  const auto sending = web_request->Send();
  if (!co_await QTaskExtensions::EndsWithin(sending, settings.ServiceTimeoutTimeSpan,
                                            settings.ThreadDispatcher)) {
    web_request->Dispose();
    co_return Failed(TransportError::Timeout, {}, web_request);
  }
  if (sending.IsDone()) co_return ToSent(sending.Result(), _settings.AllowNullHttpResponses);
  co_return Failed(TransportError::Unknown,
                   sending.IsCancelled() ? "Web request canceled." : "Web request failed.",
                   web_request, sending.Error());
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
    const std::scoped_lock lock(_shared->mutex);
    if (session_number != _shared->state.session_number) return;
    if (!std::exchange(_shared->state.is_session_valid, false)) return;
  }
  (is_expired ? _shared->expired : _shared->deleted).Call();
}

ServiceClient::State ServiceClient::Now() const {
  const std::scoped_lock lock(_shared->mutex);
  return _shared->state;
}

SharedSession ServiceClient::Session() const {
  return Now().session;
}

std::optional<Pid> ServiceClient::PlayerId() const {
  const SharedSession session = Session();
  return session && session->HasPlayerId() ? std::optional(session->PlayerId) : std::nullopt;
}

void ServiceClient::SetSession(SharedSession session) {
  {
    const std::scoped_lock lock(_shared->mutex);
    if (_shared->state.is_disposed) return;
    _shared->state.session = session;
  }
  if (session) _shared->session_is_set.Call();
  Engine::TaskCompletionSource<> ready;
  {
    const std::scoped_lock lock(_shared->mutex);
    if (_shared->state.is_disposed) return;  // by a listener
    if (!_shared->state.HasUserAuth()) {
      if (_shared->state.ready.Task().IsCompleted()) _shared->state.ready = {};
      return;
    }
    ++_shared->state.session_number;
    _shared->state.is_session_valid = true;
    ready = _shared->state.ready;
  }
  ready.SetResult();
  _shared->ready.Call();
}

void ServiceClient::SetInternalAuth() {
  const std::scoped_lock lock(_shared->mutex);
  _shared->state.is_internal = !_shared->state.is_disposed;
}

bool ServiceClient::HasUserAuth() const {
  return Now().HasUserAuth();
}

bool ServiceClient::IsSessionRefused() const {
  const State now = Now();
  return now.HasUserAuth() && !now.is_session_valid;
}

bool ServiceClient::HasInternalAuth() const {
  return Now().is_internal;
}

Task<> ServiceClient::WaitForReady() const {
  return Now().ready.Task();
}

void ServiceClient::SetQxAppLoadId(std::optional<std::int64_t> id) {
  const std::scoped_lock lock(_shared->mutex);
  _shared->state.app_load_id = id;
}

void ServiceClient::Dispose() {
  Engine::TaskCompletionSource<> ready;
  {
    const std::scoped_lock lock(_shared->mutex);
    ready = _shared->state.ready;
    _shared->state = {.is_disposed = true, .ready = ready};
  }
  ready.SetCancelled();
}

}  // namespace Qorvel::Qdk::Services::Common
