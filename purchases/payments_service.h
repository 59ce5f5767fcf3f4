#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/json/json_value.h"
#include "core/results/result.h"
#include "purchases/payments_client.h"
#include "purchases/stores/purchase_error.h"
#include "purchases/stores/purchase_request.h"
#include "purchases/stores/sale.h"

namespace Qorvel::Payments {

/// What the payments service thinks of a purchase that is about to begin.
struct Screening {
  struct Verdict {
    bool Success = false;
    static void Members(auto& r, auto&& member) { member("success", r.Success); }
  };

  std::optional<Verdict> Risk;
  std::optional<Verdict> Authorization;
  PurchaseTerms Terms;

  bool IsRiskFine() const { return !Risk || Risk->Success; }
  /// Vendors that take cards ask players themselves.
  bool IsAuthorized() const {
    return !Authorization || Authorization->Success ||
           std::ranges::any_of(Terms.Vendors, [](const Vendor& vendor) {
             return vendor.Name == "BRAINTREE" || vendor.Name == "STRIPE";
           });
  }

  static void Members(auto& r, auto&& member) {
    member("screen_result", r.Risk);
    member("auth_result", r.Authorization);
    PurchaseTerms::Members(r.Terms, member);
  }
};

enum class ValidationError {
  NoUserAuth = 1,
  /// The service doesn't know yet.
  Pending = 202,
  /// The receipt is no good, and never will be.
  InvalidTransaction = 428,
  NetworkFailure = 500
};

/// A receipt that the service has accepted, with what it remembers of the request.
struct ValidatedPurchase {
  std::string TransactionId;
  /// "consumable", "durable" or "subscription".
  std::string Type;
  /// Empty when the service has never heard of a request for it.
  std::string RequestId;
  std::optional<PurchasableItem> Item;
  Core::JsonUtil::JsonObject Metadata;
  /// Who has got the goods, as `PaymentsClient::UserHash` names them.
  std::string Payer;
};

struct RestoredPurchase {
  std::string ProductId;
  std::string Type;
  std::string TransactionId;

  static void Members(auto& r, auto&& member) {
    member("product_id", r.ProductId);
    member("type", r.Type);
    member("transaction_id", r.TransactionId);
  }
};

/// A purchase of earlier days.
struct PastPurchase {
  std::string TransactionId;
  std::string ProductId;
  std::string Os;
  Engine::UtcTime Time;

  static void Members(auto& r, auto&& member) {
    member("transaction_identifier", r.TransactionId);
    member("product_id", r.ProductId);
    member("os", r.Os);
    member("occurred_at", r.Time, AsIsoTime);
  }
};

/// The client of the maker's payments service, which screens purchases and checks the receipts of
/// the store. The returned tasks never fail: errors are in their results. For the main thread.
class PaymentsService {
 public:
  template <class T>
  using Reply = PaymentsClient::Reply<T>;

  PaymentsService(std::shared_ptr<Qdk::Services::Common::ServiceClient> client,
                  PurchaseSettings settings,
                  std::shared_ptr<Core::Platform::DeviceInfoBase> device_info)
      : _client(std::make_shared<PaymentsClient>(std::move(client), std::move(settings),
                                                 std::move(device_info))) {}

  /// For requests that have no function here.
  const std::shared_ptr<const PaymentsClient>& Client() const { return _client; }

  /// Tells the service what the player is about to buy.
  Reply<Screening> Screen(const PurchaseRequest& request, const WebPlace& web = {}) const;
  /// Has the receipt checked, and the goods booked for the request's payer, or for whoever is
  /// signed in now if it has none. Safe to repeat. `request` has no id when nobody knows it.
  Engine::Task<Core::Util::Result<ValidatedPurchase, ValidationError>> Validate(
      const StorePurchase& purchase, const PurchaseRequest& request) const;
  /// `purchase` is null when the store hasn't sold anything.
  Reply<Core::JsonUtil::JsonObject> ReportFailure(const std::string& product_id,
                                                  PurchaseError error, const std::string& message,
                                                  const StorePurchase* purchase,
                                                  const PurchaseRequest* request) const;
  /// The last purchases of the player, newest first.
  Reply<std::vector<PastPurchase>> FetchHistory(int page = 1, int per_page = 100) const;
  /// Asks for what belongs to receipts of earlier installations.
  Reply<std::vector<RestoredPurchase>> Reclaim(const std::vector<StorePurchase>& receipts) const;

 private:
  Core::JsonUtil::JsonObject Describe(const std::string& product_id, const StorePurchase* purchase,
                                      const PurchaseRequest* request) const;

  const std::shared_ptr<const PaymentsClient> _client;
};

}  // namespace Qorvel::Payments
