#pragma once

#include <memory>

#include "engine/device/billing.h"
#include "purchases/stores/store.h"

namespace Qorvel::Payments {

/// The store behind the `Billing` plug-in.
class GooglePlayStore final : public Store {
 public:
  /// `key` is the public key for the signatures on the store's receipts, in Base64. Without it,
  /// only the payments service checks them.
  GooglePlayStore(std::shared_ptr<Engine::Billing> billing, std::string key)
      : _billing(std::move(billing)), _key(std::move(key)) {}

  Engine::Task<Core::Util::Result<>> Connect() override;
  Products FetchProducts(std::vector<std::string> ids) override;
  Engine::Task<Sale> Buy(PurchaseRequest request) override;
  Engine::Task<std::vector<Sale>> FetchOwned() override;
  Engine::Task<Core::Util::Result<>> Finish(StorePurchase purchase, std::string type) override;
  Engine::Handle OnSale(std::function<void(const Sale&)> listener) override;
  Answer<std::vector<StorePurchase>> FetchReceipts() override;
  Answer<StoreCountry> FetchCountry() override { co_return StoreCountry(); }
  const char* TimeoutText() const override { return "GooglePlay Initialize timeout occurred."; }
  Engine::Handle OnStep(std::function<void(const Taxonomy& step)> listener) override;

  /// What an answer of the plug-in means.
  static Sale Read(const Engine::Billing::Purchase& answer, const std::string& key,
                   const std::string& request_id = "null");

 private:
  const std::shared_ptr<Engine::Billing> _billing;
  const std::string _key;
};

}  // namespace Qorvel::Payments
