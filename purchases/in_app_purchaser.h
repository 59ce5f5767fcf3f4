#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <stop_token>
#include <string>
#include <vector>

#include "core/results/result.h"
#include "engine/runtime/current.h"
#include "engine/runtime/task.h"
#include "purchases/catalog/catalog_service.h"
#include "purchases/catalog/items_on_sale.h"
#include "purchases/deliveries.h"
#include "purchases/payments_service.h"
#include "purchases/purchase_reporter.h"
#include "purchases/stores/phone_store.h"

namespace Qorvel::Payments {

struct FetchProductsResult {
  bool HasCatalog = false;
  /// The store has told its prices.
  bool HasStoreProducts = false;
  /// What the store doesn't know. It stays on sale with its last price.
  std::vector<std::string> InvalidProductIds;
};

/// Sells the game's products through a store. A shop lists `PurchasableItems`, and
/// sells one of them so:
///
///     const auto end = co_await purchaser.Purchase(PurchaseRequest(item));
///
/// What players get doesn't depend on that call: they may be gone before it ends. Somebody who
/// lives as long as the game shows and finishes all completed purchases:
///
///     _bought = purchaser.OnPurchaseCompleted([this](const CompletedPurchase& bought) {
///       Show(bought.Item);
///       _purchaser.FinishTransaction(bought.TransactionId);
///     });
///
/// The tasks never fail: what went wrong is in their results. For the main thread.
class InAppPurchaser : public std::enable_shared_from_this<InAppPurchaser> {
 public:
  /// Where the purchaser gets everything from.
  struct Parts {
    std::shared_ptr<Payments::Store> Store;
    std::shared_ptr<PaymentsService> Payments;
    std::shared_ptr<CatalogService> Catalog;
    /// For what is kept between launches.
    std::filesystem::path Folder;
    /// Tells telemetry of each step.
    PurchaseReporter::Count Count;
  };

  static InAppPurchaser& Current() { return *Engine::current<InAppPurchaser>; }

  InAppPurchaser(Parts parts, PurchaseSettings settings);
  /// Nothing is asked of anybody from now on. What was under way is taken up by the next launch.
  void Dispose();

  /// Shows what was on sale last, and opens the store. Once is enough.
  void Initialize();
  /// Brings the items up to date, which also happens every few minutes by itself.
  Engine::Task<FetchProductsResult> FetchProducts();

  /// In the order of the catalogue. An update replaces them all, so keep copies.
  const std::vector<PurchasableItem>& PurchasableItems() const { return _items.All(); }
  Engine::Handle OnCatalogUpdated(std::function<void()> listener) {
    return _items.OnUpdated(std::move(listener));
  }

  /// Lets the player pay. There is one purchase of a product at a time.
  Engine::Task<PurchaseResult> Purchase(PurchaseRequest request);

  /// Called for each purchase, and again now and then until somebody finishes it. What was
  /// completed before anybody listened is told in the next frame.
  Engine::Handle OnPurchaseCompleted(std::function<void(const CompletedPurchase&)> listener) {
    return _deliveries->OnPurchaseCompleted(std::move(listener));
  }
  /// The player has seen what they got, and can buy it again. When the store doesn't hear of it
  /// now, it is told later.
  Engine::Task<Core::Util::Result<>> FinishTransaction(std::string transaction_id) {
    return _deliveries->FinishTransaction(std::move(transaction_id));
  }
  /// Whatever else becomes of purchases, also of those that nobody waits for.
  Engine::Handle OnPurchaseNews(std::function<void(const PurchaseNews&)> listener) {
    return _reporter->OnNews(std::move(listener));
  }

  using RestoredPurchases = Core::Util::Result<std::vector<RestoredPurchase>, std::string>;
  /// What the player has bought for good, also on another device.
  Engine::Task<RestoredPurchases> RestorePurchases();
  /// The last purchases of the player, newest first.
  Engine::Task<Core::Util::Result<std::vector<PastPurchase>, std::string>> FetchTransactionHistory(
      int page = 1, int per_page = 100) const {
    return _parts.Payments->FetchHistory(page, per_page);
  }
  /// Which subscriptions the player may begin at a lower price, as the payments service says it.
  const Core::JsonUtil::JsonObject& SubscriptionIntroductoryPricingEligibility() const {
    return _introductory_pricing;
  }

 private:
  using StoreProducts = std::map<std::string, StoreProduct>;

  Engine::Task<> KeepOpeningStore();
  Engine::Task<FetchProductsResult> UpdateItems();
  static Engine::Task<> UpdateLater(std::weak_ptr<InAppPurchaser> purchaser, Engine::Task<> delay);
  Engine::Task<StoreProducts> FetchStoreProducts(const std::vector<CatalogProduct>& products);

  Engine::Task<PurchaseResult> Sell(PurchaseRequest request);
  /// Whether the payments service lets the player buy.
  Engine::Task<Core::Util::Result<PurchaseError>> Screen(const PurchaseRequest& request) const;

  Engine::Task<RestoredPurchases> Reclaim();
  Engine::Task<> FetchIntroductoryPricing();

  const Parts _parts;
  const PurchaseSettings _settings;
  std::stop_source _end;
  ItemsOnSale _items;
  const std::shared_ptr<PurchaseReporter> _reporter;
  const std::shared_ptr<PhoneStore> _store;
  const std::shared_ptr<Deliveries> _deliveries;
  Engine::Handle _store_opened;
  Engine::Handle _store_news;

  Core::JsonUtil::JsonObject _introductory_pricing;

  bool _is_initialized = false;
  std::stop_source _refresh;
  std::optional<Engine::Task<FetchProductsResult>> _fetch;
  std::set<std::string> _products_in_sale;
  Engine::MakeCurrent<InAppPurchaser> _current{*this};
};

}  // namespace Qorvel::Payments
