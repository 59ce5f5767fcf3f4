#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "core/values/snid.h"
#include "engine/runtime/clock.h"
#include "services/identifiers.h"

namespace Qorvel::Qdk::Services::Common {

/// Who is signed in. It never changes: the next sign-in brings another one.
struct ServiceSession {
  Common::Qid Qid;
  Pid PlayerId;
  Core::Util::Snid Snid = Core::Util::Snid::QisGameAccount;
  /// Empty when nothing may be asked in the player's name yet.
  std::string Token;
  Engine::UtcTime Expires;
  /// Of the account's installation on this device.
  std::optional<std::int64_t> DeviceIdentifier;

  bool HasToken() const { return !Token.empty(); }
  bool HasPlayerId() const { return PlayerId != Pid(); }
};

/// None while nobody is signed in.
using SharedSession = std::shared_ptr<const ServiceSession>;

}  // namespace Qorvel::Qdk::Services::Common
