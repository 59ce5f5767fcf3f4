#pragma once

#include "backend/services/identity_api.h"
#include "backend/services/router.h"
#include "backend/world/world.h"

namespace Glintara::Servers {

/// The shop: what can be bought for money, and what was.
class ShopApi {
 public:
  ShopApi(World& world, IdentityApi& identity) : _world(world), _identity(identity) {}

  void AddTo(Router& router);

 private:
  std::string Catalog() const;

  World& _world;
  IdentityApi& _identity;
};

}  // namespace Glintara::Servers
