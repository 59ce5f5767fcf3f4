#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/web/web_error.h"
#include "core/web/web_result.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/listeners.h"
#include "engine/runtime/task.h"

namespace Qorvel::Core::Net {

/// "GET", "POST" ...
std::string WireName(WebMethod method);

struct WebRequestEventArgs {
  SharedRequest Request;
  /// Absent when the request has just started.
  const WebResult* Result = nullptr;

  SharedResponse Response() const { return Result ? Result->Response() : nullptr; }
};

/// Tells what happens to a request, or to every request that a client made.
class WebEvents {
 public:
  using Listener = std::function<void(const WebRequestEventArgs&)>;

  Engine::Handle OnRequestStarted(Listener listener) { return _started.Add(std::move(listener)); }
  Engine::Handle OnError(Listener listener) { return _failed.Add(std::move(listener)); }
  Engine::Handle OnSuccess(Listener listener) { return _succeeded.Add(std::move(listener)); }

  void Raise(const WebRequestEventArgs& args) const;
  void Clear();

 private:
  Engine::Listeners<const WebRequestEventArgs&> _started;
  Engine::Listeners<const WebRequestEventArgs&> _failed;
  Engine::Listeners<const WebRequestEventArgs&> _succeeded;
};

/// The fields of a form, in their order.
using WebParameters = std::vector<std::pair<std::string, std::string>>;

/// One request: fill it, `Send` it once and wait for the result. For the main thread.
class WebRequestBase : public std::enable_shared_from_this<WebRequestBase> {
 public:
  /// `client_events` are those of the client that makes the request.
  explicit WebRequestBase(std::shared_ptr<WebEvents> client_events)
      : _client_events(std::move(client_events)) {}
  virtual ~WebRequestBase() = default;

  WebEvents& Events() { return _events; }

  const std::string& Url() const { return _url; }
  void SetUrl(std::string url) { _url = std::move(url); }
  WebMethod Method() const { return _method; }
  void SetMethod(WebMethod method) { _method = method; }
  std::map<std::string, std::string>& Headers() { return _headers; }
  const std::map<std::string, std::string>& Headers() const { return _headers; }

  /// The payload.
  const std::optional<std::string>& Bytes() const { return _bytes; }
  void SetBytes(std::optional<std::string> bytes) { _bytes = std::move(bytes); }
  /// The fields of a form; absent when the payload is something else.
  const std::optional<WebParameters>& Parameters() const { return _parameters; }
  /// Makes the request a form post.
  void SetParameters(std::optional<WebParameters> parameters);

  /// The time for the whole request, with all its attempts; 0 for no limit.
  Engine::Seconds TimeoutTimeSpan() const { return _timeout; }
  void SetTimeoutTimeSpan(Engine::Seconds timeout) { _timeout = timeout; }
  /// How long the connection may be silent; 0 for no limit.
  Engine::Seconds ProgressTimeoutTimeSpan() const { return _progress_timeout; }
  void SetProgressTimeoutTimeSpan(Engine::Seconds timeout) { _progress_timeout = timeout; }

  /// While this is set, an answer that has arrived is held back.
  bool HoldCompletion() const { return _hold_completion; }
  virtual void SetHoldCompletion(bool hold) { _hold_completion = hold; }

  virtual Engine::Task<WebResult> Send() = 0;
  bool HasSent() const { return _sent_time.has_value(); }
  /// The time since it was sent.
  Engine::Seconds AgeTimeSpan() const;
  /// From 0 to 1: how much of the answer has arrived, and how much of the payload has been sent.
  virtual float Progress() const { return 0; }
  virtual float UploadProgress() const { return 0; }

  /// Cancels the request, and drops its data and listeners. The client's listeners hear of the end.
  virtual void Dispose();
  bool IsDisposed() const { return _is_disposed; }

  /// For logs, without secrets.
  std::string ToString() const;

 protected:
  void NoteSent() { _sent_time = Engine::Clock::Current().RealTime(); }
  void RaiseStarted() { Raise(nullptr); }
  void RaiseEnded(const WebResult& result) { Raise(&result); }

  /// The result of a request that got no answer. The same request may succeed a little later.
  WebResult Fail(WebError error, std::string message);

 private:
  void Raise(const WebResult* result);

  WebEvents _events;
  const std::shared_ptr<WebEvents> _client_events;
  std::string _url;
  WebMethod _method = WebMethod::Get;
  std::map<std::string, std::string> _headers;
  std::optional<std::string> _bytes;
  std::optional<WebParameters> _parameters;
  Engine::Seconds _timeout{0};
  Engine::Seconds _progress_timeout{0};
  std::optional<Engine::Seconds> _sent_time;
  bool _hold_completion = false;
  bool _is_disposed = false;
};

}  // namespace Qorvel::Core::Net
