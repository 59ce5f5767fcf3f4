#pragma once

#include <optional>
#include <vector>

#include "backend/services/identity_api.h"
#include "backend/services/receipts.h"
#include "backend/services/router.h"
#include "backend/services/shop_api.h"
#include "backend/world/world.h"

namespace Glintara::Servers {

/// What the payments service does beside the stores: subscriptions, and a shop on the web.
class PaymentsApi {
 public:
  PaymentsApi(World& world, IdentityApi& identity, const ShopApi& shop)
      : _world(world), _identity(identity), _shop(shop) {}

  void AddTo(Router& router);

 private:
  using Handler = Engine::HttpResponse (PaymentsApi::*)(const WebCall& call, int player);

  Engine::HttpResponse ListProducts(const WebCall& call, int player);
  Engine::HttpResponse MatchProducts(const WebCall& call, int player);

  Engine::HttpResponse ListSubscriptions(const WebCall& call, int player);
  Engine::HttpResponse TellIntroductoryPricing(const WebCall& call, int player);
  /// Gives the player what another one has subscribed to with the same receipts.
  Engine::HttpResponse ReclaimSubscriptions(const std::optional<std::vector<Receipt>>& receipts,
                                            int player);

  Engine::HttpResponse TellCountry(const WebCall& call, int player);
  Engine::HttpResponse TellConfig(const WebCall& call, int player);
  /// Nobody pays there, so it sells only while simulated purchases count.
  Engine::HttpResponse SellOnWeb(const WebCall& call, int player);
  Engine::HttpResponse DeleteCards(const WebCall& call, int player);
  Engine::HttpResponse ListUnconsumed(const WebCall& call, int player);
  Engine::HttpResponse Consume(const WebCall& call, int player);

  World& _world;
  IdentityApi& _identity;
  const ShopApi& _shop;
};

}  // namespace Glintara::Servers
