#pragma once

#include <string>

namespace Engine {

/// What a server shows to its clients, and the private key that belongs to it, both as PEM.
struct Certificate {
  std::string certificate;
  std::string key;

  /// A certificate for `names` ("DNS:localhost,IP:127.0.0.1"). Clients trust it only when told to.
  static Certificate SelfSigned(const char* names, int days);
};

}  // namespace Engine
