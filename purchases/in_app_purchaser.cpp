#include "purchases/in_app_purchaser.h"

#include <algorithm>
#include <utility>

#include "core/tasks/task_timeouts.h"
#include "core/values/guid.h"
#include "engine/runtime/console.h"
#include "engine/runtime/waits.h"
#include "engine/storage/text_resource.h"

namespace Qorvel::Payments {

using Core::ToText;
using Core::Tasks::QTaskExtensions::EndsWithin;
using Core::Tasks::TaskUtil::Delay;
using Core::Util::Fail;
using Core::Util::Result;
using Engine::Billing;
using Engine::Task;

namespace {

constexpr auto Durable = "durable";
constexpr auto Subscription = "subscription";

/// "a.b.c" is "c.b.a", in at most 45 characters: so telemetry knows products.
std::string ReversedId(const std::string& product_id) {
  constexpr std::size_t MaxSize = 45;
  std::string reversed;
  for (std::string_view rest = product_id; !rest.empty();) {
    const auto point = rest.rfind('.');
    const auto begin = point == std::string_view::npos ? 0 : point + 1;
    reversed += rest.substr(begin);
    if (begin > 0) reversed += '.';
    rest = rest.substr(0, begin > 0 ? point : 0);
  }
  return reversed.substr(0, MaxSize);
}

/// "subs" or "inapp", as the store has it.
const char* StoreType(bool is_subscription) {
  return is_subscription ? "subs" : "inapp";
}

}  // namespace

InAppPurchaser::InAppPurchaser(Parts parts, PurchaseSettings settings)
    : _parts(std::move(parts)),
      _settings(std::move(settings)),
      _session_id("s-" + Core::Util::NewGuid()),
      _items(CatalogCache(_parts.Folder / "IAP" / "cachedCatalog.json")),
      _requests(_parts.Folder / "passthrough_data_repository.json"),
      _store(std::make_shared<PhoneStore>(
          _parts.Billing, _settings,
          [count = _parts.Count, session_id = _session_id](const Taxonomy& step) {
            if (count) count(step, session_id);
          })),
      _store_opened(_store->OnOpen([this] {
        TakeOwned();
        FetchIntroductoryPricing();
      })) {}

void InAppPurchaser::Dispose() {
  _end.request_stop();
  _refresh.request_stop();
  _store_news.End();
}

void InAppPurchaser::Initialize() {
  if (std::exchange(_is_initialized, true)) return;
  Count({"initialize", "started", PackageVersion, _settings.GameVersion}, _session_id);
  CachedCatalog built_in;
  if (const auto text = Engine::TextResource("IAP/" + _settings.GameSku())) {
    if (const auto catalog = _parts.Catalog->Parse(*text); catalog.IsSuccessful()) {
      built_in.Time = catalog.SuccessValue().Time;
      for (const auto& product : catalog.SuccessValue().Products) {
        built_in.Items.emplace_back(product);
      }
    }
  }
  Count({"initial_catalog", "load", _items.Load(built_in)}, _session_id);
  _store_news = _parts.Billing->OnPurchase([this](const Billing::Purchase& answer) {
    if (const auto purchase = ReadPurchase(answer, _settings.StoreKey).SuccessOrDefault()) {
      Take(*purchase);
    }
  });
  KeepOpeningStore();
}

Task<> InAppPurchaser::KeepOpeningStore() {
  const auto self = shared_from_this();
  auto pause = _settings.StoreInit.InitialDelay;
  while (!co_await _store->Open()) {
    co_await Delay(pause, {}, _end.get_token());
    pause = _settings.StoreInit.After(pause);
  }
}

template <class Operation>
auto InAppPurchaser::Retry(const Core::Tasks::RetrySettings& settings, Operation operation) {
  using Attempt = std::invoke_result_t<Operation, InAppPurchaser&>;
  using Outcome = std::remove_cvref_t<decltype(std::declval<Attempt>().Result())>;
  return Core::Tasks::RetryHelper<Outcome>(
             [self = shared_from_this(), operation] {
               return self->_end.stop_requested() ? Attempt::Cancelled() : operation(*self);
             },
             settings)
      .RunTask();
}

Task<FetchProductsResult> InAppPurchaser::FetchProducts() {
  if (_end.stop_requested()) return Task<FetchProductsResult>::Done({});
  if (!_fetch || _fetch->IsCompleted()) _fetch = UpdateItems();
  return *_fetch;
}

Task<FetchProductsResult> InAppPurchaser::UpdateItems() {
  const auto self = shared_from_this();
  _refresh.request_stop();
  Count({"get_products", "started"}, _session_id);
  const auto download = _parts.Catalog->Fetch();
  const bool is_store_open = co_await _store->Open();
  const auto catalog = co_await download;

  std::vector<CatalogProduct> products;
  if (catalog.IsSuccessful()) {
    products = catalog.SuccessValue().Products;
  } else {
    Count({"get_products", "failed", "catalog_products_not_found", ToText(catalog.ErrorValue())},
          "");
    for (const PurchasableItem& item : PurchasableItems()) {
      if (item.CatalogInfo) products.push_back(*item.CatalogInfo);
    }
  }
  StoreProducts in_store;
  if (is_store_open && !products.empty()) in_store = co_await FetchStoreProducts(products);
  FetchProductsResult result{.HasCatalog = catalog.IsSuccessful(),
                             .HasStoreProducts = !in_store.empty()};
  if (result.HasCatalog || result.HasStoreProducts) {
    result.InvalidProductIds = _items.Update(products, in_store);
    const auto saved = _items.Save();
    Count({"catalog_cache", "save", saved.IsSuccessful() ? "True" : "False"}, _session_id);
    const auto priced = std::ranges::count_if(
        PurchasableItems(), [](const PurchasableItem& item) { return item.StoreInfo.has_value(); });
    Count({"get_products", "succeed", ToText(products.size()),
           ToText(products.size() - result.InvalidProductIds.size()), ToText(priced)},
          "");
  }
  if (_end.stop_requested()) co_return result;
  TellOfCompleted();
  _refresh = {};
  UpdateLater(weak_from_this(), Delay(_settings.RefreshCatalogDelay, {}, _refresh.get_token()));
  co_return result;
}

Task<> InAppPurchaser::UpdateLater(std::weak_ptr<InAppPurchaser> purchaser, Task<> delay) {
  co_await delay;
  if (const auto self = purchaser.lock()) self->FetchProducts();
}

Task<InAppPurchaser::StoreProducts> InAppPurchaser::FetchStoreProducts(
    const std::vector<CatalogProduct>& products) {
  std::vector<std::string> ids;
  for (const CatalogProduct& product : products) ids.push_back(product.ProductId);
  const auto fetched = co_await Retry(
      _settings.StoreCatalog,
      [ids](const InAppPurchaser& purchaser) { return purchaser._store->FetchProducts(ids); });
  if (!fetched.IsSuccessful()) {
    Count({"get_products", "failed", "store_products_not_found", fetched.ErrorValue()}, "");
  }
  co_return fetched.SuccessOrDefault();
}

Task<PurchaseResult> InAppPurchaser::Purchase(PurchaseRequest request) {
  const auto self = shared_from_this();
  if (_end.stop_requested()) co_return Fail(PurchaseError::NotInitialized, "The game is ending.");
  if (!_products_in_sale.insert(request.ProductId).second) {
    co_return Fail(PurchaseError::PurchaseAlreadyInProgress,
                   "Found an existing purchase request in progress.");
  }
  CountPurchase("initiated", request.ProductId, request.RequestId, _settings.GameVersion);
  CountPurchase("initiated_detail", request.ProductId, _session_id, request.RequestId);
  const auto purchase = SellAndTake(request);
  const bool is_over =
      co_await EndsWithin(purchase, _settings.PurchaseTimeout, {}, _end.get_token());
  _products_in_sale.erase(request.ProductId);
  if (is_over) co_return purchase.Result();
  // The player may have paid, and its answer got lost.
  if (!_end.stop_requested()) _store->Reopen();
  co_return PurchaseEnd::Pending;
}

Task<PurchaseResult> InAppPurchaser::SellAndTake(PurchaseRequest request) {
  const auto self = shared_from_this();
  const auto sale = Sell(request);
  co_await sale.Ended();
  if (!sale.IsDone()) _store->Reopen();
  const SaleResult sold =
      sale.IsDone()
          ? sale.Result()
          : SaleResult(Fail(PurchaseError::PurchaseError, PhoneStore::NoAnswer, {}, sale.Error()));
  if (!sold.IsSuccessful()) {
    ReportFailure(sold.ErrorInfo(), request.ProductId, nullptr, &request);
    co_return sold.PassOn();
  }
  if (const auto& purchase = sold.SuccessValue()) co_return co_await Take(*purchase);
  _requests.Remove(request.RequestId);
  CountPurchase("cancelled", request.ProductId, request.RequestId);
  co_return PurchaseEnd::Cancelled;
}

Task<InAppPurchaser::SaleResult> InAppPurchaser::Sell(PurchaseRequest request) {
  const auto screening = co_await _parts.Payments->Screen(request);
  if (screening.IsSuccessful()) {
    if (!screening.SuccessValue().IsRiskFine()) {
      CountPurchase("risk_rejected", request.ProductId, request.RequestId, "risk_rejected");
      co_return Fail(PurchaseError::RiskScreenFailed, "Risk rejected transactions");
    }
    if (!screening.SuccessValue().IsAuthorized()) {
      CountPurchase("risk_rejected", request.ProductId, request.RequestId,
                    "pre_purchase_unauthorized");
      co_return Fail(PurchaseError::PrePurchaseAuthFailed, "Pre-Purchase Unauthorized");
    }
  }
  // The player waits for this one, while one that is under way may never get its answer.
  if (!_store->IsOpen() && !co_await _store->Reopen()) {
    co_return Fail(PurchaseError::NotInitialized, "Store failed to initialize.");
  }
  const auto last = std::ranges::find_if(_completed, [&](const auto& one) {
    return one.second.Finishing && one.second.Purchase.ProductId == request.ProductId;
  });
  if (last != _completed.end()) co_await FinishTransaction(last->first).Ended();
  _requests.Add(request);
  CountPurchase("store_purchase_started", request.ProductId, request.RequestId);
  const auto answer = co_await _parts.Billing->Buy(
      request.ProductId, request.RequestId, StoreType(request.Item && request.Item->Subscription));
  if (answer.response_code == Billing::ItemAlreadyOwned) TakeOwned();
  if (answer.response_code == Billing::ServiceUnavailable) _store->Reopen();
  co_return ReadPurchase(answer, _settings.StoreKey);
}

Task<> InAppPurchaser::TakeOwned() {
  const auto self = shared_from_this();
  co_await Engine::NextFrame();  // by then the store counts as open
  const auto owned = co_await Retry(_settings.StoreInit, [](const InAppPurchaser& purchaser) {
    return purchaser._store->FetchOwned();
  });
  for (const Billing::Purchase& answer : owned.SuccessValue()) {
    if (const auto purchase = ReadPurchase(answer, _settings.StoreKey).SuccessOrDefault()) {
      Take(*purchase);
    }
  }
}

Task<PurchaseResult> InAppPurchaser::Take(const StorePurchase& purchase) {
  if (purchase.IsPending) {
    // From now on they belong together, so that a later purchase can't take its place.
    const auto request = purchase.Token.empty() ? std::nullopt : _requests.FindFor(purchase);
    CountPurchase("pending_approval", purchase.ProductId, request ? request->RequestId : "",
                  _session_id, purchase.TransactionId);
    return Task<PurchaseResult>::Done(PurchaseEnd::Pending);
  }
  const auto [taken, is_new] = _taken.try_emplace(purchase.Id());
  const Ending ending = taken->second;
  if (is_new) {
    Validate(purchase, ending);
  } else {
    TellOfCompleted();
  }
  return ending.Task();
}

Task<> InAppPurchaser::Validate(StorePurchase purchase, Ending ending) {
  const auto self = shared_from_this();
  const auto request = _requests.FindFor(purchase);
  const std::string request_id = request ? request->RequestId : "";
  auto pause = _settings.Validation.InitialDelay;
  for (int retries = 0;; ++retries) {
    CountPurchase("validation_started", purchase.ProductId, request_id);
    auto validated = co_await _parts.Payments->Validate(purchase, request ? &*request : nullptr);
    if (_end.stop_requested()) {
      ending.SetResult(PurchaseEnd::Pending);
      co_return;
    }
    if (validated.IsSuccessful()) {
      CountPurchase("validation_success", purchase.ProductId, request_id, purchase.TransactionId);
      Complete(purchase, request, std::move(validated).SuccessValue());
      ending.SetResult(PurchaseEnd::Completed);
      co_return;
    }
    const bool is_refused = validated.ErrorValue() == ValidationError::InvalidTransaction;
    if (is_refused || retries == _settings.Validation.MaxRetries) {
      const PurchaseResult failure =
          is_refused
              ? Fail(PurchaseError::ReceiptValidationError, "Server receipt validation failed")
              : Fail(PurchaseError::FinishRetryExceeded, "The receipt can't be validated.");
      // The store still has it: whoever buys it again, or the next launch, tries anew.
      _taken.erase(purchase.Id());
      ReportFailure(failure.ErrorInfo(), purchase.ProductId, &purchase,
                    request ? &*request : nullptr);
      ending.SetResult(failure);
      co_return;
    }
    const bool is_unsure = validated.ErrorValue() == ValidationError::Pending;
    CountPurchase(is_unsure ? "pending" : "warning", purchase.ProductId, request_id,
                  is_unsure ? _session_id : "Validation failed.");
    ending.SetResult(PurchaseEnd::Pending);
    co_await Delay(pause, {}, _end.get_token());
    pause = _settings.Validation.After(pause);
  }
}

void InAppPurchaser::Complete(const StorePurchase& purchase, std::optional<PurchaseRequest> request,
                              ValidatedPurchase validated) {
  Completion& completion = _completed[purchase.TransactionId];
  completion = {.Purchase = {.ProductId = purchase.ProductId,
                             .TransactionId = purchase.TransactionId,
                             .Receipt = purchase.Receipt,
                             .Signature = purchase.Signature,
                             .Time = purchase.Time},
                .Token = purchase.Token,
                .Type = std::move(validated.Type),
                .Request = std::move(request)};
  CompletedPurchase& completed = completion.Purchase;
  if (!validated.RequestId.empty()) {
    completed.RequestId = std::move(validated.RequestId);
    completed.Item = std::move(validated.Item);
    completed.Metadata = std::move(validated.Metadata);
  } else if (completion.Request) {
    completed.RequestId = completion.Request->RequestId;
    completed.Item = completion.Request->Item;
    completed.Metadata = completion.Request->Metadata;
  }
  CountPurchase("complete_queued", purchase.ProductId, completed.RequestId, _session_id,
                purchase.TransactionId);
  TellOfCompleted();
}

Engine::Handle InAppPurchaser::OnPurchaseCompleted(
    std::function<void(const CompletedPurchase&)> listener) {
  if (!_completed.empty() && _purchase_completed.IsEmpty()) TellNextFrame(weak_from_this());
  return _purchase_completed.Add([listener = std::move(listener)](const auto& purchase) {
    Engine::RunGuarded([&] { listener(purchase); });
  });
}

Task<> InAppPurchaser::TellNextFrame(std::weak_ptr<InAppPurchaser> purchaser) {
  co_await Engine::NextFrame();
  if (const auto self = purchaser.lock()) self->TellOfCompleted();
}

void InAppPurchaser::TellOfCompleted() {
  std::vector<CompletedPurchase> news;
  std::vector<std::string> shown;
  for (const auto& [id, completion] : _completed) {
    const bool was_shown = completion.Request && completion.Request->IsShown;
    if (completion.Finishing || was_shown) {
      shown.push_back(id);
    } else {
      news.push_back(completion.Purchase);
    }
  }
  for (const std::string& id : shown) FinishTransaction(id);
  if (_purchase_completed.IsEmpty()) return;
  for (const CompletedPurchase& purchase : news) {
    CountPurchase("completed", purchase.ProductId, purchase.RequestId, _session_id,
                  purchase.TransactionId);
    _purchase_completed.Call(purchase);
  }
}

Task<Result<>> InAppPurchaser::FinishTransaction(std::string transaction_id) {
  const auto found = _completed.find(transaction_id);
  if (found == _completed.end()) {
    return Task<Result<>>::Done(Fail(
        "Unable to FinishTransaction because it is not valid. TransactionId=" + transaction_id));
  }
  const auto& running = found->second.Finishing;
  if (running && !running->IsCompleted()) return *running;
  const auto finishing = Finish(transaction_id);
  const auto unfinished = _completed.find(transaction_id);
  if (unfinished != _completed.end()) unfinished->second.Finishing = finishing;
  return finishing;
}

Task<Result<>> InAppPurchaser::Finish(std::string transaction_id) {
  const auto self = shared_from_this();
  const Completion completion = _completed.at(transaction_id);
  const auto count = [&](const char* phylum, const std::string& family = {}) {
    Count({"finishPurchase", phylum, ReversedId(completion.Purchase.ProductId), family,
           transaction_id},
          completion.Purchase.RequestId);
  };
  count("initiated", _session_id);
  if (completion.Request) _requests.SetShown(completion.Request->RequestId);
  const auto finished = co_await Consume(completion);
  if (finished.IsSuccessful()) {
    count("completed");
    if (completion.Request) _requests.Remove(completion.Request->RequestId);
    _completed.erase(transaction_id);
  } else {
    count("failed", finished.ErrorInfo()->Message());
  }
  co_return finished;
}

Task<Result<>> InAppPurchaser::Consume(const Completion& completion) {
  const PurchasableItem* item = _items.Find(completion.Purchase.ProductId);
  const std::string type = item ? item->Type : completion.Type;
  if (type == Durable) co_return Result<>::Success();
  co_return co_await _store->Consume(completion.Token, StoreType(type == Subscription));
}

void InAppPurchaser::ReportFailure(const Core::Util::SharedError<PurchaseError>& failure,
                                   const std::string& product_id, const StorePurchase* purchase,
                                   const PurchaseRequest* request) {
  const std::string message = failure->Message();
  CountPurchase("failed", product_id, request ? request->RequestId : "", ToText(failure->Error()),
                message);
  _parts.Payments->ReportFailure(product_id, failure->Error(), message, purchase, request);
}

Task<InAppPurchaser::RestoredPurchases> InAppPurchaser::RestorePurchases() {
  const auto self = shared_from_this();
  const auto reclaimed = co_await _store->Reclaim();
  if (!reclaimed.IsSuccessful()) co_return reclaimed.PassOn();
  std::vector<StorePurchase> receipts;
  for (const Billing::Purchase& one : reclaimed.SuccessValue()) {
    if (auto purchase = ReadPurchase(one, _settings.StoreKey).SuccessOrDefault()) {
      receipts.push_back(*std::move(purchase));
    }
  }
  if (receipts.empty()) co_return std::vector<RestoredPurchase>();
  co_return co_await Retry(_settings.Reclaim, [receipts](const InAppPurchaser& purchaser) {
    return purchaser._parts.Payments->Reclaim(receipts);
  });
}

Task<> InAppPurchaser::FetchIntroductoryPricing() {
  const auto self = shared_from_this();
  const auto fetched =
      co_await Retry(_settings.IntroductoryPricing, [](const InAppPurchaser& purchaser) {
        return purchaser._parts.Payments->FetchIntroductoryPricing();
      });
  if (fetched.IsSuccessful()) _introductory_pricing = fetched.SuccessValue();
}

void InAppPurchaser::CountPurchase(const char* step, const std::string& product_id,
                                   const std::string& attribute, const std::string& family,
                                   const std::string& genus) const {
  Count({"purchase", step, ReversedId(product_id), family, genus}, attribute);
}

void InAppPurchaser::Count(const Taxonomy& step, const std::string& attribute) const {
  if (_parts.Count) _parts.Count(step, attribute);
}

}  // namespace Qorvel::Payments
