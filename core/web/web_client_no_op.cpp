/*
 * Lets whoever holds a request decide how it ends. The outcome goes into a completion source, and
 * the task from `Send` waits for it, builds the result and tells the listeners. An outcome set
 * before `Send` is kept, so the order of the two doesn't matter.
 */
#include "core/web/web_client_no_op.h"

#include <utility>

namespace Qorvel::Core::Net {

Engine::Task<WebResult> WebRequestManual::Send() {
  NoteSent();
  RaiseStarted();
  // The waiting task must not keep the request alive, or it might never end.
  const auto weak_self =
      std::weak_ptr(std::static_pointer_cast<WebRequestManual>(shared_from_this()));
  // Captures nothing: the parameters live in the coroutine's frame, while the lambda itself is
  // gone after this statement.
  return [](std::weak_ptr<WebRequestManual> waiting,
            Engine::Task<Outcome> told) -> Engine::Task<WebResult> {
    const Outcome outcome = co_await told;
    const auto request = waiting.lock();
    if (!request) throw Engine::TaskCancelled();
    const auto result =
        outcome.Error == WebError::None
            ? WebResult(request, outcome.Response)
            : WebResult(request, nullptr, outcome.IsRetryable, outcome.Error, outcome.Message);
    request->RaiseEnded(result);
    co_return result;
  }(weak_self, _outcome.Task());
}

void WebRequestManual::SetSuccess(SharedResponse response) {
  _outcome.SetResult({.Response = std::move(response)});
}

// `error` must not be `None`, which `Send` takes for a success.
void WebRequestManual::SetError(bool is_retryable, WebError error, std::string message) {
  _outcome.SetResult({.IsRetryable = is_retryable, .Error = error, .Message = std::move(message)});
}

SharedRequest WebClientNoOp::MakeRequest(std::shared_ptr<WebEvents> client_events) {
  return std::make_shared<WebRequestManual>(std::move(client_events));
}

}  // namespace Qorvel::Core::Net
