#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "backend/world/statement.h"

namespace Glintara::Servers {

/// What somebody has paid for and got: a row of the database. Times are Unix seconds.
struct Purchase {
  /// No token is booked twice.
  Bytes TokenHash;
  int Buyer = 0;
  std::string ProductId;
  /// The store's own name for it.
  std::string Transaction;
  std::int64_t Time = 0;
  /// What the client has sent along, as JSON.
  std::optional<std::string> Attributes;

  static void Members(auto& r, auto&& member) {
    member("purchase_token_hash", r.TokenHash);
    member("user_uid", r.Buyer);
    member("product_id", r.ProductId);
    member("transaction_id", r.Transaction);
    member("bought_at", r.Time);
    member("attributes", r.Attributes);
  }
};

}  // namespace Glintara::Servers
