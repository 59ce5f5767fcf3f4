#pragma once

#include <optional>
#include <string>
#include <vector>

#include "backend/world/world.h"

namespace Glintara::Servers {

/// A purchase, as the game tells of it.
struct PurchaseClaim {
  std::string Store;  // "GOOGLE_PLAY"
  std::string ProductId;
  std::string RequestId;
  std::string Transaction;

  // Proves the purchase. Each store has its own kind of receipt.
  std::string Receipt;
  std::string Signature;
  std::string ReceiptUser;
  /// When a simulated payment that is still on its way will arrive: "2026-12-23T12:05:00Z".
  std::string DelayedUntil;

  static void Members(auto& r, auto&& member) {
    member("game_sku", r.Store);
    member("product_id", r.ProductId);
    member("request_id", r.RequestId);
    member("transaction_identifier", r.Transaction);
    member("receipt_data", r.Receipt);
    member("receipt_signature", r.Signature);
    member("receipt_user_id", r.ReceiptUser);
    member("delayed_until", r.DelayedUntil);
  }
};

struct Receipt {
  std::string ProductId;
  std::string PurchaseToken;

  static void Members(auto& r, auto&& member) {
    member("productId", r.ProductId);
    member("purchaseToken", r.PurchaseToken);
  }
};

/// With these a player wants again what they have bought before.
struct OldReceipts {
  struct Signed {
    std::string Receipt;
    std::string Signature;

    static void Members(auto& r, auto&& member) {
      member("receipt_data", r.Receipt);
      member("receipt_signature", r.Signature);
    }
  };

  std::vector<Signed> Single;
  /// For several purchases: "PURCHASES:SIGNATURE".
  std::string Shared;
};

// Signatures take long to check: nobody else should have to wait for that. `key` is the public key
// of this machine's stores.

/// None when the receipt doesn't prove the purchase.
std::optional<Receipt> ReadReceipt(const PurchaseClaim& claim, const std::string& key);
/// A receipt that proves nothing is empty. None when there are far too many of them.
std::optional<std::vector<Receipt>> ReadReceipts(const OldReceipts& receipts,
                                                 const std::string& key);

}  // namespace Glintara::Servers
