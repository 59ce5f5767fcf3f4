#pragma once

#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <stop_token>
#include <string>
#include <vector>

#include "core/results/result.h"
#include "engine/device/billing.h"
#include "engine/runtime/current.h"
#include "engine/runtime/listeners.h"
#include "engine/runtime/task.h"
#include "purchases/catalog/catalog_service.h"
#include "purchases/catalog/items_on_sale.h"
#include "purchases/payments_service.h"
#include "purchases/pending_requests.h"
#include "purchases/stores/phone_store.h"
#include "purchases/stores/purchase_request.h"
#include "services/taxonomy.h"

namespace Qorvel::Payments {

using Qdk::Services::Track::Taxonomy;

struct FetchProductsResult {
  bool HasCatalog = false;
  /// The store of the phone has told its prices.
  bool HasStoreProducts = false;
  /// What the store doesn't know. It stays on sale with its last price.
  std::vector<std::string> InvalidProductIds;
};

/// Why the player needn't wait any longer.
enum class PurchaseEnd {
  /// It is paid and booked, and `OnPurchaseCompleted` has told of it.
  Completed,
  /// It goes on by itself: somebody has to approve it first, or the store or the payments service
  /// doesn't answer. `OnPurchaseCompleted` tells of it later, maybe in another launch.
  Pending,
  Cancelled
};
using PurchaseResult = Core::Util::Result<PurchaseEnd, PurchaseError>;

/// The player has paid, and the services have booked what they bought: the game only shows it.
struct CompletedPurchase {
  std::string ProductId;
  std::string TransactionId;
  /// With its signature. Never in a log.
  std::string Receipt;
  std::string Signature;
  Engine::UtcTime Time;

  // What the game had asked for, also when that was in an earlier launch. Empty when nobody knows.
  std::string RequestId;
  std::optional<PurchasableItem> Item;
  Core::JsonUtil::JsonObject Metadata;
};

/// Sells the game's products through the store of the phone. A shop lists `PurchasableItems`, and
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
    std::shared_ptr<Engine::Billing> Billing;
    std::shared_ptr<PaymentsService> Payments;
    std::shared_ptr<CatalogService> Catalog;
    /// For what is kept between launches.
    std::filesystem::path Folder;
    /// Tells telemetry of each step.
    std::function<void(const Taxonomy& step, const std::string& attribute)> Count;
  };

  static InAppPurchaser& Current() { return *Engine::current<InAppPurchaser>; }

  InAppPurchaser(Parts parts, PurchaseSettings settings);
  /// Nothing is asked of anybody from now on. What was under way is taken up by the next launch.
  void Dispose();

  /// Shows what was on sale last, and opens the store of the phone. Once is enough.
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
  Engine::Handle OnPurchaseCompleted(std::function<void(const CompletedPurchase&)> listener);
  /// The player has seen what they got, and can buy it again. When the store doesn't hear of it
  /// now, it is told later.
  Engine::Task<Core::Util::Result<>> FinishTransaction(std::string transaction_id);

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
  using Ending = Engine::TaskCompletionSource<PurchaseResult>;
  using StoreProducts = std::map<std::string, StoreProduct>;
  /// None when the player has changed their mind.
  using SaleResult = Core::Util::Result<std::optional<StorePurchase>, PurchaseError>;

  struct Completion {
    CompletedPurchase Purchase;
    std::string Token;
    /// "consumable", "durable" or "subscription".
    std::string Type;
    std::optional<PurchaseRequest> Request;
    /// Set once the game has shown it. The store may not know yet.
    std::optional<Engine::Task<Core::Util::Result<>>> Finishing;
  };

  Engine::Task<> KeepOpeningStore();

  /// Tries until it succeeds or has been tried often enough, but not after `Dispose`.
  template <class Operation>
  auto Retry(const Core::Tasks::RetrySettings& settings, Operation operation);

  Engine::Task<FetchProductsResult> UpdateItems();
  static Engine::Task<> UpdateLater(std::weak_ptr<InAppPurchaser> purchaser, Engine::Task<> delay);
  Engine::Task<StoreProducts> FetchStoreProducts(const std::vector<CatalogProduct>& products);

  Engine::Task<PurchaseResult> SellAndTake(PurchaseRequest request);
  Engine::Task<SaleResult> Sell(PurchaseRequest request);
  /// Looks after all that is paid for and not finished.
  Engine::Task<> TakeOwned();
  /// The store may tell of the same purchase several times. The task ends when the player needn't
  /// wait any longer.
  Engine::Task<PurchaseResult> Take(const StorePurchase& purchase);
  Engine::Task<> Validate(StorePurchase purchase, Ending ending);
  void Complete(const StorePurchase& purchase, std::optional<PurchaseRequest> request,
                ValidatedPurchase validated);
  /// Tells the game, and the store of what the game has shown.
  void TellOfCompleted();
  static Engine::Task<> TellNextFrame(std::weak_ptr<InAppPurchaser> purchaser);
  Engine::Task<Core::Util::Result<>> Finish(std::string transaction_id);
  Engine::Task<Core::Util::Result<>> Consume(const Completion& completion);
  void ReportFailure(const Core::Util::SharedError<PurchaseError>& failure,
                     const std::string& product_id, const StorePurchase* purchase,
                     const PurchaseRequest* request);

  Engine::Task<> FetchIntroductoryPricing();

  void CountPurchase(const char* step, const std::string& product_id, const std::string& attribute,
                     const std::string& family = {}, const std::string& genus = {}) const;
  void Count(const Taxonomy& step, const std::string& attribute) const;

  const Parts _parts;
  const PurchaseSettings _settings;
  const std::string _session_id;
  ItemsOnSale _items;
  PendingRequests _requests;
  const std::shared_ptr<PhoneStore> _store;
  Engine::Handle _store_opened;

  Core::JsonUtil::JsonObject _introductory_pricing;

  bool _is_initialized = false;
  std::stop_source _end;
  std::stop_source _refresh;
  std::optional<Engine::Task<FetchProductsResult>> _fetch;

  std::set<std::string> _products_in_sale;
  /// What the store has sold in this launch, by the ids of the purchases.
  std::map<std::string, Ending> _taken;
  /// What isn't finished, by transaction.
  std::map<std::string, Completion> _completed;
  Engine::Listeners<const CompletedPurchase&> _purchase_completed;
  Engine::Handle _store_news;
  Engine::MakeCurrent<InAppPurchaser> _current{*this};
};

}  // namespace Qorvel::Payments
