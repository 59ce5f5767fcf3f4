#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/runtime/current.h"
#include "purchases/in_app_purchaser.h"

namespace Glintara::Systems::Store {

/// What has become of a purchase, for the player who waits.
struct Sale {
  /// None unless the player has got it by now.
  std::optional<Qorvel::Payments::CompletedPurchase> Bought;
  /// The key of the message that explains why. Null when there is nothing to explain, as after the
  /// player has cancelled.
  const char* Message = nullptr;
};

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
    return _purchaser.OnCatalogUpdated([listener = std::move(listener)](auto&) { listener(); });
  }

  /// For whoever opens a shop: if the last update of the prices has failed, the next one would only
  /// come minutes later.
  void CatchUpOnPrices();

  /// Ends when the player needn't wait any longer, or doesn't want to: that is when `has_left`
  /// turns out to be true.
  Engine::Task<Sale> Purchase(PurchasableItem item, const Engine::Task<bool>& has_left);

  void CachePurchasedItem(std::optional<PurchasableItem> item) { _last_bought = std::move(item); }
  /// Returns the product that was bought last, and forgets it. None when it isn't known.
  std::optional<PurchasableItem> ExtractPurchasedItem() { return std::exchange(_last_bought, {}); }

 private:
  std::vector<PurchasableItem> Offer(std::string_view tag) const;
  void Take(const Qorvel::Payments::CompletedPurchase& purchase);
  /// Does nothing when nobody waits for the request any more.
  bool EndWait(const std::string& request_id, Sale sale);

  Qorvel::Payments::InAppPurchaser& _purchaser;
  /// By the ids of the requests that players wait for.
  std::map<std::string, Engine::TaskCompletionSource<Sale>> _awaited;
  std::optional<PurchasableItem> _last_bought;
  Engine::Handle _taking;
  Engine::Handle _hearing;
  Engine::Handle _speaking;  // the store writes prices in the player's language
  Engine::MakeCurrent<StoreSystem> _current{*this};
};

}  // namespace Glintara::Systems::Store
