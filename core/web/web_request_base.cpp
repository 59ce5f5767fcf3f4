/*
 * Does what requests of every kind have in common: encoding forms, printing without secrets, and
 * telling listeners. Start and end both pass through `WebRequestBase::Raise`, where an absent
 * result means the start, and `WebEvents` picks the listeners by that result.
 */
#include "core/web/web_request_base.h"

#include "core/logging/secrets.h"
#include "core/text/http_utility.h"
#include "core/text/text.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Core::Net {

std::string WireName(WebMethod method) {
  return Engine::InUpperCase(ToText(method));
}

void WebEvents::Raise(const WebRequestEventArgs& args) const {
  if (!args.Result) {
    _started.Call(args);
  } else if (args.Result->PeekSuccessful()) {
    // Peeking doesn't mark the result as checked, so that is left to whoever receives it.
    _succeeded.Call(args);
  } else {
    _failed.Call(args);
  }
}

void WebEvents::Clear() {
  _started.Clear();
  _failed.Clear();
  _succeeded.Clear();
}

void WebRequestBase::SetParameters(std::optional<WebParameters> parameters) {
  _parameters = std::move(parameters);
  // Payload and headers set earlier stay as they are.
  if (!_parameters) return;
  SetBytes(Util::HttpUtility::ToQueryString(*_parameters));
  _headers["Content-Type"] = "application/x-www-form-urlencoded";
}

Engine::Seconds WebRequestBase::AgeTimeSpan() const {
  return _sent_time ? Engine::Clock::Current().RealTime() - *_sent_time : Engine::Seconds{0};
}

void WebRequestBase::Dispose() {
  _is_disposed = true;
  // Drops just the request's own listeners; the client's are shared with its other requests.
  _events.Clear();
  _url.clear();
  _headers.clear();
  _bytes.reset();
  _parameters.reset();
  _sent_time.reset();
}

std::string WebRequestBase::ToString() const {
  std::string text = WireName(_method) + " " + MaskSecrets(_url);
  if (_bytes && _headers.contains("Content-Encoding")) {
    text += Format("  Encoded Payload: {0} bytes", _bytes->size());
  } else if (_bytes) {
    text += "  Payload: " + MaskSecrets(*_bytes);
  }
  text += '\n';
  // The map is sorted, so the order of the lines doesn't depend on when headers were set.
  for (const auto& [name, value] : _headers) {
    text += Format("request.header: {0} = {1}\n", name, IsSecretName(name) ? "***" : value);
  }
  return text;
}

WebResult WebRequestBase::Fail(WebError error, std::string message) {
  return WebResult(shared_from_this(), nullptr, true, error, std::move(message));
}

void WebRequestBase::Raise(const WebResult* result) {
  // `shared_from_this` needs a `std::shared_ptr` that owns the request, so events can't be raised
  // from a constructor or destructor.
  const WebRequestEventArgs args{shared_from_this(), result};
  _client_events->Raise(args);
  _events.Raise(args);
}

}  // namespace Qorvel::Core::Net
