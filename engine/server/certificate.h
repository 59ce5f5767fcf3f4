#pragma once

#include <string>

namespace Engine {

/// What a server shows, and what proves that it is its own, both as PEM.
struct Certificate {
  std::string certificate;
  std::string key;

  /// Good for `names` ("DNS:localhost,IP:127.0.0.1"). Nobody trusts it unless told to.
  static Certificate SelfSigned(const char* names, int days);
};

}  // namespace Engine
