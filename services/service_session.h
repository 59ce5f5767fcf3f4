#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "core/values/snid.h"
#include "engine/runtime/clock.h"
#include "services/identifiers.h"

namespace Qorvel::Qdk::Services::Common {

/// The signed-in player. A session never changes; the next sign-in makes a new one.
struct ServiceSession {
  Common::Qid Qid;
  Pid PlayerId;
  Core::Util::Snid Snid = Core::Util::Snid::QisGameAccount;
  Common::Snuid Snuid;
  /// Empty until the player may use the services.
  std::string Token;
  Engine::UtcTime Expires;
  /// The id of the account's installation on this device.
  std::optional<std::int64_t> DeviceIdentifier;
  /// Nobody can sign in to this account again once the player has left it.
  bool IsGuest = false;

  bool HasToken() const { return !Token.empty(); }
  bool HasPlayerId() const { return PlayerId != Pid(); }
  /// Has a token that hasn't expired.
  bool Ready() const { return HasToken() && Expires >= Engine::Clock::Current().UtcNow(); }
};

/// Null while nobody is signed in.
using SharedSession = std::shared_ptr<const ServiceSession>;

}  // namespace Qorvel::Qdk::Services::Common
