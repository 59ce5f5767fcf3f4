#include "purchases/catalog/items_on_sale.h"

#include <algorithm>
#include <set>

#include "core/dispatchers/time_util.h"

namespace Qorvel::Payments {

const char* ItemsOnSale::Load(const CachedCatalog& built_in) {
  auto kept = _cache.Load();
  const bool is_kept = kept && !kept->Items.empty();
  if (!built_in.Items.empty() && (!is_kept || built_in.Time > kept->Time)) {
    Show(built_in.Items);
    return is_kept ? "default_selected" : "default_only";
  }
  if (!is_kept) return "no_catalog";
  Show(std::move(kept->Items));
  return "cached_selected";
}

std::vector<std::string> ItemsOnSale::Update(const std::vector<CatalogProduct>& products,
                                             const std::map<std::string, StoreProduct>& in_store) {
  std::vector<PurchasableItem> items;
  std::vector<std::string> unknown;
  for (const CatalogProduct& product : products) {
    if (const auto found = in_store.find(product.ProductId); found != in_store.end()) {
      items.emplace_back(product, &found->second);
      continue;
    }
    unknown.push_back(product.ProductId);
    const PurchasableItem* last = Find(product.ProductId);
    items.emplace_back(product, last && last->StoreInfo ? &*last->StoreInfo : nullptr);
  }
  Show(std::move(items));
  return unknown;
}

Core::Util::Result<> ItemsOnSale::Save() const {
  return _cache.Save({.Items = _items, .Time = Core::Util::TimeUtil::CurrentDateTime()});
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
void ItemsOnSale::Show(std::vector<PurchasableItem> items) {
  std::set<std::string> codes;
  std::set<std::string> products;
  std::erase_if(items, [&](const PurchasableItem& item) {
    return codes.contains(item.ProductCode) || !products.insert(item.ProductId).second ||
           !codes.insert(item.ProductCode).second;
  });
  _items = std::move(items);
  _updated.Call();
}

}  // namespace Qorvel::Payments
