#pragma once

#include <functional>
#include <optional>

#include "engine/runtime/listeners.h"
#include "purchases/stores/store.h"

namespace Qorvel::Payments {

enum class SimulatorPurchaseStatus {
  Success,
  Failed,
  Cancelled,
  PurchaseWarning,
  PurchasePendingApproval,
  /// The purchase never ends.
  Unknown
};

/// What is to become of a purchase.
struct SimulatorPurchaseConfig {
  SimulatorPurchaseStatus Status = SimulatorPurchaseStatus::Success;
  /// The request is lost, as if the game had forgotten what it had asked for.
  bool DropMetadata = false;
  /// The payments service hears of the money only after this time, whatever the status says.
  std::optional<Engine::Seconds> DelayDuration{};
};

/// Who decides in the simulated store.
struct SimulatorStoreController {
  using Decide = std::function<Engine::Task<SimulatorPurchaseConfig>(PurchaseRequest request)>;

  /// These two let every purchase succeed, or never happen.
  static Engine::Task<SimulatorPurchaseConfig> Succeed(PurchaseRequest request);
  static Engine::Task<SimulatorPurchaseConfig> Ignore(PurchaseRequest request);

  Decide OnPurchase = Succeed;
  /// Asked once, for the first product, as if an earlier launch had left a purchase of it.
  Decide OnUnconsumed = Ignore;
};

/// A store without money, in which tests and developers play every outcome. It remembers nothing,
/// and sells what the payments service lists.
class SimulationStore final : public Store {
 public:
  using Fetch = std::function<Products(std::vector<std::string> ids)>;

  SimulationStore(Fetch fetch, SimulatorStoreController controller)
      : _fetch(std::move(fetch)), _controller(std::move(controller)) {}

  Engine::Task<Core::Util::Result<>> Connect() override;
  Products FetchProducts(std::vector<std::string> ids) override;
  Engine::Task<Sale> Buy(PurchaseRequest request) override;
  Engine::Task<std::vector<Sale>> FetchOwned() override;
  Engine::Task<Core::Util::Result<>> Finish(StorePurchase purchase, std::string type) override;
  Engine::Handle OnSale(std::function<void(const Sale&)> listener) override {
    return _sold.Add(std::move(listener));
  }

 private:
  static Engine::Task<Sale> Play(SimulatorStoreController::Decide decide, PurchaseRequest request);
  Engine::Task<> SellUnconsumed(PurchaseRequest request);

  const Fetch _fetch;
  const SimulatorStoreController _controller;
  bool _has_unconsumed = true;
  Engine::Listeners<const Sale&> _sold;
};

}  // namespace Qorvel::Payments
