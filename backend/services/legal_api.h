#pragma once

#include <string>

#include "backend/services/identity_api.h"
#include "backend/services/router.h"
#include "backend/world/world.h"

namespace Glintara::Servers {

/// What players have a right to: to read the terms, and to have their account deleted. For that
/// they need a PIN.
class LegalApi {
 public:
  LegalApi(World& world, IdentityApi& identity) : _world(world), _identity(identity) {}

  void AddTo(Router& router);

 private:
  /// The same at each request.
  std::string PinOf(int player);

  World& _world;
  IdentityApi& _identity;
};

}  // namespace Glintara::Servers
