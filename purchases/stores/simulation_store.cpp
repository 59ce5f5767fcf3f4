#include "purchases/stores/simulation_store.h"

#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/values/guid.h"

namespace Qorvel::Payments {

using Core::Util::Result;
using Engine::Task;

namespace {

Sale Decided(const SimulatorPurchaseConfig& config) {
  using enum SimulatorPurchaseStatus;
  if (config.DelayDuration) return {.State = TransactionState::Completed};
  switch (config.Status) {
    case Success:
      return {.State = TransactionState::Completed};
    case Failed:
      return {.State = TransactionState::Failed, .Message = "Simulated Failure"};
    case Cancelled:
      return {.State = TransactionState::Cancelled};
    case PurchaseWarning:
      return {.State = TransactionState::Warning, .Message = "Simulated Warning"};
    case PurchasePendingApproval:
      return {.State = TransactionState::PendingApproval};
    case Unknown:
      break;
  }
  return {};
}

}  // namespace

Task<SimulatorPurchaseConfig> SimulatorStoreController::Succeed(PurchaseRequest) {
  return Task<SimulatorPurchaseConfig>::Done({});
}

Task<SimulatorPurchaseConfig> SimulatorStoreController::Ignore(PurchaseRequest) {
  return Task<SimulatorPurchaseConfig>::Done({.Status = SimulatorPurchaseStatus::Unknown});
}

Task<Result<>> SimulationStore::Connect() {
  return Task<Result<>>::Done(Result<>::Success());
}

Store::Products SimulationStore::FetchProducts(std::vector<std::string> ids) {
  const auto products = co_await _fetch(std::move(ids));
  if (products.IsSuccessful() && !products.SuccessValue().empty() &&
      std::exchange(_has_unconsumed, false)) {
    SellUnconsumed(PurchaseRequest(products.SuccessValue().front().ProductId));
  }
  co_return products;
}

Task<> SimulationStore::SellUnconsumed(PurchaseRequest request) {
  const Sale sale = co_await Play(_controller.OnUnconsumed, std::move(request));
  if (sale.State != TransactionState::Unknown) _sold.Call(sale);
}

Task<Sale> SimulationStore::Buy(PurchaseRequest request) {
  return Play(_controller.OnPurchase, std::move(request));
}

Task<Sale> SimulationStore::Play(SimulatorStoreController::Decide decide, PurchaseRequest request) {
  const auto deciding = decide(request);
  co_await deciding.Ended();
  const auto now = Core::Util::TimeUtil::CurrentDateTime();
  Sale sale;
  if (deciding.IsDone()) {
    const SimulatorPurchaseConfig& config = deciding.Result();
    sale = Decided(config);
    sale.HasLostRequest = config.DropMetadata;
    if (config.DelayDuration) {
      const auto delay =
          std::chrono::duration_cast<Engine::UtcTime::duration>(*config.DelayDuration);
      sale.Purchase.Proof["delayed_until"] = AsIsoTime.Write(now + delay);
    }
  } else {
    deciding.Error();
    sale = Decided({.Status = deciding.IsCancelled() ? SimulatorPurchaseStatus::Cancelled
                                                     : SimulatorPurchaseStatus::Failed});
  }
  sale.Simulation = "simulator_store";
  sale.Purchase.ProductId = request.ProductId;
  if (sale.State != TransactionState::Failed && sale.State != TransactionState::Cancelled) {
    sale.Purchase.Time = now;
    sale.Purchase.TransactionId = sale.Purchase.Token = Core::Util::NewGuid();
  }
  co_return sale;
}

Task<std::vector<Sale>> SimulationStore::FetchOwned() {
  return Task<std::vector<Sale>>::Done({});
}

Task<Result<>> SimulationStore::Finish(StorePurchase, std::string) {
  return Task<Result<>>::Done(Result<>::Success());
}

}  // namespace Qorvel::Payments
