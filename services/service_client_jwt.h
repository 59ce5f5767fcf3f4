#pragma once

#include <memory>
#include <optional>
#include <string>

#include "services/service_client.h"

namespace Qorvel::Qdk::Services::Common {

enum class ServiceClientJwtError { Internal, Invalid };

using JwtSession = Core::Util::Result<SharedSession, ServiceClientJwtError>;

/// The session of a signed web token. Without a player, the service is asked whose it is.
Engine::Task<JwtSession> SessionFromJwt(std::shared_ptr<ServiceClient> client, std::string jwt,
                                        std::optional<Pid> player = {});

/// Signs in with such a token.
Engine::Task<JwtSession> SetSessionFromJwt(std::shared_ptr<ServiceClient> client, std::string jwt);

}  // namespace Qorvel::Qdk::Services::Common
