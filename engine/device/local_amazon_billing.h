#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/device/amazon_billing.h"
#include "engine/device/local_store_book.h"

namespace Engine {

/// Stands in for the tablets' store on this machine. A receipt is just "PRODUCT:TOKEN:SIGNATURE",
/// which is all that the services have to check.
class LocalAmazonBilling final : public AmazonBilling {
 public:
  /// Signs "USER:PRODUCT:TOKEN".
  using Sign = std::function<std::string(std::string_view receipt)>;

  static constexpr auto UserId = "local-user";

  /// Without `sign` the store is closed.
  LocalAmazonBilling(std::shared_ptr<LocalStoreBook> book, Sign sign)
      : _book(std::move(book)), _sign(std::move(sign)) {}

  Task<Connection> Connect() override;
  Task<Products> FetchProducts(std::vector<std::string> ids) override;
  Task<Purchase> Buy(std::string product_id) override;
  Task<Purchases> FetchOwned() override;
  Task<Status> Fulfil(std::string receipt_id) override;
  Task<User> FetchUser() override;
  Handle OnPurchase(std::function<void(const Purchase&)> listener) override;

 private:
  static Purchase Describe(const LocalStoreBook::Entry& entry, const Sign& sign);

  const std::shared_ptr<LocalStoreBook> _book;
  const Sign _sign;
};

}  // namespace Engine
