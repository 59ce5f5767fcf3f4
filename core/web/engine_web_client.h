/*
 * Declares a client that keeps the settings and the connection for the requests it makes.
 */
#pragma once

#include "core/web/net_settings.h"
#include "core/web/web_client_base.h"
#include "engine/network/http.h"

namespace Qorvel::Core::Net {

/// The client that the game uses.
class EngineWebClient final : public WebClientBase {
 public:
  EngineWebClient(NetSettings settings, std::shared_ptr<Engine::Http> http)
      : _settings(std::move(settings)), _http(std::move(http)) {}

 protected:
  SharedRequest MakeRequest(std::shared_ptr<WebEvents> client_events) override;

 private:
  const NetSettings _settings;
  // Requests refer to it weakly, so once it is gone their next attempt ends as cancelled.
  const std::shared_ptr<Engine::Http> _http;
};

}  // namespace Qorvel::Core::Net
