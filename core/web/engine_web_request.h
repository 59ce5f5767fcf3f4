#pragma once

#include <functional>
#include <optional>
#include <string>

#include "core/web/net_settings.h"
#include "core/web/web_request_base.h"
#include "engine/network/http.h"

namespace Qorvel::Core::Net {

struct InternalWebErrorEventArgs {
  SharedRequest Request;
  std::string Error;
  bool WillRetry = false;
};

/// A request that is really sent. When the connection breaks, it is sent again at once, a few
/// times.
class EngineWebRequest final : public WebRequestBase {
 public:
  EngineWebRequest(std::shared_ptr<WebEvents> client_events,
                   std::function<void(WebRequestBase&)> rewrite_hook, const NetSettings& settings,
                   std::weak_ptr<Engine::Http> http);

  /// Called for each attempt during which the connection broke.
  Engine::Handle OnInternalWebError(
      std::function<void(const InternalWebErrorEventArgs&)> listener) {
    return _attempt_failed.Add(std::move(listener));
  }

  Engine::Task<WebResult> Send() override;
  float Progress() const override { return _call ? _call->DownloadProgress() : 0; }
  float UploadProgress() const override { return _call ? _call->UploadProgress() : 0; }
  void Dispose() override;

 private:
  Engine::Task<WebResult> Exchange();
  Engine::Task<Engine::HttpResponse> StartAttempt(Engine::Seconds timeout);
  /// False when no data has been sent or received for too long.
  Engine::Task<bool> IsAnswered(Engine::Task<Engine::HttpResponse> response);

  bool HasTimedOut() const;
  WebResult ToResult(const Engine::HttpResponse& response);
  WebResult FailForTimeout();

  Engine::Listeners<const InternalWebErrorEventArgs&> _attempt_failed;
  const std::function<void(WebRequestBase&)> _rewrite_hook;
  const int _max_retries;
  const std::weak_ptr<Engine::Http> _http;
  /// The attempt that is running now.
  std::optional<Engine::HttpCall> _call;
};

}  // namespace Qorvel::Core::Net
