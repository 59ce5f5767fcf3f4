#pragma once

#include <functional>
#include <string_view>
#include <utility>

#include "core/text/text.h"
#include "core/text/type_name.h"
#include "framework/log/qtr_logger.h"
#include "game/protocol/connection/game_service.h"

namespace Glintara::Systems {

/// What every system does with a response: the log names the system and what has come, and only a
/// response without an error is applied.
template <Network::Socket::Message Response>
Engine::Handle OnSuccessful(std::string_view system, std::function<void(const Response&)> apply) {
  return Network::GameService::Current().RegisterForResponse<Response>(
      [system, apply = std::move(apply)](const Response& response) {
        using Qtr::Systems::Logging::QtrLogger;
        const std::string text = Network::Socket::Describe(response);
        QtrLogger::Info(Qorvel::Core::Format("[{0}]::{1}", system, text));
        if (response.IsSuccessful()) return apply(response);
        QtrLogger::Error(Qorvel::Core::Format("[{0}]::{1}::Error : {2}", system,
                                              Qorvel::Core::ShortName(typeid(Response)), text));
      });
}

}  // namespace Glintara::Systems
