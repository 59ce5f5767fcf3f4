#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/device/billing.h"

namespace Engine {

/// The store that some tablets have in place of the phone's, as its billing plug-in offers it. It
/// shows players a price, takes their money, and remembers what they own until that is fulfilled. A
/// task may fail, or never end, when the store goes away meanwhile. For the main thread.
class AmazonBilling {
 public:
  /// Codes of the plug-in, as it gives them.
  enum Problem {
    UnexpectedException = 10000,
    RemoteException = 10001,
    JsonException = 10002,
    ProductDataFailed = 10007,
    PurchaseFailed = 10008,
    PurchaseUpdatesFailed = 10009,
    UserDataFailed = 10014
  };
  /// The store refuses a request for more products at once.
  static constexpr std::size_t MaxProducts = 100;

  using Status = Billing::Status;
  struct Connection {
    Status status;
    /// The purchase is a test, and costs no money.
    bool is_sandbox = false;
  };

  struct Product {
    std::string id;
    std::string title;
    std::string description;
    /// As players read it: "4,99 €".
    std::string price;
  };
  struct Products {
    Status status;
    std::vector<Product> products;
  };

  /// What has become of a purchase.
  struct Purchase {
    Status status;
    /// Somebody else has to approve it first. If they do, another answer follows.
    bool is_pending = false;
    std::string product_id;
    /// Both are secrets: together they prove the purchase.
    std::string user_id;
    std::string receipt_id;
    /// "2026-12-23T12:05:00Z"
    std::string purchase_date;
  };
  using Purchases = std::vector<Purchase>;

  struct User {
    Status status;
    std::string id;
    /// The country of the account: "DE".
    std::string marketplace;
  };

  virtual ~AmazonBilling() = default;

  virtual Task<Connection> Connect() = 0;
  virtual Task<Products> FetchProducts(std::vector<std::string> ids) = 0;
  /// Shows the player the price.
  virtual Task<Purchase> Buy(std::string product_id) = 0;
  /// Everything that is paid for and not fulfilled.
  virtual Task<Purchases> FetchOwned() = 0;
  /// Tells the store that the player has got what they paid for.
  virtual Task<Status> Fulfil(std::string receipt_id) = 0;
  virtual Task<User> FetchUser() = 0;

  /// Tells of purchases that no `Buy` is waiting for.
  virtual Handle OnPurchase(std::function<void(const Purchase&)> listener) = 0;
};

}  // namespace Engine
