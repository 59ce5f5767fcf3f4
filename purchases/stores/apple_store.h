#pragma once

#include <memory>

#include "engine/device/apple_billing.h"
#include "purchases/stores/store.h"

namespace Qorvel::Payments {

/// The store behind the `AppleBilling` adapter.
class AppleStore final : public Store {
 public:
  explicit AppleStore(std::shared_ptr<Engine::AppleBilling> billing)
      : _billing(std::move(billing)) {}

  Engine::Task<Core::Util::Result<>> Connect() override;
  Products FetchProducts(std::vector<std::string> ids) override;
  Engine::Task<Sale> Buy(PurchaseRequest request) override;
  /// Always empty, because this store reports unfinished purchases by itself, through `OnSale`.
  Engine::Task<std::vector<Sale>> FetchOwned() override;
  Engine::Task<Core::Util::Result<>> Finish(StorePurchase purchase, std::string type) override;
  Engine::Handle OnSale(std::function<void(const Sale&)> listener) override;

  /// A single receipt covers all purchases.
  Answer<std::vector<StorePurchase>> FetchReceipts() override;
  Answer<StoreCountry> FetchCountry() override;
  Engine::Handle OnStep(std::function<void(const Taxonomy& step)> listener) override;
  std::optional<std::set<std::string>> ProductsInFlight() const override {
    return _billing->ProductsInFlight();
  }

 private:
  const std::shared_ptr<Engine::AppleBilling> _billing;
};

}  // namespace Qorvel::Payments
