/*
 * Opens a store and passes requests on to it, with a time limit on the wait for all but purchases.
 * `_opening` holds the latest attempt, which callers of `Open` share; the attempt waits for a
 * player, connects, counts its steps and calls the listeners. `_is_silent` keeps apart an attempt
 * that ran out of time and one that got an error.
 */
#include "purchases/stores/phone_store.h"

#include <exception>
#include <utility>

#include "core/tasks/task_timeouts.h"
#include "engine/runtime/console.h"
#include "engine/runtime/waits.h"

namespace Qorvel::Payments {

using Core::Tasks::QTaskExtensions::EndsWithin;
using Core::Tasks::QTaskExtensions::Timeout;
using Core::Util::Fail;
using Core::Util::Result;
using Engine::Task;

namespace {

/// None when the time is up, or the store has gone.
template <class T>
Task<std::optional<T>> InTime(Task<T> answer, Engine::Seconds limit) {
  co_await EndsWithin(answer, limit);
  if (!answer.IsDone()) co_return std::nullopt;
  co_return answer.Result();
}

/// A store that throws has failed, too.
Task<Result<>> Connect(Store& store) {
  // An exception that got through would leave `InTime` without a result and look like silence.
  // Caught here, it becomes a failure with its own text.
  try {
    co_return co_await store.Connect();
  } catch (...) {
    co_return Fail(Engine::ExceptionText(std::current_exception()));
  }
}

}  // namespace

// `_counting` has to be declared after `_store` and `_count`: its initializer uses both, and
// members are built in the order of their declaration.
PhoneStore::PhoneStore(std::shared_ptr<Store> store, PurchaseSettings settings, Count count,
                       std::function<Task<>()> wait_for_player)
    : _store(std::move(store)),
      _settings(std::move(settings)),
      _count(std::move(count)),
      _wait_for_player(std::move(wait_for_player)),
      _counting(_store->OnStep(_count)) {}

Task<bool> PhoneStore::Open() {
  if (!_opening || (_opening->IsCompleted() && !IsOpen())) return Reopen();
  return *_opening;
}

Task<bool> PhoneStore::Reopen() {
  // `TryToOpen` waits a frame before it turns to the store, so `_opening` is set by the time the
  // store can call back.
  _opening = TryToOpen();
  return *_opening;
}

bool PhoneStore::IsOpen() const {
  return _opening && _opening->IsDone() && _opening->Result();
}

std::string PhoneStore::DescribeClosed(const char* step, const std::string& details) const {
  // With a limit of 30 and the step "x", silence gives "Timed out after 30s waiting for store to
  // initialize. code=x_store_init_timed_out". `details` follows the full stop directly and has to
  // bring its own space.
  if (!_is_silent) {
    return Core::Format("Store failed to initialize.{0} code={1}_store_init_failed", details, step);
  }
  return Core::Format(
      "Timed out after {0}s waiting for store to initialize.{1} code={2}_store_init_timed_out",
      _settings.StoreInitTimeout.count(), details, step);
}

Task<bool> PhoneStore::TryToOpen() {
  const auto self = shared_from_this();
  // Some stores tell of purchases while they connect. Whoever then needs the store waits for this
  // attempt, and begins no other.
  co_await Engine::NextFrame();
  // This wait and the connection each get the full limit, so an attempt with a limit of 30 seconds
  // may take about 60.
  _is_silent = !co_await EndsWithin(_wait_for_player(), _settings.StoreInitTimeout);
  if (_is_silent) co_return false;
  _count({"initialize", "store_started", PackageVersion, _settings.GameVersion});
  const auto answer = co_await InTime(Connect(*_store), _settings.StoreInitTimeout);
  _is_silent = !answer;
  if (!answer || !answer->IsSuccessful()) {
    _count({"initialize", "failed", PackageVersion, _settings.GameVersion,
            answer ? answer->ErrorInfo()->Message() : _store->TimeoutText()});
    co_return false;
  }
  _count({"initialize", "succeed", PackageVersion, _settings.GameVersion});
  _opened.Call();
  co_return true;
}

PhoneStore::Products PhoneStore::FetchProducts(std::vector<std::string> ids) const {
  const auto fetching =
      co_await Timeout(_store->FetchProducts(std::move(ids)), _settings.StoreFetchProductsTimeout);
  const std::vector<StoreProduct> products = CO_TRY(co_await fetching);
  std::map<std::string, StoreProduct> by_id;
  for (const StoreProduct& product : products) {
    // Of several products with one ID, the first valid one stays. Invalid ones are dropped, so an
    // ID that was asked for may be missing.
    if (product.IsValid()) by_id.try_emplace(product.ProductId, product);
  }
  co_return by_id;
}

Task<Sale> PhoneStore::Buy(PurchaseRequest request) const {
  const auto selling = _store->Buy(std::move(request));
  co_await selling.Ended();
  if (selling.IsDone()) co_return selling.Result();
  selling.Error();  // whatever it says, the player may have paid
  co_return Sale{.State = TransactionState::Failed,
                 .Error = PurchaseError::NotInitialized,
                 .Message = NoAnswer};
}

PhoneStore::Answer<std::vector<Sale>> PhoneStore::FetchOwned() const {
  auto owned = co_await InTime(_store->FetchOwned(), _settings.StoreInitTimeout);
  // Silence is an error, so that it isn't taken for an empty list, which says that nothing is
  // owned.
  if (!owned) co_return Fail(NoAnswer);
  co_return *std::move(owned);
}

PhoneStore::Answer<std::vector<StorePurchase>> PhoneStore::FetchReceipts() {
  // Needed because the store is used after the wait for `Open`; the other requests touch no member
  // once they wait.
  const auto self = shared_from_this();
  if (!co_await Open()) co_return Fail(NoAnswer);
  const auto receipts = co_await InTime(_store->FetchReceipts(), _settings.StoreInitTimeout);
  if (!receipts) co_return Fail(NoAnswer);
  co_return *receipts;
}

PhoneStore::Answer<StoreCountry> PhoneStore::FetchCountry() const {
  const auto country = co_await InTime(_store->FetchCountry(), _settings.StoreInitTimeout);
  if (!country) co_return Fail(NoAnswer);
  co_return *country;
}

Task<Result<>> PhoneStore::Finish(StorePurchase purchase, std::string type) const {
  const auto answer = co_await InTime(_store->Finish(std::move(purchase), std::move(type)),
                                      _settings.StoreInitTimeout);
  if (!answer) co_return Fail(NoAnswer);
  co_return *answer;
}

}  // namespace Qorvel::Payments
