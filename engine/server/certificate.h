#pragma once

#include <memory>
#include <string>

#include "engine/runtime/clock.h"

struct ssl_ctx_st;

namespace Engine {

/// What a server shows to its clients, and the private key that belongs to it, both as PEM.
struct Certificate {
  std::string certificate;
  std::string key;

  /// A certificate for `names` ("DNS:localhost,IP:127.0.0.1"). It has been valid for ever, so that
  /// a clock that is set back does no harm. Clients trust it only when told to.
  static Certificate SelfSigned(const char* names, UtcTime end);

  /// Whether it can be used, and is still valid then.
  bool IsValidAt(UtcTime time) const;

  /// For all connections of a server.
  std::shared_ptr<ssl_ctx_st> ForConnections() const;
};

}  // namespace Engine
