#pragma once

#include <memory>
#include <optional>
#include <string>

#include "services/service_client.h"

namespace Qorvel::Qdk::Services::Common {

enum class ServiceClientJwtError { Internal, Invalid };

using JwtSession = Core::Util::Result<SharedSession, ServiceClientJwtError>;

/// Makes a session from a signed web token. Without `player`, the service is asked for the id.
Engine::Task<JwtSession> SessionFromJwt(std::shared_ptr<ServiceClient> client, std::string jwt,
                                        std::optional<Pid> player = {});

/// The same, and signs the player in.
Engine::Task<JwtSession> SetSessionFromJwt(std::shared_ptr<ServiceClient> client, std::string jwt);

}  // namespace Qorvel::Qdk::Services::Common
