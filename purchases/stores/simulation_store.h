#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "engine/runtime/listeners.h"
#include "purchases/catalog/kept_text.h"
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

/// A store without money, in which tests and developers play every outcome. It sells what the
/// payments service lists, and remembers what is paid and not finished.
class SimulationStore final : public Store, public std::enable_shared_from_this<SimulationStore> {
 public:
  using Fetch = std::function<Products(std::vector<std::string> ids)>;

  SimulationStore(Fetch fetch, SimulatorStoreController controller, std::shared_ptr<KeptText> book)
      : _fetch(std::move(fetch)), _controller(std::move(controller)), _book(std::move(book)) {}

  Engine::Task<Core::Util::Result<>> Connect() override;
  Products FetchProducts(std::vector<std::string> ids) override;
  Engine::Task<Sale> Buy(PurchaseRequest request) override;
  Engine::Task<std::vector<Sale>> FetchOwned() override;
  Engine::Task<Core::Util::Result<>> Finish(StorePurchase purchase, std::string type) override;
  Engine::Handle OnSale(std::function<void(const Sale&)> listener) override {
    return _sold.Add(std::move(listener));
  }

 private:
  static Engine::Task<Sale> Play(SimulatorStoreController::Decide decide, PurchaseRequest request,
                                 std::shared_ptr<KeptText> book);
  Engine::Task<> SellUnconsumed(PurchaseRequest request);

  const Fetch _fetch;
  const SimulatorStoreController _controller;
  const std::shared_ptr<KeptText> _book;
  bool _has_unconsumed = true;
  Engine::Listeners<const Sale&> _sold;
};

}  // namespace Qorvel::Payments
