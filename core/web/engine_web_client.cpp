/*
 * Gives each new request the client's rewrite hook, settings and connection; sending is left to
 * the request.
 */
#include "core/web/engine_web_client.h"

#include <utility>

#include "core/web/engine_web_request.h"

namespace Qorvel::Core::Net {

SharedRequest EngineWebClient::MakeRequest(std::shared_ptr<WebEvents> client_events) {
  return std::make_shared<EngineWebRequest>(std::move(client_events), RewriteHook(), _settings,
                                            _http);
}

}  // namespace Qorvel::Core::Net
