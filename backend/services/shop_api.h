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
  /// The client says what it is about to buy; the purchase itself only names this request.
  Engine::HttpResponse Prepare(const WebCall& call, int player);
  Engine::HttpResponse Deliver(const WebCall& call, int player);
  Engine::HttpResponse History(const WebCall& call, int player);
  /// What belongs to receipts that another installation of the game has.
  Engine::HttpResponse Restore(const WebCall& call, int player);

  World& _world;
  IdentityApi& _identity;
};

}  // namespace Glintara::Servers
