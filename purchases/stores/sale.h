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
  std::string ProductId;
  /// The order, as players find it on their bill; where there is none, the same as `Id`.
  std::string TransactionId;
  /// What the store says about the purchase. Never in a log.
  std::string Receipt;
  /// With which the purchase is finished. Never in a log.
  std::string Token;
  Engine::UtcTime Time;
  /// What else the payments service needs to believe it. Never in a log.
  Core::JsonUtil::JsonObject Proof;

  /// Tells the token without giving it away. It stays the same from the first word of the store to
  /// the last, while the order may come later.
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

  /// What telemetry calls a store that only plays. Empty in a real one.
  std::string Simulation;
  /// That store also plays that nobody remembers what the game had asked for.
  bool HasLostRequest = false;
};

}  // namespace Qorvel::Payments
