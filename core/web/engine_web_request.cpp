/*
 * Sends one request, repeats it after low-level network errors, and turns the outcome into a
 * WebResult. Send checks the request, lets the hook change it, and raises the events around
 * Exchange. For each attempt, Exchange has StartAttempt hand the request to the connection and
 * IsAnswered wait for the response; ToResult or Fail then makes the result. The attempts share one
 * time limit, and `_call` holds only the current one.
 */
#include "core/web/engine_web_request.h"

#include <algorithm>
#include <re2/re2.h>
#include <utility>

#include "core/logging/secrets.h"
#include "core/results/multi_preconditions.h"
#include "core/web/transfer_error.h"
#include "engine/runtime/waits.h"

namespace Qorvel::Core::Net {

using Engine::HttpResponse;
using Engine::Seconds;
using Engine::Task;

namespace {

/// The status of an answer that came without one. Some devices have it among the headers, others
/// before the error text.
int FindStatus(const HttpResponse& response) {
  static const RE2 status_line("HTTP.* ([0-9]+)");
  int status = 0;
  const auto header = response.headers.find("STATUS");
  if (header != response.headers.end()) {
    // The header has either a whole status line, "HTTP/1.1 404 Not Found", or just the number.
    RE2::PartialMatch(header->second, status_line, &status) ||
        RE2::FullMatch(header->second, "(-?\\d+)", &status);
  } else if (response.error.size() >= 5 && response.error[3] == ':') {
    // Reads 404 from "404: Not Found". Other text before the colon leaves the status at 0.
    RE2::FullMatch(response.error.substr(0, 3), "(\\d+)", &status);
  }
  return std::max(status, 0);
}

// Fills the flag in the result, and has no part in the attempts that Exchange makes itself. A
// status of 503 counts, 404 and 500 don't.
bool IsRetryable(WebError error, int status) {
  switch (error) {
    case WebError::Status:
      return status == 502 || status == 503 || status == 504;
    case WebError::NetworkingError:
    case WebError::ProgressTimeout:
    case WebError::Timeout:
    case WebError::NoDns:
    case WebError::NoInternet:
      return true;
    default:
      return false;
  }
}

bool IsAbsolute(const std::string& url) {
  static const RE2 absolute(
      "(?i)[a-z][a-z0-9+.-]*:(//[^/?#\\s[:cntrl:]][^\\s[:cntrl:]]*|/[^\\s[:cntrl:]]+)");
  return RE2::FullMatch(url, absolute);
}

}  // namespace

EngineWebRequest::EngineWebRequest(std::shared_ptr<WebEvents> client_events,
                                   std::function<void(WebRequestBase&)> rewrite_hook,
                                   const NetSettings& settings, std::weak_ptr<Engine::Http> http)
    : WebRequestBase(std::move(client_events)),
      _rewrite_hook(std::move(rewrite_hook)),
      _max_retries(settings.MaxInternalErrorRetries),
      _http(std::move(http)) {
  SetTimeoutTimeSpan(settings.DefaultTimeoutTimeSpan);
  SetProgressTimeoutTimeSpan(settings.DefaultProgressTimeoutTimeSpan);
}

// An Exchange that is still waiting isn't ended here. It sees IsDisposed when its wait is over,
// and reports Canceled.
void EngineWebRequest::Dispose() {
  WebRequestBase::Dispose();
  _attempt_failed.Clear();
  _call.reset();
}

Task<WebResult> EngineWebRequest::Send() {
  // Keeps the request alive while the coroutine is suspended, even when the caller lets go of it.
  const auto self = shared_from_this();
  ErrorHandling::MultiPreconditions checks;
  checks.False(IsDisposed(), "disposed");
  checks.False(HasSent(), "sent");
  checks.NotNullOrEmpty(Url(), "No URL specified for web request.");
  if (!checks.IsSuccessful()) co_return Fail(WebError::UnknownError, checks.ErrorMessage());

  NoteSent();
  // The hook can change the request, so the address is checked after it.
  if (_rewrite_hook) _rewrite_hook(*this);
  if (!IsAbsolute(Url())) {
    co_return Fail(
        WebError::UnknownError,
        Format("The URL given was not valid: {0}.  Exception: It is not an absolute address.",
               MaskSecrets(Url())));
  }
  RaiseStarted();
  const WebResult result = co_await Exchange();
  RaiseEnded(result);
  co_return result;
}

Task<WebResult> EngineWebRequest::Exchange() {
  for (int retries = _max_retries;; --retries) {
    // Each attempt gets what is left of the whole limit: with 30 seconds, of which 12 are gone,
    // the next one gets 18. A limit of 0 or less means none, and is passed on as 0.
    const Seconds time_left = TimeoutTimeSpan() - AgeTimeSpan();
    const bool is_endless = TimeoutTimeSpan() <= Seconds{0};
    if (!is_endless && time_left <= Seconds{0}) co_return FailForTimeout();
    const auto answer = StartAttempt(is_endless ? Seconds{0} : time_left);
    const bool is_answered = co_await IsAnswered(answer);
    // Lets go of the call on every path, also when it made no progress. `answer` still has the
    // response.
    _call.reset();
    if (!is_answered) {
      co_return Fail(WebError::ProgressTimeout,
                     Format("Request made no progress for {0} seconds and timed out.",
                            ProgressTimeoutTimeSpan().count()));
    }
    // Comes before the result is used, so a disposed request reports Canceled even if an answer
    // arrived.
    if (answer.IsCancelled() || IsDisposed()) {
      co_return Fail(WebError::Canceled, "Request canceled.");
    }

    const HttpResponse& response = answer.Result();
    if (response.error == "Request timeout") co_return FailForTimeout();
    if (!TransferError::IsWorthAnotherAttempt(response.error)) co_return ToResult(response);

    // Also called for the last failure, with false since no attempt follows. With 2 retries there
    // are up to three attempts, and the calls say true, true and false.
    _attempt_failed.Call({shared_from_this(), response.error, retries > 0});
    if (retries <= 0) {
      co_return Fail(TransferError::Classify(response.error),
                     "Gave up retrying after low-level network error: " + response.error);
    }
  }
}

Task<HttpResponse> EngineWebRequest::StartAttempt(Seconds timeout) {
  const auto http = _http.lock();
  // Exchange turns this into Canceled, whether the connection is gone or the request was disposed
  // of.
  if (!http || IsDisposed()) return Task<HttpResponse>::Cancelled();
  _call.emplace(http->Send({.method = WireName(Method()),
                            .url = Url(),
                            .headers = {Headers().begin(), Headers().end()},
                            .body = Bytes().value_or(""),
                            .timeout = timeout}));
  return _call->Response();
}

// False when the progress stood still for too long, true when the response ended in whatever way.
// The task is taken by value, so the coroutine has its own while it is suspended.
Task<bool> EngineWebRequest::IsAnswered(Task<HttpResponse> response) {
  if (ProgressTimeoutTimeSpan() > Seconds{0}) {
    const auto& clock = Engine::Clock::Current();
    float last_progress = 0;
    Seconds last_change = clock.RealTime();
    // A held answer counts as unfinished, so the progress limit goes on until the hold ends or the
    // request is disposed of.
    while (!response.IsCompleted() || (HoldCompletion() && !IsDisposed())) {
      const float progress = Progress() + UploadProgress();
      // Any change starts the wait anew, in the download or the upload.
      if (progress != last_progress) {
        last_progress = progress;
        last_change = clock.RealTime();
      }
      if (clock.RealTime() - last_change > ProgressTimeoutTimeSpan()) co_return false;
      co_await Engine::NextFrame();
    }
  }
  // The real wait when there is no progress limit; otherwise the response is complete by now.
  co_await response.Ended();
  while (HoldCompletion() && !IsDisposed()) co_await Engine::NextFrame();
  co_return true;
}

bool EngineWebRequest::HasTimedOut() const {
  return TimeoutTimeSpan() > Seconds{0} && AgeTimeSpan() >= TimeoutTimeSpan();
}

WebResult EngineWebRequest::ToResult(const HttpResponse& response) {
  const int status = response.status > 0 ? response.status : FindStatus(response);
  // From 400 on, the body is kept even with an error text, as it may explain the error. Below
  // that, an error text means that the body is left out.
  const bool has_body = status >= 400 || response.error.empty();
  const auto answer = std::make_shared<const BasicWebResponse>(
      status, has_body ? std::optional(response.body) : std::nullopt, response.headers);

  WebError error = TransferError::Classify(response.error);
  // A status of 400 or more outweighs the classified error. An unknown error becomes Status with
  // 302, for example; with 200 or 0 it becomes Timeout if the time limit has passed, and else
  // stays unknown.
  if (status >= 400 || (error == WebError::UnknownError && status != 200 && status != 0)) {
    error = WebError::Status;
  } else if (error == WebError::UnknownError && HasTimedOut()) {
    error = WebError::Timeout;
  }
  if (error == WebError::None) return WebResult(shared_from_this(), answer);
  return WebResult(shared_from_this(), answer, IsRetryable(error, status), error, response.error);
}

WebResult EngineWebRequest::FailForTimeout() {
  return Fail(WebError::Timeout,
              Format("Request timed out after {0} seconds.", TimeoutTimeSpan().count()));
}

}  // namespace Qorvel::Core::Net
