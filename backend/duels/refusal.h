#pragma once

#include <string>

#include "core/results/result.h"
#include "game/protocol/messages/message_base.h"

namespace Glintara::Servers {

using Network::Socket::ErrorCodes;

/// Whether a request is carried out. If not, the client gets the error: one of `ErrorCodes`.
using Outcome = Qorvel::Core::Util::Result<int>;

inline Qorvel::Core::Util::Failure<int> Refuse(int error, std::optional<std::string> reason = {}) {
  return Qorvel::Core::Util::Fail(error, std::move(reason));
}

}  // namespace Glintara::Servers
