#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/runtime/listeners.h"
#include "purchases/catalog/catalog_cache.h"
#include "purchases/catalog/purchasable_item.h"

namespace Qorvel::Payments {

/// What players can buy now: the products of the maker's catalogue with the prices of the phone's
/// store. The last ones are kept, so that a shop has something to show at once. For the main
/// thread.
class ItemsOnSale {
 public:
  explicit ItemsOnSale(CatalogCache cache) : _cache(std::move(cache)) {}

  /// Those of the last launch, unless the catalogue that came with the game is newer. Returns what
  /// telemetry calls the choice.
  const char* Load(const CachedCatalog& built_in);
  /// Products that the store doesn't tell of keep their last price; returns their ids.
  std::vector<std::string> Update(const std::vector<CatalogProduct>& products,
                                  const std::map<std::string, StoreProduct>& in_store);

  /// For the next launch.
  Core::Util::Result<> Save() const;

  const std::vector<PurchasableItem>& All() const { return _items; }
  const PurchasableItem* Find(std::string_view product_id) const;
  const PurchasableItem* FindByCode(std::string_view product_code) const;

  Engine::Handle OnUpdated(std::function<void()> listener) {
    return _updated.Add(std::move(listener));
  }

 private:
  void Show(std::vector<PurchasableItem> items);

  const CatalogCache _cache;
  std::vector<PurchasableItem> _items;
  Engine::Listeners<> _updated;
};

}  // namespace Qorvel::Payments
