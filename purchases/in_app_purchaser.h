#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <stop_token>
#include <string>
#include <vector>

#include "core/results/result.h"
#include "engine/runtime/current.h"
#include "engine/runtime/task.h"
#include "purchases/offer.h"
#include "purchases/payments_service.h"
#include "purchases/purchase_reporter.h"
#include "purchases/purchases.h"
#include "purchases/stores/phone_store.h"
#include "purchases/subscriptions.h"
#include "purchases/web_shop.h"

namespace Qorvel::Payments {

/// The state of the purchaser, for error reports.
struct DiagnosticInfo {
  std::string ActiveStoreName;
  bool IsActiveStoreMobile = false;
  bool IsStoreInitialized = false;
  /// Purchases whose receipts aren't validated yet.
  std::size_t PendingSave = 0;
  /// Purchases that are completed and not finished.
  std::size_t PendingComplete = 0;
};

/// How the maker's shop on the web is reached.
struct QStoreData {
  /// A secret, since the player is signed in there. Empty when nobody has asked for one.
  std::string Link;
  CountryOfPurchase Place;
};

/// Sells the game's products through a store. A shop lists `PurchasableItems`, and sells one of
/// them so:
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
/// The tasks never fail: what went wrong is in their results. Before `Initialize` and after
/// `Dispose`, nothing is fetched, sold or finished. For the main thread.
class InAppPurchaser : public std::enable_shared_from_this<InAppPurchaser> {
 public:
  struct Parts {
    std::shared_ptr<Payments::Store> Store;
    std::shared_ptr<PaymentsService> Payments;
    std::shared_ptr<CatalogService> Catalog;
    /// For what is kept between launches.
    std::filesystem::path Folder;
    /// Keeps it in place of the folder, on devices without one.
    std::shared_ptr<Core::Util::Preferences> Preferences{};
    /// The text of a catalogue, in place of the one that came with the game.
    std::optional<std::string> BuiltInCatalog{};
    /// Tells telemetry of each step.
    PurchaseReporter::Count Count;
  };

  static InAppPurchaser& Current() { return *Engine::current<InAppPurchaser>; }

  InAppPurchaser(Parts parts, PurchaseSettings settings);
  /// Ends all requests to the store and the services. Purchases that aren't finished go on in the
  /// next launch.
  void Dispose();

  /// Shows what was on sale last while it fetches today's products, and opens the store once a
  /// player is signed in. Ends when it is open, or has been tried as often as the settings say.
  /// Once is enough.
  Engine::Task<Core::Util::Result<>> Initialize();
  using Update = Core::Util::Result<FetchProductsResult, FetchProductsError>;
  /// Brings the items up to date, which also happens every few minutes by itself. Whatever the
  /// store and the catalogue answer, it succeeds: the status tells.
  Engine::Task<Update> FetchProducts();

  /// In the order of the catalogue. An update replaces them all, so keep copies.
  const std::vector<PurchasableItem>& PurchasableItems() const { return _offer->Items().All(); }
  /// The same items, with ways to find one of them, their date, and the source of their prices.
  const ItemsOnSale& Items() const { return _offer->Items(); }
  Engine::Handle OnCatalogUpdated(std::function<void(const CatalogUpdate&)> listener) {
    return _offer->Items().OnUpdated(std::move(listener));
  }

  /// The player is back in the game: maybe somebody has approved a purchase meanwhile.
  void OnResume() const { _purchases->Resume(); }

  /// Nobody can pay before a new login.
  bool NeedsLogin() const { return !_parts.Payments->Client()->HasUserAuth(); }
  /// Whether the account that `CompletedPurchase` names is signed in.
  bool IsHere(const std::string& payer) const { return _purchases->IsHere(payer); }
  /// Lets the player pay. There is one purchase of a product at a time.
  Engine::Task<PurchaseResult> Purchase(PurchaseRequest request);

  /// "s-" and an id of its own for each launch, as telemetry knows it.
  const std::string& SessionId() const { return _reporter->SessionId(); }

  /// Called for each purchase, and again now and then until somebody finishes it. What was
  /// completed before anybody listened is told in the next frame.
  Engine::Handle OnPurchaseCompleted(std::function<void(const CompletedPurchase&)> listener) {
    return _purchases->OnPurchaseCompleted(std::move(listener));
  }
  /// The player has seen what they got, and can buy it again. When the store doesn't hear of it
  /// now, it is told later.
  Engine::Task<Core::Util::Result<>> FinishTransaction(std::string transaction_id);
  /// Tells of all other changes of purchases, also of those that nobody waits for.
  Engine::Handle OnPurchaseNews(std::function<void(const PurchaseNews&)> listener) {
    return _reporter->OnNews(std::move(listener));
  }

  using RestoredPurchases = Core::Util::Result<std::vector<RestoredPurchase>, std::string>;
  /// Gives back what the player has bought for good, also on another device.
  Engine::Task<RestoredPurchases> RestorePurchases();
  /// The last purchases of the player, newest first.
  Engine::Task<Core::Util::Result<std::vector<PastPurchase>, std::string>> FetchTransactionHistory(
      int page = 1, int per_page = 100) const {
    return _parts.Payments->FetchHistory(page, per_page);
  }

  const Payments::Subscriptions& Subscriptions() const { return _subscriptions; }
  /// The subscriptions that the player may begin at a lower price, in the service's words.
  const Core::JsonUtil::JsonObject& SubscriptionIntroductoryPricingEligibility() const {
    return _introductory_pricing;
  }
  /// Asks the payments service for them again.
  Engine::Task<> FetchIntroductoryPricing();

  const Payments::WebShop& WebShop() const { return _web_shop; }
  using QStoreDataResult = Core::Util::Result<QStoreData, std::string>;
  /// `deep_link` has led the player here. Without it, the result has no link to the shop.
  Engine::Task<QStoreDataResult> GetQStoreData(std::string deep_link);

  const WebPlace& Web() const { return _web; }
  // Set one of these, and then update the items. They fail with a phone's store, which knows them
  // itself.

  Engine::Task<Update> UpdateWebCurrency(std::string currency);
  Engine::Task<Update> UpdateWebLocale(std::string locale);
  Engine::Task<Update> UpdateWebCountry(std::string country);

  DiagnosticInfo GetDiagnosticInfo() const;

 private:
  std::shared_ptr<KeptText> Keep(const char* file, const char* preference) const;
  Engine::Task<Core::Util::Result<>> KeepOpeningStore();

  Engine::Task<RestoredPurchases> Reclaim();
  Engine::Task<Update> UpdateWeb(const char* name, std::string& kept, std::string value);

  const Parts _parts;
  const PurchaseSettings _settings;
  std::stop_source _end;
  const std::shared_ptr<PurchaseReporter> _reporter;
  const std::shared_ptr<PhoneStore> _store;
  const std::shared_ptr<Offer> _offer;
  const std::shared_ptr<Purchases> _purchases;
  const Engine::Handle _store_opened;

  const Payments::Subscriptions _subscriptions;
  Core::JsonUtil::JsonObject _introductory_pricing;
  const Payments::WebShop _web_shop;
  WebPlace _web;

  std::optional<Engine::Task<Core::Util::Result<>>> _initialization;
  Engine::MakeCurrent<InAppPurchaser> _current{*this};
};

}  // namespace Qorvel::Payments
