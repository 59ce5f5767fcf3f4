/*
 * Chooses which catalogue to show at the start, later merges new products with the store's prices,
 * and tells listeners of each change. Both `Load` and `Update` end in `Show`, the one place that
 * replaces the items, their time and their status, so duplicates are dropped on either path.
 * Pointers from `Find` and `FindByCode` point into the current items and are good only until the
 * next `Show`.
 */
#include "purchases/catalog/items_on_sale.h"

#include <algorithm>
#include <set>

#include "core/dispatchers/time_util.h"

namespace Qorvel::Payments {

namespace {

std::string TimeOf(const CachedCatalog& catalog) {
  return Engine::TimeText(catalog.Time, "%Y-%m-%dT%H:%M:%SZ");
}

}  // namespace

std::vector<std::string> ItemsOnSale::Load(const CachedCatalog& built_in) {
  // A cache that can't be read counts as an empty one.
  CachedCatalog kept = _cache.Load().SuccessOrDefault();
  const bool has_kept = !kept.Items.empty();
  const bool has_built_in = !built_in.Items.empty();
  const std::string built_in_time = has_built_in ? TimeOf(built_in) : "<none>";
  constexpr auto NotFetched = PurchasableItemsStatus::CatalogAndStoreProductsNotFetched;
  // At equal times the kept catalogue wins, since it may hold prices from the store.
  if (has_built_in && (!has_kept || built_in.Time > kept.Time)) {
    Show(built_in, NotFetched);
    if (!has_kept) return {"default_only", built_in_time};
    return {"default_selected", built_in_time, TimeOf(kept)};
  }
  if (!has_kept) return {"no_catalog"};
  // The time is taken before `kept` is moved away.
  const std::string kept_time = TimeOf(kept);
  Show(std::move(kept), NotFetched);
  return {"cached_selected", built_in_time, kept_time};
}

std::vector<std::string> ItemsOnSale::Update(const std::vector<CatalogProduct>& products,
                                             const std::map<std::string, StoreProduct>& in_store,
                                             PurchasableItemsStatus status) {
  std::vector<PurchasableItem> items;
  std::vector<std::string> unknown;
  for (const CatalogProduct& product : products) {
    if (const auto found = in_store.find(product.ProductId); found != in_store.end()) {
      items.emplace_back(product, &found->second);
      continue;
    }
    // An id that several products share is listed once for each of them, because duplicates are
    // dropped only in `Show`.
    unknown.push_back(product.ProductId);
    // `_items` still holds the previous items here. The new item copies the store's product, so it
    // doesn't depend on them once they are replaced.
    const PurchasableItem* last = Find(product.ProductId);
    items.emplace_back(product, last && last->StoreInfo ? &*last->StoreInfo : nullptr);
  }
  Show({std::move(items), Core::Util::TimeUtil::CurrentDateTime()}, status);
  return unknown;
}

const PurchasableItem* ItemsOnSale::Find(std::string_view product_id) const {
  const auto found = std::ranges::find(_items, product_id, &PurchasableItem::ProductId);
  return found == _items.end() ? nullptr : &*found;
}

const PurchasableItem* ItemsOnSale::FindByCode(std::string_view product_code) const {
  const auto found = std::ranges::find(_items, product_code, &PurchasableItem::ProductCode);
  return found == _items.end() ? nullptr : &*found;
}

// Of two with the same code or the same product, the first counts.
void ItemsOnSale::Show(CachedCatalog catalog, PurchasableItemsStatus status) {
  std::set<std::string> codes;
  std::set<std::string> products;
  // The code is looked up first, so an item dropped for its code doesn't claim its product id.
  // With a/x.a, a/x.b, b/x.a and c/x.c, the first and the last stay.
  std::erase_if(catalog.Items, [&](const PurchasableItem& item) {
    return codes.contains(item.ProductCode) || !products.insert(item.ProductId).second ||
           !codes.insert(item.ProductCode).second;
  });
  // The old items must live until the listeners have returned, because `CatalogUpdate` only refers
  // to both lists. A listener that needs them for longer has to copy them.
  const auto old_items = std::exchange(_items, std::move(catalog.Items));
  _time = catalog.Time;
  _status = status;
  // Called last, so that listeners who ask for the time or the status get the new ones.
  _updated.Call({old_items, _items, status});
}

}  // namespace Qorvel::Payments
