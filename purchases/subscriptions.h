#pragma once

#include <map>
#include <memory>
#include <string>

#include "purchases/payments_client.h"
#include "purchases/stores/purchase_request.h"
#include "purchases/stores/sale.h"

namespace Qorvel::Payments {

/// A subscription as the payments service knows it. Times that it doesn't know are in 1970.
struct SubscriptionInfo {
  std::int64_t GameSkuId = -1;
  std::string ProductId;
  std::string OriginalTransactionIdentifier;
  std::string PlayerId;
  std::string Qid;
  std::string VendorId;
  Engine::UtcTime StartedAt;
  Engine::UtcTime RenewedAt;
  Engine::UtcTime ExpiresAt;
  Engine::UtcTime CancelledAt;
  Engine::UtcTime CreatedAt;
  Engine::UtcTime UpdatedAt;

  static void Members(auto& r, auto&& member) {
    member("appId", r.GameSkuId);
    member("product_id", r.ProductId);
    member("original_transaction_id", r.OriginalTransactionIdentifier);
    member("playerId", r.PlayerId);
    member("qid", r.Qid);
    member("vendor_id", r.VendorId);
    member("started_at", r.StartedAt, AsIsoTime);
    member("renewed_at", r.RenewedAt, AsIsoTime);
    member("expires_at", r.ExpiresAt, AsIsoTime);
    member("cancelled_at", r.CancelledAt, AsIsoTime);
    member("created_at", r.CreatedAt, AsIsoTime);
    member("updatedAt", r.UpdatedAt, AsIsoTime);
  }
};

/// The player's subscriptions. The tasks never fail: errors are in their results. For the main
/// thread.
class Subscriptions {
 public:
  template <class T>
  using Reply = PaymentsClient::Reply<T>;
  using ByProduct = std::map<std::string, SubscriptionInfo>;

  explicit Subscriptions(std::shared_ptr<const PaymentsClient> client)
      : _client(std::move(client)) {}

  /// Those that run now, or all that the player has ever had.
  Reply<ByProduct> Fetch(bool active) const;
  /// Which ones the player may begin at a lower price.
  Reply<Core::JsonUtil::JsonObject> FetchIntroductoryPricing() const;

  // Give the player who is signed in the subscriptions of these receipts, as after a change of the
  // account.

  Engine::Task<Core::Util::Result<>> Reclaim(const std::string& apple_receipt) const;
  Engine::Task<Core::Util::Result<>> Reclaim(
      const std::vector<StorePurchase>& google_play_receipts) const;

 private:
  Engine::Task<Core::Util::Result<>> Reclaim(const char* store, const char* key,
                                             Core::JsonUtil::JsonValue receipts) const;

  const std::shared_ptr<const PaymentsClient> _client;
};

}  // namespace Qorvel::Payments
