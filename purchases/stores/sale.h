#pragma once

#include <string>

#include "core/json/json_value.h"
#include "engine/runtime/clock.h"
#include "purchases/stores/purchase_error.h"

namespace Qorvel::Payments {

/// How far a purchase has come.
enum class TransactionState {
  /// The store hasn't said anything yet.
  Unknown,
  Failed,
  /// It is paid, and the payments service can't say yet whether the receipt is good.
  Pending,
  /// Somebody has to approve it before it is paid.
  PendingApproval,
  Cancelled,
  /// Something went wrong on the way, and is tried again.
  Warning,
  Completed,
  /// What the player has bought for good is theirs again, also on another device.
  Restored
};

/// What a store has sold.
struct StorePurchase {
  /// Some receipts don't name it. Then it is what the game asked for last.
  std::string ProductId;
  /// The order, as players find it on their bill; where there is none, the same as `Id`.
  std::string TransactionId;
  /// What the store says about the purchase. Never in a log.
  std::string Receipt;
  /// The store's token, which is needed to finish the purchase. Never in a log.
  std::string Token;
  Engine::UtcTime Time;
  /// Further data that the payments service needs to check the receipt. Never in a log.
  Core::JsonUtil::JsonObject Proof;

  /// A digest of the token, which may be in a log. Unlike the number of the order, it is known from
  /// the start, and never changes.
  std::string Id() const;
  /// The receipt and its proof, as the payments service wants them when there are several.
  Core::JsonUtil::JsonObject ToPair() const;
};

/// What has become of the player's wish to buy something.
struct Sale {
  TransactionState State = TransactionState::Unknown;
  /// Whole when the state is `Completed`; until then, any part may be missing.
  StorePurchase Purchase;

  // Why it has failed.
  PurchaseError Error = PurchaseError::PurchaseError;
  std::string Message;
  /// It failed because the player needn't buy it again: it is on its way, or waits for its
  /// approval.
  bool IsOwned = false;

  /// Telemetry's name for a simulated store. Empty for a real one.
  std::string Simulation;
  /// The simulated store pretends that the request for this purchase was lost.
  bool HasLostRequest = false;
};

}  // namespace Qorvel::Payments
