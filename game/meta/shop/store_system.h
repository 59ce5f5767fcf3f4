#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/runtime/current.h"
#include "purchases/in_app_purchaser.h"

namespace Glintara::Systems::Store {

/// What players can buy for money in their episode. What they get is the game server's to give.
class StoreSystem {
 public:
  using PurchasableItem = Qorvel::Payments::PurchasableItem;

  static StoreSystem& Current() { return *Engine::current<StoreSystem>; }

  explicit StoreSystem(Qorvel::Payments::InAppPurchaser& purchaser);

  // The cheapest first.

  std::vector<PurchasableItem> GetPurchasableCoinProducts() const { return Offer("coin"); }
  std::vector<PurchasableItem> GetPurchasableBundleProducts() const { return Offer("bundle"); }
  Engine::Handle OnOfferChange(std::function<void()> listener) {
    return _purchaser.OnCatalogUpdated(std::move(listener));
  }

  /// Ends when the player needn't wait any longer: none unless they have got it by then.
  Engine::Task<std::optional<Qorvel::Payments::CompletedPurchase>> Purchase(PurchasableItem item);

 private:
  std::vector<PurchasableItem> Offer(std::string_view tag) const;
  void Take(const Qorvel::Payments::CompletedPurchase& purchase);

  Qorvel::Payments::InAppPurchaser& _purchaser;
  /// By the ids of the requests that players wait for.
  std::map<std::string, std::optional<Qorvel::Payments::CompletedPurchase>> _awaited;
  Engine::Handle _taking;
  Engine::MakeCurrent<StoreSystem> _current{*this};
};

}  // namespace Glintara::Systems::Store
