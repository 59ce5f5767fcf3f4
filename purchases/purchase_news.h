#pragma once

#include <optional>
#include <string>
#include <vector>

#include "purchases/payments_service.h"
#include "purchases/stores/sale.h"

namespace Qorvel::Payments {

/// A change in the state of a purchase. For completed ones, `CompletedPurchase` has all details.
struct PurchaseNews {
  TransactionState State = TransactionState::Unknown;
  std::string ProductId;
  /// Empty until the store has told of one.
  std::string TransactionId{};
  /// What the game had asked for. None when nobody knows.
  std::optional<PurchaseRequest> Request{};

  /// Why it has failed, in the payments service's words.
  PurchaseError Error = PurchaseError::PurchaseError;
  /// A pending purchase is validated again, and ends by itself.
  bool WillComplete = false;
  /// What has gone wrong, for a log.
  std::string Message{};

  /// What the player has got back. None when that has failed.
  std::optional<std::vector<RestoredPurchase>> Restored{};

  /// For a log: without anything that is secret.
  std::string ToString() const;
};

}  // namespace Qorvel::Payments
