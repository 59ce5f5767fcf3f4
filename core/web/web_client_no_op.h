#pragma once

#include "core/web/web_client_base.h"

namespace Qorvel::Core::Net {

/// A request that is never sent: whoever holds it sets its result. When it is destroyed without
/// one, its task is cancelled.
class WebRequestManual final : public WebRequestBase {
 public:
  using WebRequestBase::WebRequestBase;

  Engine::Task<WebResult> Send() override;

  void SetSuccess(SharedResponse response);
  void SetError(bool is_retryable, WebError error, std::string message);

 private:
  struct Outcome {
    SharedResponse Response;
    bool IsRetryable = false;
    WebError Error = WebError::None;
    std::string Message;
  };

  Engine::TaskCompletionSource<Outcome> _outcome;
};

/// For programs without a network: it sends nothing.
class WebClientNoOp final : public WebClientBase {
 protected:
  SharedRequest MakeRequest(std::shared_ptr<WebEvents> client_events) override;
};

}  // namespace Qorvel::Core::Net
