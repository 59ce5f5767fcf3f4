#pragma once

#include <optional>
#include <string>

#include "core/results/result.h"
#include "purchases/stores/purchase_error.h"
#include "purchases/stores/purchase_request.h"

namespace Qorvel::Payments {

/// Why the player needn't wait any longer.
enum class PurchaseEnd {
  Cancelled,
  /// It goes on by itself: somebody has to approve it first, the store or the payments service
  /// doesn't answer, or the player owns it already. `OnPurchaseCompleted` tells of it later, maybe
  /// in another launch.
  Pending,
  /// It is paid and booked, and `OnPurchaseCompleted` has told of it.
  Completed
};
using PurchaseResult = Core::Util::Result<PurchaseEnd, PurchaseError>;

/// The player has paid, and the services have booked what they bought: the game only shows it.
struct CompletedPurchase {
  std::string ProductId;
  std::string TransactionId;
  Engine::UtcTime Time;
  /// The account that has got it, as `PaymentsClient::UserHash` names it. Empty for whoever is
  /// signed in.
  std::string Payer;

  // What the game had asked for, also when that was in an earlier launch. Empty when nobody knows.
  std::string RequestId;
  std::optional<PurchasableItem> Item;
  Core::JsonUtil::JsonObject Metadata;

  // Never in a log nor on the disk: none for buyers who were away until the store had forgotten it.

  std::string Receipt;
  Core::JsonUtil::JsonObject Proof;

  static void Members(auto& r, auto&& member) {
    member("product_id", r.ProductId);
    member("transaction_id", r.TransactionId);
    member("time", r.Time, AsExactTime);
    member("payer", r.Payer);
    member("request_id", r.RequestId);
    member("item", r.Item);
    member("metadata", r.Metadata);
  }
};

}  // namespace Qorvel::Payments
