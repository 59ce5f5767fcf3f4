#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "core/web/web_request_base.h"

namespace Qorvel::Core::Net {

/// Makes the requests of the packages and of the game. For the main thread.
class WebClientBase {
 public:
  virtual ~WebClientBase() = default;

  /// Events of every request that this client makes.
  WebEvents& Events() { return *_events; }

  /// Called before each request is sent, and may change it.
  const std::function<void(WebRequestBase&)>& RewriteHook() const { return _rewrite_hook; }
  void SetRewriteHook(std::function<void(WebRequestBase&)> hook) {
    _rewrite_hook = std::move(hook);
  }

  /// Holds back the answers of the requests made from now on.
  bool HoldCompletion() const { return _hold_completion; }
  void SetHoldCompletion(bool hold) { _hold_completion = hold; }

  /// None once the client has been disposed.
  SharedRequest CreateRequest(WebMethod method, std::string url,
                              std::optional<std::string> payload = {});
  /// Posts a form, or nothing without parameters.
  SharedRequest CreateRequest(std::string url, std::optional<WebParameters> parameters);

  void Dispose() { _is_disposed = true; }

 protected:
  virtual SharedRequest MakeRequest(std::shared_ptr<WebEvents> client_events) = 0;

 private:
  const std::shared_ptr<WebEvents> _events = std::make_shared<WebEvents>();
  std::function<void(WebRequestBase&)> _rewrite_hook;
  bool _hold_completion = false;
  bool _is_disposed = false;
};

}  // namespace Qorvel::Core::Net
