#include "purchases/stores/phone_store.h"

#include <utility>

#include "core/tasks/task_timeouts.h"
#include "core/text/text.h"

namespace Qorvel::Payments {

using Core::Util::Fail;
using Core::Util::Result;
using Engine::Billing;
using Engine::Task;

namespace {

/// 4990000 is 4.99.
Core::Util::Decimal FromMicros(std::int64_t micros) {
  int places = 6;
  for (; places > 0 && micros % 10 == 0; micros /= 10) --places;
  return Core::Util::Decimal(micros, places);
}

StoreProduct ReadProduct(const Billing::Product& product) {
  return {.ProductId = product.id,
          .Name = product.title,
          .Description = product.description,
          .DisplayPrice = product.price,
          .Currency = product.currency.empty() ? StoreProduct().Currency : product.currency,
          .PriceAmount = FromMicros(product.price_micros)};
}

template <class T>
PhoneStore::Answer<T> InTime(Task<T> answer, Engine::Seconds limit) {
  co_await Core::Tasks::QTaskExtensions::EndsWithin(answer, limit);
  if (!answer.IsDone()) co_return Fail(PhoneStore::NoAnswer);
  co_return answer.Result();
}

}  // namespace

PhoneStore::PhoneStore(std::shared_ptr<Billing> billing, PurchaseSettings settings, Count count)
    : _billing(std::move(billing)), _settings(std::move(settings)), _count(std::move(count)) {}

Task<bool> PhoneStore::Open() {
  if (!_opening || (_opening->IsCompleted() && !IsOpen())) return Reopen();
  return *_opening;
}

Task<bool> PhoneStore::Reopen() {
  _opening = TryToOpen();
  return *_opening;
}

bool PhoneStore::IsOpen() const {
  return _opening && _opening->IsDone() && _opening->Result();
}

Task<bool> PhoneStore::TryToOpen() {
  const auto self = shared_from_this();
  _count({"initialize", "store_started", PackageVersion, _settings.GameVersion});
  const auto answer = co_await InTime(_billing->Connect(), _settings.StoreInitTimeout);
  const auto status =
      answer.IsSuccessful() ? answer.SuccessValue() : Billing::Status{.error_message = NoAnswer};
  if (!status.is_ok) {
    _count({"initialize", "failed", PackageVersion, _settings.GameVersion, status.error_message});
    co_return false;
  }
  _count({"initialize", "succeed", PackageVersion, _settings.GameVersion});
  _opened.Call();
  co_return true;
}

PhoneStore::Answer<std::map<std::string, StoreProduct>> PhoneStore::FetchProducts(
    std::vector<std::string> ids) const {
  const auto answer =
      co_await InTime(_billing->FetchProducts(std::move(ids)), _settings.StoreFetchProductsTimeout);
  if (!answer.IsSuccessful()) co_return answer.PassOn();
  const Billing::Products& products = answer.SuccessValue();
  if (!products.status.is_ok) co_return Fail(products.status.error_message);
  std::map<std::string, StoreProduct> by_id;
  for (const Billing::Product& product : products.products) {
    by_id.try_emplace(product.id, ReadProduct(product));
  }
  co_return by_id;
}

PhoneStore::Answer<Billing::Purchases> PhoneStore::FetchOwned() const {
  return InTime(_billing->FetchOwned(), _settings.StoreInitTimeout);
}

PhoneStore::Answer<Billing::Purchases> PhoneStore::Reclaim() {
  const auto self = shared_from_this();
  if (!co_await Open()) co_return Fail(NoAnswer);
  co_return co_await InTime(_billing->Reclaim(), _settings.StoreInitTimeout);
}

Task<Result<>> PhoneStore::Consume(std::string token, std::string type) {
  const auto self = shared_from_this();
  if (!co_await Open()) co_return Fail(NoAnswer);
  const auto answer = co_await InTime(_billing->Consume(token, type), _settings.StoreInitTimeout);
  if (!answer.IsSuccessful()) co_return answer.PassOn();
  const Billing::Status& status = answer.SuccessValue();
  // What isn't owned any more was consumed before, and the answer got lost.
  if (status.is_ok || status.error_code == Billing::ItemNotOwned) co_return Result<>::Success();
  co_return Fail(Core::Format("ErrorCode = {0}", status.error_code));
}

}  // namespace Qorvel::Payments
