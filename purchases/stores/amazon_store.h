#pragma once

#include <memory>

#include "engine/device/amazon_billing.h"
#include "purchases/stores/store.h"

namespace Qorvel::Payments {

/// The store behind the `AmazonBilling` plug-in.
class AmazonStore final : public Store {
 public:
  explicit AmazonStore(std::shared_ptr<Engine::AmazonBilling> billing)
      : _billing(std::move(billing)) {}

  Engine::Task<Core::Util::Result<>> Connect() override;
  /// This store gives prices only as texts, not as numbers.
  Products FetchProducts(std::vector<std::string> ids) override;
  Engine::Task<Sale> Buy(PurchaseRequest request) override;
  Engine::Task<std::vector<Sale>> FetchOwned() override;
  Engine::Task<Core::Util::Result<>> Finish(StorePurchase purchase, std::string type) override;
  Engine::Handle OnSale(std::function<void(const Sale&)> listener) override;
  Answer<StoreCountry> FetchCountry() override;
  const char* TimeoutText() const override { return "Amazon Initialize timeout occurred."; }

 private:
  /// What an answer of the plug-in means.
  static Sale Read(const Engine::AmazonBilling::Purchase& answer, bool is_sandbox);

  const std::shared_ptr<Engine::AmazonBilling> _billing;
  const std::shared_ptr<bool> _is_sandbox = std::make_shared<bool>(false);
};

}  // namespace Qorvel::Payments
