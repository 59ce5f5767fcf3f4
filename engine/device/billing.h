#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/runtime/lifetime.h"
#include "engine/runtime/task.h"

namespace Engine {

/// The store of the phone, as its billing plug-in has it: it shows players a price, takes their
/// money, and remembers what they own until that is consumed. A task may fail, or never end, when
/// the store goes away meanwhile. For the main thread.
class Billing {
 public:
  // Codes of the store, as it gives them.
  static constexpr int ResultOk = -1;
  static constexpr int ResultCancelled = 0;
  enum Response {
    FeatureNotSupported = -2,
    Unknown = -1,
    Ok = 0,
    UserCanceled = 1,
    ServiceUnavailable = 2,
    BillingUnavailable = 3,
    ItemUnavailable = 4,
    DeveloperError = 5,
    Error = 6,
    ItemAlreadyOwned = 7,
    ItemNotOwned = 8
  };
  /// Codes of the plug-in itself: what went wrong in it, and how it stands with the store.
  enum Notice {
    UnexpectedException = 10000,
    RemoteException = 10001,
    JsonException = 10002,
    InvalidSignature = 10004,
    NoService = 10010,
    Disconnected = 10011,
    Reconnected = 10012,
    Connected = 10013
  };
  enum class PurchaseState { Unknown, Purchased, Pending };

  struct Status {
    bool is_ok = false;
    int error_code = 0;
    std::string error_message;
  };

  struct Product {
    std::string id;
    std::string title;
    std::string description;
    /// As players read it: "4,99 €".
    std::string price;
    std::string currency;
    /// In millionths of the currency.
    std::int64_t price_micros = 0;
  };
  struct Products {
    Status status;
    std::vector<Product> products;
  };

  /// What has become of a purchase.
  struct Purchase {
    Status status;
    int result_code = 0;
    int response_code = Unknown;
    PurchaseState state = PurchaseState::Unknown;
    /// What the store says about the purchase, in JSON, and its signature of that. Secrets.
    std::string receipt;
    std::string signature;
    bool is_store_too_old = false;
    /// The store hasn't decided anything: another answer follows.
    bool means_nothing = false;
  };
  using Purchases = std::vector<Purchase>;

  virtual ~Billing() = default;

  virtual Task<Status> Connect() = 0;
  virtual Task<Products> FetchProducts(std::vector<std::string> ids) = 0;
  /// Shows the player the price. `type` is "inapp" or "subs".
  virtual Task<Purchase> Buy(std::string product_id, std::string request_id, std::string type) = 0;
  /// Everything that is paid for and not consumed.
  virtual Task<Purchases> FetchOwned() = 0;
  /// Tells the store that the player has got what they paid for, and may buy it again.
  virtual Task<Status> Consume(std::string token, std::string type) = 0;
  /// The receipts of all that the player has ever bought for good.
  virtual Task<Purchases> Reclaim() = 0;

  /// Tells of purchases that somebody else has approved or refused meanwhile.
  virtual Handle OnPurchase(std::function<void(const Purchase&)> listener) = 0;
  /// Tells of each `Notice`.
  virtual Handle OnNotice(std::function<void(int)> listener) = 0;
};

}  // namespace Engine
