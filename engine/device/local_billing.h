/*
 * Declares a store that keeps no purchases of its own: the shared book holds them, and `sign`
 * vouches for each receipt. Connection notices go through this object's own listeners, while news
 * of purchases comes from the book.
 */
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/device/billing.h"
#include "engine/device/local_store_book.h"

namespace Engine {

/// A store on this machine in the place of a phone's. It signs its receipts.
class LocalBilling final : public Billing {
 public:
  using Answer = LocalStoreBook::Answer;
  using AskPlayer = LocalStoreBook::AskPlayer;
  using Sign = std::function<std::string(std::string_view receipt)>;

  /// Without `sign` the store is closed.
  LocalBilling(std::shared_ptr<LocalStoreBook> book, Sign sign)
      : _book(std::move(book)), _sign(std::move(sign)) {}

  Task<Status> Connect() override;
  Task<Products> FetchProducts(std::vector<std::string> ids) override;
  Task<Purchase> Buy(std::string product_id, std::string request_id, std::string type) override;
  Task<Purchases> FetchOwned() override;
  Task<Status> Consume(std::string token, std::string type) override;
  Task<Purchases> Reclaim() override;
  Handle OnPurchase(std::function<void(const Purchase&)> listener) override;
  Handle OnNotice(std::function<void(int)> listener) override {
    return _noticed.Add(std::move(listener));
  }

 private:
  // Static, so that a waiting Buy and the listeners in the book can use it without this object.
  static Purchase Describe(const LocalStoreBook::Entry& entry, const Sign& sign);

  const std::shared_ptr<LocalStoreBook> _book;
  // Empty when the store is closed; Describe calls it without asking.
  const Sign _sign;
  Listeners<int> _noticed;
};

}  // namespace Engine
