/*
 * Combines the maker's catalogue with the store's prices, saves the result and does so again after
 * a delay. Load() fills the items from the cache or the built-in text, then Update() starts
 * FetchAndShow() or joins the one that is running. That downloads the catalogue while the store
 * opens, asks for prices, tells the listeners and leaves the next round to UpdateLater(). A stop
 * requested through `_parts.End` breaks this circle.
 */
#include "purchases/offer.h"

#include <algorithm>
#include <utility>

#include "core/text/text.h"
#include "engine/runtime/console.h"
#include "engine/runtime/waits.h"
#include "purchases/retry.h"

namespace Qorvel::Payments {

using Core::ToText;
using Engine::Task;

namespace {

// Prices alone decide success: if the download fails but the store prices the items already on
// sale, the status is Successful.
PurchasableItemsStatus StatusOf(bool has_catalog, bool has_prices) {
  using enum PurchasableItemsStatus;
  if (has_prices) return Successful;
  return has_catalog ? StoreProductsNotFetched : CatalogAndStoreProductsNotFetched;
}

std::vector<CatalogProduct> ProductsOf(const std::vector<PurchasableItem>& items) {
  std::vector<CatalogProduct> products;
  for (const PurchasableItem& item : items) {
    if (item.CatalogInfo) products.push_back(*item.CatalogInfo);
  }
  return products;
}

}  // namespace

void Offer::Load(const std::optional<std::string>& built_in) {
  CachedCatalog catalog;
  if (built_in) {
    // A text that can't be parsed counts as none, and `catalog` stays empty.
    if (const auto parsed = _parts.Catalog->Parse(*built_in); parsed.IsSuccessful()) {
      catalog.Time = parsed.SuccessValue().Time;
      for (const auto& product : parsed.SuccessValue().Products) {
        catalog.Items.emplace_back(product);
      }
    }
  }
  auto choice = _items.Load(catalog);
  // Pads a shorter answer with empty texts, so that the three indexes below exist.
  choice.resize(3);
  Count({"initial_catalog", "load", choice[0], choice[1], choice[2]});
  Save();
}

Task<FetchProductsResult> Offer::Update() {
  if (_parts.End.stop_requested()) {
    return Task<FetchProductsResult>::Done({.Status = _items.Status()});
  }
  // Whoever asks during an update gets the same task, so there is no second download. A completed
  // one is replaced.
  if (!_update || _update->IsCompleted()) _update = FetchAndShow();
  return *_update;
}

Task<std::string> Offer::FindType(std::string product_id) {
  const auto self = shared_from_this();
  if (!_items.Find(product_id)) co_await Update();
  // Looked up anew, since the update may have changed the items during the wait.
  const PurchasableItem* item = _items.Find(product_id);
  co_return item ? item->Type : "";
}

Task<FetchProductsResult> Offer::FetchAndShow() {
  const auto self = shared_from_this();
  // Ends the wait for the next scheduled update, as this one takes its place and schedules another
  // below.
  _refresh.request_stop();
  Count({"get_products", "started"});
  // Not awaited yet, so the download runs while the store opens.
  const auto download = FetchCatalog();
  const bool is_store_open = co_await _parts.Store->Open();
  const auto catalog = co_await download;
  // Without a new catalogue, the items already on sale are priced again.
  const auto products = catalog ? *catalog : ProductsOf(_items.All());
  std::optional<StoreProducts> prices;
  if (!is_store_open) {
    Count({"get_products", "failed",
           _parts.Store->IsSilent() ? "store_init_timed_out" : "store_init_failed"});
  } else if (products.empty()) {
    _parts.Reporter->CountStep({"get_products", "failed", "fetch_products_not_found",
                                ToText(FetchProductsError::FetchCatalogFailed)},
                               "");
  } else {
    prices = co_await FetchPrices(products);
  }

  FetchProductsResult result{.Status = StatusOf(catalog.has_value(), prices.has_value())};
  // If both requests failed, the items and the cache stay as they were.
  if (catalog || prices) {
    result.InvalidProductIds =
        _items.Update(products, prices.value_or(StoreProducts()), result.Status);
    Save();
    const auto priced = std::ranges::count_if(
        _items.All(), [](const PurchasableItem& item) { return item.StoreInfo.has_value(); });
    // With 5 products of which the store doesn't know 1, this counts 5 and 4, then the number of
    // items that have a price.
    _parts.Reporter->CountStep(
        {"get_products", "succeed", ToText(products.size()),
         ToText(products.size() - result.InvalidProductIds.size()), ToText(priced)},
        "");
  }
  // After a stop, nobody is told and no further update is scheduled.
  if (_parts.End.stop_requested()) co_return result;
  _update_ended.Call();
  // A stop source can't be reset once stopped, so the new delay needs a new one, or it would be
  // cancelled from the start.
  _refresh = {};
  UpdateLater(weak_from_this(), Engine::Delay(_settings.RefreshCatalogDelay, _refresh.get_token()));
  co_return result;
}

Task<std::optional<std::vector<CatalogProduct>>> Offer::FetchCatalog() const {
  const auto self = shared_from_this();
  const auto fetching = _parts.Catalog->Fetch();
  // Waits for the end, whatever it is, so that CountFailure() can tell an error, an exception and
  // a cancellation apart.
  co_await fetching.Ended();
  if (fetching.IsDone() && fetching.Result().IsSuccessful()) {
    co_return fetching.Result().SuccessValue().Products;
  }
  CountFailure("catalog_products", fetching);
  co_return std::nullopt;
}

Task<std::optional<Offer::StoreProducts>> Offer::FetchPrices(
    const std::vector<CatalogProduct>& products) const {
  std::vector<std::string> ids;
  for (const CatalogProduct& product : products) ids.push_back(product.ProductId);
  // The lambda has its own copies of the store and the ids, so that each retry can use them.
  const auto fetching = RetryUntil(_parts.End, _settings.StoreCatalog, [store = _parts.Store, ids] {
    return store->FetchProducts(ids);
  });
  co_await fetching.Ended();
  if (fetching.IsDone() && fetching.Result().IsSuccessful()) {
    co_return fetching.Result().SuccessValue();
  }
  CountFailure("store_products", fetching);
  co_return std::nullopt;
}

template <class Fetching>
void Offer::CountFailure(const std::string& name, const Fetching& fetching) const {
  // Cancelled is what remains if the request is neither done nor failed. For "store_products", an
  // error answer gives "store_products_not_found" and an exception "store_products_exception".
  Taxonomy step{"get_products", "failed", name + "_canceled"};
  if (fetching.IsDone()) {
    step.Class = name + "_not_found";
    step.Family = ToText(fetching.Result().ErrorValue());
  } else if (fetching.IsFailed()) {
    step.Class = name + "_exception";
    step.Family = Engine::ExceptionText(fetching.Error());
  }
  _parts.Reporter->CountStep(step, "");
}

Task<> Offer::UpdateLater(std::weak_ptr<Offer> offer, Task<> delay) {
  co_await delay;
  // Only a weak pointer is held during the delay, so a waiting update doesn't keep the offer
  // alive. If it is gone, nothing happens.
  if (const auto self = offer.lock()) self->Update();
}

Task<> Offer::Save() const {
  // Callers don't wait for the saving, so it has to keep the offer alive by itself.
  const auto self = shared_from_this();
  const auto saved = co_await _items.Save();
  Count({"catalog_cache", "save", saved.IsSuccessful() ? "True" : "False",
         saved.IsSuccessful() ? "" : saved.ErrorInfo()->Message()});
}

void Offer::Count(const Taxonomy& step) const {
  _parts.Reporter->CountStep(step, _parts.Reporter->SessionId());
}

}  // namespace Qorvel::Payments
