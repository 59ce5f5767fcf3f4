#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <stop_token>
#include <string>
#include <vector>

#include "engine/runtime/listeners.h"
#include "purchases/catalog/catalog_service.h"
#include "purchases/catalog/items_on_sale.h"
#include "purchases/purchase_reporter.h"
#include "purchases/stores/phone_store.h"

namespace Qorvel::Payments {

enum class FetchProductsError {
  NotInitialized = -1000,
  FetchingProductsAlreadyInProgress = -2000,
  FetchCatalogFailed = -2100,
  FetchStoreProductsFailed = -2200
};

struct FetchProductsResult {
  PurchasableItemsStatus Status{};
  /// What the store doesn't know. It stays on sale with its last price.
  std::vector<std::string> InvalidProductIds;
};

/// Keeps the items on sale up to date with the maker's catalogue and the prices of the store. For
/// the main thread.
class Offer : public std::enable_shared_from_this<Offer> {
 public:
  struct Parts {
    std::shared_ptr<CatalogService> Catalog;
    std::shared_ptr<PhoneStore> Store;
    std::shared_ptr<PurchaseReporter> Reporter;
    std::shared_ptr<KeptText> Cache;
    /// Once a stop is requested, neither the store nor the services are asked for anything.
    std::stop_token End;
  };

  Offer(Parts parts, PurchaseSettings settings)
      : _parts(std::move(parts)),
        _settings(std::move(settings)),
        _items(CatalogCache(_parts.Cache)) {}

  /// Shows what was on sale last, or the catalogue that came with the game if that is newer.
  /// `built_in` is its text.
  void Load(const std::optional<std::string>& built_in);
  /// Also happens every few minutes by itself, from the first time on.
  Engine::Task<FetchProductsResult> Update();

  /// "consumable", "durable" or "subscription". Empty when not even a new catalogue knows it.
  Engine::Task<std::string> FindType(std::string product_id);

  ItemsOnSale& Items() { return _items; }
  const ItemsOnSale& Items() const { return _items; }

  /// Called after each update, whether or not it has brought anything.
  Engine::Handle OnUpdateEnd(std::function<void()> listener) {
    return _update_ended.Add(std::move(listener));
  }

 private:
  using StoreProducts = std::map<std::string, StoreProduct>;

  Engine::Task<FetchProductsResult> FetchAndShow();
  Engine::Task<std::optional<std::vector<CatalogProduct>>> FetchCatalog() const;
  Engine::Task<std::optional<StoreProducts>> FetchPrices(
      const std::vector<CatalogProduct>& products) const;
  static Engine::Task<> UpdateLater(std::weak_ptr<Offer> offer, Engine::Task<> delay);
  Engine::Task<> Save() const;
  /// Counts how the request for the catalogue or for the prices has failed. `name` is what
  /// telemetry calls them.
  template <class Fetching>
  void CountFailure(const std::string& name, const Fetching& fetching) const;
  void Count(const Taxonomy& step) const;

  const Parts _parts;
  const PurchaseSettings _settings;
  ItemsOnSale _items;
  std::stop_source _refresh;
  std::optional<Engine::Task<FetchProductsResult>> _update;
  Engine::Listeners<> _update_ended;
};

}  // namespace Qorvel::Payments

template <>
inline constexpr auto Qorvel::Core::EnumValues<Qorvel::Payments::FetchProductsError> =
    std::array{Qorvel::Payments::FetchProductsError::NotInitialized,
               Qorvel::Payments::FetchProductsError::FetchingProductsAlreadyInProgress,
               Qorvel::Payments::FetchProductsError::FetchCatalogFailed,
               Qorvel::Payments::FetchProductsError::FetchStoreProductsFailed};
