#pragma once

#include <optional>
#include <string>

#include "core/results/result.h"
#include "engine/device/billing.h"
#include "engine/runtime/clock.h"
#include "purchases/stores/purchase_error.h"

namespace Qorvel::Payments {

/// What the store of the phone has sold.
struct StorePurchase {
  std::string ProductId;
  /// The order, as players find it on their bill; where there is none, the same as `Id`.
  std::string TransactionId;
  /// What the store says about the purchase, and its signature of that. Never in a log.
  std::string Receipt;
  std::string Signature;
  /// With which the purchase is finished. Never in a log.
  std::string Token;
  Engine::UtcTime Time;
  /// Somebody has to approve it before it is paid. Until then, all else may be missing.
  bool IsPending = false;

  /// Tells the token without giving it away. It stays the same from the first word of the store to
  /// the last, while the order may come later.
  std::string Id() const;
};

/// What the store's answer means: none when the player has changed their mind. `store_key` is the
/// store's public key; without one, the signature isn't looked at.
Core::Util::Result<std::optional<StorePurchase>, PurchaseError> ReadPurchase(
    const Engine::Billing::Purchase& answer, const std::string& store_key);

}  // namespace Qorvel::Payments
