#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/runtime/listeners.h"
#include "engine/runtime/task.h"
#include "purchases/catalog/catalog_cache.h"
#include "purchases/catalog/purchasable_item.h"

namespace Qorvel::Payments {

/// Where the prices come from.
enum class PurchasableItemsStatus {
  /// Both are those of an earlier launch.
  CatalogAndStoreProductsNotFetched,
  StoreProductsNotFetched,
  /// The store has told its prices, if only for the catalogue of an earlier launch.
  Successful
};

/// What players could buy until now, and what they can buy from now on.
struct CatalogUpdate {
  const std::vector<PurchasableItem>& OldItems;
  const std::vector<PurchasableItem>& NewItems;
  PurchasableItemsStatus Status{};
};

/// What players can buy now: the products of the maker's catalogue with the prices of the phone's
/// store. The last ones are kept, so that a shop has something to show at once. For the main
/// thread.
class ItemsOnSale {
 public:
  explicit ItemsOnSale(CatalogCache cache) : _cache(std::move(cache)) {}

  /// Those of the last launch, unless the catalogue that came with the game is newer. Returns what
  /// telemetry calls the choice, and the times of both.
  std::vector<std::string> Load(const CachedCatalog& built_in);
  /// Products that the store doesn't tell of keep their last price; returns their ids.
  std::vector<std::string> Update(const std::vector<CatalogProduct>& products,
                                  const std::map<std::string, StoreProduct>& in_store,
                                  PurchasableItemsStatus status);

  /// For the next launch.
  Engine::Task<Core::Util::Result<>> Save() const { return _cache.Save({_items, _time}); }

  const std::vector<PurchasableItem>& All() const { return _items; }
  const PurchasableItem* Find(std::string_view product_id) const;
  const PurchasableItem* FindByCode(std::string_view product_code) const;

  PurchasableItemsStatus Status() const { return _status; }
  /// Since when they are on sale.
  Engine::UtcTime Time() const { return _time; }

  Engine::Handle OnUpdated(std::function<void(const CatalogUpdate&)> listener) {
    return _updated.Add(std::move(listener));
  }

 private:
  void Show(CachedCatalog catalog, PurchasableItemsStatus status);

  const CatalogCache _cache;
  std::vector<PurchasableItem> _items;
  PurchasableItemsStatus _status{};
  Engine::UtcTime _time;
  Engine::Listeners<const CatalogUpdate&> _updated;
};

}  // namespace Qorvel::Payments
