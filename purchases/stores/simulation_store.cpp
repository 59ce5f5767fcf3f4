/*
 * Plays a store whose outcomes come from a controller. Purchases and the one left-over sale both
 * go through `Play`, which waits for the decision, turns it into a sale and enters completed ones
 * in a book kept as JSON text. `FetchOwned` offers the entries again until `Finish` strikes them
 * out by their token. The book is read anew for each of these steps, so the text is the only
 * record.
 */
#include "purchases/stores/simulation_store.h"

#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/json/json.h"
#include "core/json/record_json.h"
#include "core/values/guid.h"

namespace Qorvel::Payments {

using Core::Util::Result;
using Engine::Task;

namespace {

/// What is paid and not finished.
struct Book {
  struct Entry {
    StorePurchase Purchase;

    // The order isn't written, because `FetchOwned` can restore it from the token.
    static void Members(auto& r, auto&& member) {
      member("product_id", r.Purchase.ProductId);
      member("id", r.Purchase.Token);
      member("time", r.Purchase.Time, AsIsoTime);
      member("proof", r.Purchase.Proof);
    }
  };
  std::vector<Entry> Entries;

  static void Members(auto& r, auto&& member) { member("purchases", r.Entries); }
};

// Anything that isn't a JSON object counts as an empty book, and the next write replaces it.
Book Read(const KeptText& text) {
  const auto json = Core::JsonUtil::Json::Deserialize(text.Read().value_or(""));
  const auto* object = json.As<Core::JsonUtil::JsonObject>();
  return object ? FromObject<Book>(*object) : Book();
}

Result<> Add(const StorePurchase& purchase, KeptText& text) {
  Book book = Read(text);
  book.Entries.push_back({purchase});
  return text.Write(ToJson(book));
}

Sale Decided(const SimulatorPurchaseConfig& config) {
  using enum SimulatorPurchaseStatus;
  // A delay outweighs the status: `Failed` with a delay of 90 seconds still gives `Completed`, and
  // `Play` passes the delay on in the proof.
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
  // A default sale has the state `Unknown`, which `SellUnconsumed` keeps to itself.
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
  // Keeps the store alive during the wait. It must therefore be owned by a shared pointer.
  const auto self = shared_from_this();
  const auto products = co_await _fetch(std::move(ids));
  // The flag is exchanged last, so a failed or empty fetch doesn't use up the one chance to sell a
  // left-over purchase.
  if (products.IsSuccessful() && !products.SuccessValue().empty() &&
      std::exchange(_has_unconsumed, false)) {
    // Nobody awaits this: the caller gets its products regardless, and the sale is told to the
    // listeners of `OnSale`.
    SellUnconsumed(PurchaseRequest(products.SuccessValue().front().ProductId));
  }
  co_return products;
}

Task<> SimulationStore::SellUnconsumed(PurchaseRequest request) {
  const auto self = shared_from_this();
  const Sale sale = co_await Play(_controller.OnUnconsumed, std::move(request), _book);
  if (sale.State != TransactionState::Unknown) _sold.Call(sale);
}

Task<Sale> SimulationStore::Buy(PurchaseRequest request) {
  return Play(_controller.OnPurchase, std::move(request), _book);
}

// Being static, with its own copy of the function and its own share of the book, it can finish
// after the store is gone.
Task<Sale> SimulationStore::Play(SimulatorStoreController::Decide decide, PurchaseRequest request,
                                 std::shared_ptr<KeptText> book) {
  const auto deciding = decide(request);
  // Waits for any ending, so that a failed or cancelled decision becomes a sale below.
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
      // The proof carries a point in time, not a length: 90 seconds from 12:05:00 is written as
      // 12:06:30.
      sale.Purchase.Proof["delayed_until"] = AsIsoTime.Write(now + delay);
    }
  } else {
    deciding.Error();
    sale = Decided({.Status = deciding.IsCancelled() ? SimulatorPurchaseStatus::Cancelled
                                                     : SimulatorPurchaseStatus::Failed});
  }
  sale.Simulation = "simulator_store";
  sale.Purchase.ProductId = request.ProductId;
  // Warnings, approvals and unknown outcomes get a token as well, but only completed sales enter
  // the book.
  if (sale.State != TransactionState::Failed && sale.State != TransactionState::Cancelled) {
    sale.Purchase.Time = now;
    // Both must be the same, as `FetchOwned` rebuilds the order from the token.
    sale.Purchase.TransactionId = sale.Purchase.Token = Core::Util::NewGuid();
  }
  if (sale.State == TransactionState::Completed) {
    // A purchase that can't be recorded is reported as failed, because `FetchOwned` could never
    // offer it again.
    const auto added = Add(sale.Purchase, *book);
    if (!added.IsSuccessful()) {
      co_return Sale{.State = TransactionState::Failed,
                     .Purchase = {.ProductId = request.ProductId},
                     .Message = added.ErrorInfo()->Message()};
    }
  }
  co_return sale;
}

Task<std::vector<Sale>> SimulationStore::FetchOwned() {
  std::vector<Sale> owned;
  Book book = Read(*_book);
  for (auto& [purchase] : book.Entries) {
    purchase.TransactionId = purchase.Token;
    owned.push_back({.State = TransactionState::Completed, .Purchase = std::move(purchase)});
  }
  return Task<std::vector<Sale>>::Done(std::move(owned));
}

Task<Result<>> SimulationStore::Finish(StorePurchase purchase, std::string) {
  Book book = Read(*_book);
  // A token that isn't in the book removes nothing, so finishing twice does no harm.
  std::erase_if(book.Entries,
                [&](const Book::Entry& entry) { return entry.Purchase.Token == purchase.Token; });
  return Task<Result<>>::Done(_book->Write(ToJson(book)));
}

}  // namespace Qorvel::Payments
