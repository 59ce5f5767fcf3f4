#pragma once

#include <functional>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/runtime/lifetime.h"
#include "engine/runtime/task.h"

namespace Engine {

/// A third store, which some phones and computers have, as its adapter offers it. Each time the
/// game starts to listen, it hands over all purchases that aren't finished. For the main thread.
class AppleBilling {
 public:
  struct Product {
    std::string id;
    std::string name;
    std::string description;
    /// As players read it: "4,99 €".
    std::string price;
    std::string currency;
    /// "4.99"
    std::string price_amount;
  };
  struct Products {
    bool is_ok = false;
    std::vector<Product> products;
  };

  struct Transaction {
    enum class State { Purchasing, Purchased, Failed, Restored, Deferred };

    std::string product_id;
    std::string id;
    State state{};
    /// A secret.
    std::string receipt;
    /// "2026-12-23T12:05:00Z"
    std::string date;

    int error_code = 0;
    std::string error_domain;
    std::string error_message = "unknown";
  };

  virtual ~AppleBilling() = default;

  virtual void Start() = 0;
  virtual Task<Products> FetchProducts(std::vector<std::string> ids) = 0;
  /// Shows the player the price.
  virtual Task<Transaction> Buy(std::string product_id, std::string request_id) = 0;
  /// What goes wrong with it is told to `OnFinishFailed`.
  virtual void Finish(std::string transaction_id) = 0;
  /// One receipt for all that the player has ever bought for good. A secret. None when the store
  /// doesn't give it.
  virtual Task<std::optional<std::string>> RefreshReceipt() = 0;
  /// What is being bought right now, if the store can tell.
  virtual std::optional<std::set<std::string>> ProductsInFlight() const = 0;
  /// The country code in three letters; empty when the store doesn't know it.
  virtual std::string CountryOfPurchase() const = 0;
  virtual Handle OnTransaction(std::function<void(const Transaction&)> listener) = 0;
  /// `reason` is a code, or a message.
  virtual Handle OnFinishFailed(std::function<void(const std::string& reason)>) { return {}; }
};

/// For devices without this store: it can be started, but its tasks never end while it lives.
class SilentAppleBilling final : public AppleBilling {
 public:
  void Start() override {}
  Task<Products> FetchProducts(std::vector<std::string>) override { return _products.Task(); }
  Task<Transaction> Buy(std::string, std::string) override { return _transaction.Task(); }
  void Finish(std::string) override {}
  Task<std::optional<std::string>> RefreshReceipt() override { return _receipt.Task(); }
  std::optional<std::set<std::string>> ProductsInFlight() const override { return {}; }
  std::string CountryOfPurchase() const override { return ""; }
  Handle OnTransaction(std::function<void(const Transaction&)>) override { return {}; }

 private:
  const TaskCompletionSource<Products> _products;
  const TaskCompletionSource<Transaction> _transaction;
  const TaskCompletionSource<std::optional<std::string>> _receipt;
};

}  // namespace Engine
