#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "purchases/catalog/catalog_service.h"
#include "purchases/payments_client.h"
#include "purchases/stores/purchase_request.h"
#include "purchases/stores/store.h"

namespace Qorvel::Payments {

/// Where somebody pays, and in which money.
struct CountryOfPurchase {
  std::string Country;
  std::string Currency;

  static void Members(auto& r, auto&& member) {
    member("country", r.Country);
    member("currency", r.Currency);
  }
};

/// What the maker's own pages have sold, and the game hasn't delivered.
struct UnconsumedTransaction {
  std::string TransactionId;
  std::string TransactionDate;
  /// Never in a log.
  std::string ReceiptData;
  std::string RequestId;
  std::optional<Engine::UtcTime> RequestDate;
  std::string ProductId;
  Core::JsonUtil::JsonObject Metadata;

  bool IsValid() const {
    return !TransactionId.empty() && !TransactionDate.empty() && !RequestId.empty() &&
           RequestDate && !ProductId.empty();
  }

  static void Members(auto& r, auto&& member) {
    member("transaction_id", r.TransactionId);
    member("transaction_date", r.TransactionDate);
    member("receipt_data", r.ReceiptData);
    member("purchase_request_id", r.RequestId);
    member("purchase_request_date", r.RequestDate, AsIsoTime);
    member("product_id", r.ProductId);
    member("custom_attributes", r.Metadata);
  }
};

enum class FetchUnconsumedError {
  NoUserAuth = 1,
  UnsupportedStore = 403,
  RequestFailed = -2100,
  EmptyResponse = -2110
};
enum class ConsumeResult { Successful = 200, Unfulfilled = 403, BadRequest = 422, Failed = 500 };

/// A payment on a page of the web.
struct WebPurchase {
  std::string ProductId;
  std::string RequestId;
  /// "BRAINTREE", "STRIPE", "APPLE_PAY_STRIPE" or "GOOGLE_WALLET_STRIPE".
  std::string Vendor;
  /// The id of the card or the payment. Never in a log.
  std::string Id;
  std::string IntentId;
  bool IsUsingSavedCard = false;
  bool ShouldSaveCard = false;
  /// Where the receipt goes.
  std::string Email;
  std::optional<Core::JsonUtil::JsonObject> Metadata;
};
struct WebPurchaseAnswer {
  // Statuses that aren't the end yet.
  static constexpr int ReviewState = 201;
  static constexpr int RequiresAuthAction = 202;

  int StatusCode = 0;
  Core::JsonUtil::JsonObject Response;
};

/// The maker's own pages, where the payments service itself is the store. The tasks never fail:
/// errors are in their results. For the main thread.
class WebShop {
 public:
  template <class T>
  using Reply = PaymentsClient::Reply<T>;

  explicit WebShop(std::shared_ptr<const PaymentsClient> client) : _client(std::move(client)) {}

  /// Waits until somebody is signed in.
  Store::Products FetchProducts(std::vector<std::string> ids, std::string currency = "USD",
                                std::string locale = "en_US") const;
  /// The catalogue's entries for these products of a store.
  Engine::Task<CatalogResult> FetchCatalogProducts(const std::vector<StoreProduct>& products) const;

  /// The message of a failure is what the service has said.
  Engine::Task<Core::Util::Result<WebPurchaseAnswer, std::string>> Buy(
      const WebPurchase& purchase) const;
  Engine::Task<Core::Util::Result<std::vector<UnconsumedTransaction>, FetchUnconsumedError>>
  FetchUnconsumed(const std::string& token = {}) const;
  /// The player has got what they paid for.
  Engine::Task<ConsumeResult> Consume(const std::string& transaction_id,
                                      bool include_store = false) const;
  /// Returns the cards that are left.
  Reply<std::vector<WebStoreCardInfo>> DeleteSavedCards(const std::vector<std::string>& ids) const;

  /// What the pages have to know.
  Reply<Core::JsonUtil::JsonObject> FetchConfig() const;
  /// `preferred_country` has three letters, or none.
  Reply<CountryOfPurchase> FetchCountry(std::string currency,
                                        const std::string& preferred_country) const;
  /// Leads to the shop, where the player is signed in already: it is a secret. `deep_link` may tell
  /// from which advertisement they come.
  std::string Link(const CountryOfPurchase& place, const std::string& deep_link) const;

 private:
  const std::shared_ptr<const PaymentsClient> _client;
};

}  // namespace Qorvel::Payments
