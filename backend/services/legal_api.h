#pragma once

#include <string>

#include "backend/services/identity_api.h"
#include "backend/services/router.h"
#include "backend/world/world.h"

namespace Glintara::Servers {

/// Lets players read the terms and have their account deleted, as is their right. To delete it,
/// they need a PIN.
class LegalApi {
 public:
  LegalApi(World& world, IdentityApi& identity) : _world(world), _identity(identity) {}

  void AddTo(Router& router);

 private:
  /// The player's PIN. It is the same at each request.
  std::string PinOf(int player);

  World& _world;
  IdentityApi& _identity;
};

}  // namespace Glintara::Servers
