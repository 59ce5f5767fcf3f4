#pragma once

#include <functional>
#include <string_view>
#include <utility>

#include "core/text/text.h"
#include "core/text/type_name.h"
#include "framework/log/qtr_logger.h"
#include "game/protocol/connection/game_service.h"

namespace Glintara::Systems {

/// What every system does with a response: only one without an error is applied, and the log names
/// the system that doesn't apply it.
template <Network::Socket::Message Response>
Engine::Handle OnSuccessful(std::string_view system, std::function<void(const Response&)> apply) {
  return Network::GameService::Current().RegisterForResponse<Response>(
      [system, apply = std::move(apply)](const Response& response) {
        using Qtr::Systems::Logging::QtrLogger;
        if (response.IsSuccessful()) return apply(response);
        QtrLogger::Error(Qorvel::Core::Format("[{0}]::{1}::Error : {2}", system,
                                              Qorvel::Core::ShortName(typeid(Response)),
                                              response.Error));
      });
}

}  // namespace Glintara::Systems
