#pragma once

#include <string>

#include "engine/runtime/clock.h"

namespace Qorvel::Payments {

/// What the store of the phone has sold. The player has paid for it.
struct StorePurchase {
  std::string ProductId;
  /// The order, as players find it on their bill.
  std::string TransactionId;
  /// What the store says about the purchase, and its signature of that. Never in a log.
  std::string Receipt;
  std::string Signature;
  /// With which the purchase is finished. Never in a log.
  std::string Token;
  Engine::UtcTime Time;
};

}  // namespace Qorvel::Payments
