#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Glintara::Servers {

/// What a game says that its player has bought.
struct PurchaseClaim {
  std::string Store;  // "GOOGLE_PLAY"
  std::string ProductId;
  std::string RequestId;
  std::string Transaction;

  // How it proves that. Each store has its own way.
  std::string Receipt;
  std::string Signature;
  std::string ReceiptUser;
  /// Until then, a simulated payment is on its way: "2026-12-23T12:05:00Z".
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

/// None when the claim isn't true. `key` is the public one of the stores on this machine.
std::optional<Receipt> ReadReceipt(const PurchaseClaim& claim, const std::string& key);
std::optional<Receipt> ReadSignedReceipt(const std::string& receipt, const std::string& signature,
                                         const std::string& key);

}  // namespace Glintara::Servers
