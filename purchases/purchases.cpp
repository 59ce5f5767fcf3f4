#include "purchases/purchases.h"

#include <ranges>
#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/tasks/task_timeouts.h"
#include "engine/runtime/console.h"
#include "engine/runtime/waits.h"
#include "purchases/retry.h"

namespace Qorvel::Payments {

using Core::Tasks::QTaskExtensions::EndsWithin;
using Core::Util::Fail;
using Core::Util::Result;
using Engine::Task;

namespace {

constexpr auto AlreadyInProgress = "Found an existing purchase request in progress.";
constexpr auto ReceiptRefused = "Server receipt validation failed";

/// The time since the player began the purchase. None when that isn't known.
std::optional<PurchaseReporter::Milliseconds> TimeSince(const PurchaseRequest& request) {
  if (request.RequestId.empty()) return {};
  return std::chrono::duration_cast<PurchaseReporter::Milliseconds>(
      Core::Util::TimeUtil::CurrentDateTime() - request.StartTime);
}

}  // namespace

Purchases::Purchases(Parts parts, PurchaseSettings settings)
    : _parts(std::move(parts)),
      _settings(std::move(settings)),
      _book(_parts.Requests, _parts.OlderRequests, _settings.Store) {}

// What makes purchases go on, each from the stage that it has reached: the store tells of them, it
// has opened, there is a new catalogue, or somebody has signed in.

void Purchases::Begin() {
  _listening += _parts.Store->OnSale([this](const Sale& sale) { Hear(sale); });
  _listening += _parts.Store->OnOpen([this] {
    ForgetLost();
    _last_look = TakeOwned();
  });
  _listening += _parts.Offer->OnUpdateEnd([this] { GoOn(); });
  _listening += _parts.Payments->Client()->OnReady([this] {
    const auto self = shared_from_this();
    GreetPlayer();
    Resume();
  });
  GreetPlayer();
}

void Purchases::Resume() {
  if (_parts.Store->IsOpen()) _last_look = TakeOwned();
}

void Purchases::GreetPlayer() {
  const std::string payer = _parts.Payments->Client()->Payer();
  if (!payer.empty()) _book.GiveTo(payer);
  // Nobody waits any more for what the last player has begun to buy.
  const std::string player = _parts.Payments->Client()->UserHash();
  if (std::exchange(_player, player) != player) {
    for (const Entry& one : std::vector(_book.Entries())) {
      one->End.SetResult(PurchaseEnd::Cancelled);
    }
  }
  CheckReceiptsNow();
  GoOn();
}

void Purchases::GoOn() {
  const auto self = shared_from_this();
  for (const CompletedPurchase& goods : std::vector(_book.KeptGoods())) {
    if (IsHere(goods.Payer)) Show(goods);
  }
  for (const Entry& purchase : std::vector(_book.Entries())) GoOn(purchase);
}

void Purchases::GoOn(const Entry& purchase) {
  switch (purchase->Stage) {
    case Stage::Wanted:
    case Stage::Asked:
    case Stage::Refused:
      return;
    case Stage::Paid:
      if (!purchase->IsBeingBooked) Book(purchase);
      return;
    case Stage::Booked:
      if (IsHere(purchase->Goods.Payer)) {
        Show(purchase->Goods, purchase->Request);
        break;
      }
      _book.KeepGoods(*purchase);
      [[fallthrough]];
    case Stage::Shown:
      Finish(purchase);
      break;
    case Stage::Finished:
      break;
  }
  purchase->End.SetResult(PurchaseEnd::Completed);
}

bool Purchases::IsHere(const std::string& payer) const {
  return payer.empty() || payer == _parts.Payments->Client()->UserHash();
}

// Wanted. The payments service may object, and the store has to be open. If the game ends now,
// nothing has happened.

Task<PurchaseResult> Purchases::Buy(PurchaseRequest request, WebPlace web) {
  const auto self = shared_from_this();
  const std::string product = request.ProductId;
  if (_book.Find([&](const Purchase& one) {
        return one.IsAwaited() && one.Request.ProductId == product;
      })) {
    co_return Fail(PurchaseError::PurchaseAlreadyInProgress, AlreadyInProgress);
  }
  const auto& reporter = *_parts.Reporter;
  reporter.CountPurchase("initiated", product, request.RequestId, _settings.GameVersion);
  reporter.CountPurchase("initiated_detail", product, reporter.SessionId(), request.RequestId);
  const auto purchase = _book.Want(std::move(request));
  const auto end = purchase->End.Task();
  Ask(purchase, std::move(web));
  if (!co_await EndsWithin(end, _settings.PurchaseTimeout, {}, _parts.End)) {
    // The player may have paid, and the store's answer may be lost. A store that is opened again
    // tells of all purchases.
    purchase->End.SetResult(PurchaseEnd::Pending);
    if (!_parts.End.stop_requested()) _parts.Store->Reopen();
  }
  co_return end.Result();
}

Task<Result<PurchaseTerms, PurchaseError>> Purchases::Prepare(const PurchaseRequest& request,
                                                              const WebPlace& web) {
  const auto& store = _parts.Store;
  const auto& client = *_parts.Payments->Client();
  const auto count = [&](const char* step, const std::string& family) {
    _parts.Reporter->CountPurchase(step, request.ProductId, request.RequestId, family);
  };
  const auto screening = co_await _parts.Payments->Screen(request, web);
  Screening verdict = screening.SuccessOrDefault();  // without an answer, the player may buy
  if (!verdict.IsRiskFine()) {
    count("risk_rejected", "risk_rejected");
    co_return Fail(PurchaseError::RiskScreenFailed, "Risk rejected transactions");
  }
  if (!verdict.IsAuthorized()) {
    count("risk_rejected", "pre_purchase_unauthorized");
    co_return Fail(PurchaseError::PrePurchaseAuthFailed, "Pre-Purchase Unauthorized");
  }
  // The player is waiting, and an attempt to open the store that is under way may never end.
  const bool is_open = store->IsOpen() || co_await store->Reopen();
  // What is paid already must not be taken for this purchase. A look that has failed may rest for
  // minutes before it goes on.
  if (is_open && !_last_look.IsCompleted()) _last_look = TakeOwned();
  if (is_open) co_await EndsWithin(_last_look, _settings.StoreInitTimeout);
  // It wouldn't sell another one before it has heard that somebody has got the last.
  const auto last = _book.Find([&](const Purchase& one) {
    return one.Stage == Stage::Shown && one.Sold.ProductId == request.ProductId;
  });
  if (is_open && last) {
    const auto finishing = Finish(last);
    co_await finishing.Ended();
    // The store may have been away when that began.
    if (finishing.IsDone() && !finishing.Result().IsSuccessful()) co_await Finish(last).Ended();
  }
  if (!is_open || !client.HasUserAuth()) {
    co_return Fail(PurchaseError::NotInitialized, store->WhyClosed());
  }
  if (ForgetLost().contains(request.ProductId)) {
    const auto other = _book.Find([&](const Purchase& one) {
      return one.Stage != Stage::Finished && !one.Id.empty() &&
             one.Request.ProductId == request.ProductId;
    });
    count("synchronized", other ? other->Request.RequestId : "unknown_purchase_request");
    store->Reopen();  // it tells of that purchase again, which may have been refused before
    co_return Fail(PurchaseError::PurchaseAlreadyInProgress, AlreadyInProgress);
  }
  if (_settings.DetectIrregularActivity) verdict.Terms.UserHash = client.UserHash();
  co_return std::move(verdict.Terms);
}

std::set<std::string> Purchases::ForgetLost() {
  const auto in_flight = _parts.Store->ProductsInFlight();
  if (!in_flight || in_flight->empty()) return {};
  for (const Entry& one : std::vector(_book.Entries())) {
    const PurchaseRequest& request = one->Request;
    if (!one->IsUnanswered() || one->IsAwaited() || request.Store != _settings.Store ||
        in_flight->contains(request.ProductId)) {
      continue;
    }
    _parts.Reporter->CountStep(
        {"synchronize_purchase_requests", "delete", PurchaseReporter::NameOf(request.ProductId)},
        request.RequestId);
    _book.Forget(one);
  }
  return *in_flight;
}

// Asked. Only the store knows whether the player pays. If the game ends now, it tells in the next
// launch, where each purchase begins here again: what is on disk is the request, who pays, and
// whether the game has shown what was bought.

Task<> Purchases::Ask(Entry purchase, WebPlace web) {
  const auto self = shared_from_this();
  PurchaseRequest& request = purchase->Request;
  purchase->Sold.ProductId = request.ProductId;
  const std::string player = _player;
  auto terms = co_await Prepare(request, web);
  if (_player != player) {  // somebody else would be asked to pay
    co_return EndUnsold(purchase, {.State = TransactionState::Cancelled});
  }
  if (!terms.IsSuccessful()) {
    co_return EndUnsold(purchase, {.State = TransactionState::Failed,
                                   .Error = terms.ErrorValue(),
                                   .Message = terms.ErrorInfo()->Message()});
  }
  request.Terms = std::move(terms).SuccessValue();
  request.Payer = _parts.Payments->Client()->Payer();
  _book.Reach(*purchase, Stage::Asked);
  const std::string& hash = request.Terms.UserHash;
  _parts.Reporter->CountPurchase("store_purchase_started", request.ProductId, request.RequestId, "",
                                 hash.empty() ? "UserHashingDisabled" : hash);
  // The answer may be lost. Then the store tells of the purchase in another way.
  _parts.Store->Buy(request).Then([weak = weak_from_this(), purchase](const Task<Sale>& selling) {
    const auto purchases = weak.lock();
    if (purchases && selling.IsDone()) purchases->Hear(selling.Result(), purchase);
  });
}

Task<> Purchases::TakeOwned() {
  const auto self = shared_from_this();
  const int look = ++_looks;
  co_await Engine::NextFrame();  // the store counts as open only then
  const auto owned = co_await RetryUntil(_parts.End, _settings.StoreInit, [self, look] {
    using Owned = PhoneStore::Answer<std::vector<Sale>>;
    return look == self->_looks ? self->_parts.Store->FetchOwned() : Owned::Cancelled();
  });
  for (const Sale& sale : owned.SuccessValue()) Hear(sale);
}

void Purchases::Hear(Sale sale, const Entry& asked) {
  using enum TransactionState;
  const auto self = shared_from_this();
  const auto& reporter = *_parts.Reporter;
  reporter.CountStep({"purchase", "purchase_callback", "", "start"}, reporter.SessionId());
  // After a failure, the player may own something that nobody has heard of.
  if (sale.State == Failed && asked) _parts.Store->Reopen();
  Entry purchase = asked ? asked : std::make_shared<Purchase>();
  if (sale.State == Unknown) {
    purchase->End.SetResult(PurchaseEnd::Pending);
    return;
  }
  if (!sale.Simulation.empty()) CountSimulation(sale, purchase->Request);
  if (sale.HasLostRequest) _book.Forget(purchase);
  StorePurchase& sold = sale.Purchase;
  if (!sold.Token.empty()) {
    purchase = _book.FindSold(sold, sale.HasLostRequest ? nullptr : asked);
    if (asked && asked->IsAwaited()) purchase->End = asked->End;  // it may be an older one
    // What nobody has asked for is for whoever is here now.
    std::string& payer = purchase->Request.Payer;
    if (payer.empty()) payer = _parts.Payments->Client()->Payer();
  }
  if (purchase->Stage < Stage::Paid) {
    purchase->Sold = std::move(sold);
    if (purchase->Sold.ProductId.empty()) purchase->Sold.ProductId = purchase->Request.ProductId;
    if (sale.State != Completed) return EndUnsold(purchase, sale);
    // A refused receipt is checked again when the player wants the product again.
    if (purchase->Stage != Stage::Refused || asked) _book.Reach(*purchase, Stage::Paid);
  }
  GoOn(purchase);
}

void Purchases::EndUnsold(const Entry& purchase, const Sale& sale) {
  Tell(*purchase, {.State = sale.State, .Error = sale.Error, .Message = sale.Message});
  if (sale.State == TransactionState::Cancelled || purchase->Stage == Stage::Wanted) {
    _book.Forget(purchase);
  }
  if (!purchase->IsAwaited()) return;
  purchase->End.SetResult(ExplainUnsold(sale, purchase->Sold.ProductId));
  CheckReceiptsNow();  // one of them may be why the store sells no more
}

PurchaseResult Purchases::ExplainUnsold(const Sale& sale, const std::string& product_id) {
  if (sale.State == TransactionState::Cancelled) return PurchaseEnd::Cancelled;
  if (sale.State != TransactionState::Failed) return PurchaseEnd::Pending;
  // Maybe the store sells no other one because the last isn't finished.
  bool is_coming = sale.IsOwned;
  for (const Entry& one : _book.Entries() | std::views::reverse) {
    const bool is_other = one->Sold.ProductId != product_id && one->Request.ProductId != product_id;
    if (is_other || one->Id.empty() || one->Stage == Stage::Finished) continue;
    if (one->Stage == Stage::Refused) {
      // The player wants it, so its receipt is checked again when the store tells of it.
      _book.Reach(*one, Stage::Asked);
      return Fail(PurchaseError::ReceiptValidationError, ReceiptRefused);
    }
    is_coming = IsHere(one->Request.Payer) && (is_coming || one->Stage == Stage::Paid);
    break;
  }
  if (is_coming) return PurchaseEnd::Pending;
  return Fail(sale.Error, sale.Message);
}

void Purchases::CountSimulation(const Sale& sale, const PurchaseRequest& request) const {
  const auto count = [&](const std::string& family) {
    _parts.Reporter->CountPurchase("purchase_callback", sale.Purchase.ProductId, request.RequestId,
                                   family, _parts.Reporter->SessionId());
  };
  count(sale.Simulation);
  if (sale.State == TransactionState::Completed) count("complete");
}

// Paid. The payments service checks the receipt, and books what is bought for the buyer: only once,
// however often and by whom it is asked. It says who has the goods, which the game may not know,
// as after a new installation. If the service refuses the receipt, the purchase is Refused until
// the player wants the product again.

Task<> Purchases::Book(Entry purchase) {
  const auto self = shared_from_this();
  purchase->IsBeingBooked = true;
  auto pause = _settings.Validation.InitialDelay;
  const PaymentsClient& client = *_parts.Payments->Client();
  for (int retries = 0; client.HasUserAuth() && !_parts.End.stop_requested(); ++retries) {
    const auto is_over = _pause.get_token();
    auto validated = co_await CheckReceipt(*purchase);
    if (_parts.End.stop_requested()) break;
    if (validated.IsSuccessful()) {
      SetBooked(purchase, std::move(validated).SuccessValue());
      break;
    }
    const ValidationError reason = validated.ErrorValue();
    if (reason == ValidationError::InvalidTransaction ||
        retries == _settings.Validation.MaxRetries) {
      GiveUp(*purchase, reason);
      break;
    }
    const bool is_unsure = reason == ValidationError::Pending;
    Tell(*purchase, {.State = is_unsure ? TransactionState::Pending : TransactionState::Warning,
                     .WillComplete = is_unsure,
                     .Message = is_unsure ? "" : validated.ErrorInfo()->Message()});
    purchase->End.SetResult(PurchaseEnd::Pending);
    co_await Engine::Delay(pause, is_over).Ended();
    pause = _settings.Validation.After(pause);
  }
  purchase->IsBeingBooked = false;
  purchase->End.SetResult(PurchaseEnd::Pending);
}

Task<Purchases::Validated> Purchases::CheckReceipt(const Purchase& purchase) const {
  if (_settings.IsPaidDirectly()) co_return ValidatedPurchase{.Payer = purchase.Request.Payer};
  const auto& reporter = *_parts.Reporter;
  const std::string& product = purchase.Sold.ProductId;
  const std::string& request_id = purchase.Request.RequestId;
  reporter.CountPurchase("validation_started", product, request_id);
  const auto asking = _parts.Payments->Validate(purchase.Sold, purchase.Request);
  co_await asking.Ended();
  if (!asking.IsDone()) {
    const bool is_cancelled = asking.IsCancelled();
    reporter.CountStep(
        {"save_transaction", is_cancelled ? "canceled" : "failed",
         PurchaseReporter::NameOf(product),
         is_cancelled ? "validate_transaction_canceled" : Engine::ExceptionText(asking.Error())},
        request_id);
    co_return Fail(ValidationError::NetworkFailure,
                   is_cancelled ? "Validation canceled." : "Exception during validation.");
  }
  const Validated& validated = asking.Result();
  if (validated.IsSuccessful()) {
    reporter.CountPurchase("validation_success", product, request_id, purchase.Sold.TransactionId,
                           "", TimeSince(purchase.Request));
  } else if (validated.ErrorValue() == ValidationError::InvalidTransaction) {
    reporter.CountPurchase("validation_failed", product, request_id);
  }
  co_return validated;
}

void Purchases::GiveUp(Purchase& purchase, ValidationError reason) {
  const bool is_refused = reason == ValidationError::InvalidTransaction;
  const PurchaseError error =
      is_refused ? PurchaseError::ReceiptValidationError : PurchaseError::FinishRetryExceeded;
  const std::string message =
      is_refused ? ReceiptRefused
                 : Core::Format(
                       "Validate Transaction Retry Task was unsuccessful. errorInfo={0}, "
                       "transactionData={1}",
                       reason, purchase.Sold.TransactionId);
  // The store still has it. Unless it is refused, it is tried again when the store tells of it.
  _book.Reach(purchase, is_refused ? Stage::Refused : Stage::Asked);
  Tell(purchase, {.State = TransactionState::Failed, .Error = error, .Message = message});
  purchase.End.SetResult(Fail(error, message));
}

void Purchases::SetBooked(const Entry& purchase, ValidatedPurchase validated) {
  const StorePurchase& sold = purchase->Sold;
  const PurchaseRequest& request = purchase->Request;
  const bool is_known = !validated.RequestId.empty();  // to the service, whatever the disk says
  purchase->Goods = {.ProductId = sold.ProductId,
                     .TransactionId = sold.TransactionId,
                     .Time = sold.Time,
                     .Payer = std::move(validated.Payer),
                     .RequestId = is_known ? std::move(validated.RequestId) : request.RequestId,
                     .Item = is_known ? std::move(validated.Item) : request.Item,
                     .Metadata = is_known ? std::move(validated.Metadata) : request.Metadata,
                     .Receipt = sold.Receipt,
                     .Proof = sold.Proof};
  const CompletedPurchase& goods = purchase->Goods;
  purchase->Type = std::move(validated.Type);
  if (purchase->Type.empty() && goods.Item) purchase->Type = goods.Item->Type;
  _parts.Reporter->CountPurchase("complete_queued", sold.ProductId, goods.RequestId,
                                 _parts.Reporter->SessionId(), sold.TransactionId);
  _book.Reach(*purchase, request.IsShown ? Stage::Shown : Stage::Booked);
  GoOn();
}

// Booked. Somebody in the game shows it to the buyer, and says so. If the game ends before that,
// the next launch does it. If somebody else is signed in, the game keeps the goods on disk until
// the buyer is back, and the purchase goes on as if it were shown: its product is for sale again.

Engine::Handle Purchases::OnPurchaseCompleted(
    std::function<void(const CompletedPurchase&)> listener) {
  if (_purchase_completed.IsEmpty()) {
    Engine::NextFrame().Then([weak = weak_from_this()](const Task<>& frame) {
      const auto self = weak.lock();
      if (self && frame.IsDone()) self->GoOn();
    });
  }
  return _purchase_completed.Add(std::move(listener));
}

void Purchases::Show(const CompletedPurchase& goods, const PurchaseRequest& request) const {
  if (_purchase_completed.IsEmpty()) return;
  _parts.Reporter->CountPurchase("completed", goods.ProductId, goods.RequestId,
                                 _parts.Reporter->SessionId(), goods.TransactionId,
                                 TimeSince(request));
  _purchase_completed.Call(goods);
}

Task<Result<>> Purchases::FinishTransaction(std::string transaction_id) {
  const bool were_kept = _book.DropGoods(transaction_id);
  const auto purchase = _book.Find([&](const Purchase& one) {
    return (one.Stage == Stage::Booked || one.Stage == Stage::Shown) &&
           one.Sold.TransactionId == transaction_id;
  });
  if (purchase) return Finish(purchase);
  if (were_kept) return Task<Result<>>::Done(Result<>::Success());
  const auto& reporter = *_parts.Reporter;
  reporter.CountFinish("initiated", "", "", reporter.SessionId(), transaction_id);
  reporter.CountFinish("failed", "", "", "could_not_find_transaction", transaction_id);
  return Task<Result<>>::Done(
      Fail("Unable to FinishTransaction because it is not valid. TransactionId=" + transaction_id));
}

// Shown, and the disk knows it. The store has to hear of it, if need be from the next launch. Then
// the purchase is Finished, and nothing happens when the store tells of it again. The next payment
// for a subscription is a new purchase, Asked for already.

Task<Result<>> Purchases::Finish(const Entry& purchase) {
  if (purchase->Finishing) return *purchase->Finishing;
  const Engine::TaskCompletionSource<Result<>> end;
  purchase->Finishing = end.Task();
  TellStore(purchase).Then([purchase, end](const Task<Result<>>& telling) {
    purchase->Finishing.reset();
    if (telling.IsDone()) end.SetResult(telling.Result());
  });
  return end.Task();
}

Task<Result<>> Purchases::TellStore(Entry purchase) {
  const auto self = shared_from_this();
  const CompletedPurchase& goods = purchase->Goods;
  const auto count = [&](const char* step, const std::string& family = {},
                         std::optional<PurchaseReporter::Milliseconds> duration = {}) {
    _parts.Reporter->CountFinish(step, goods.ProductId, goods.RequestId, family,
                                 goods.TransactionId, duration);
  };
  const auto fail = [&](const std::string& message) {
    count("failed", message);
    return Fail("FinishPurchase failed for transaction_id=" + goods.TransactionId + ". " + message);
  };
  count("initiated", _parts.Reporter->SessionId());
  _book.Reach(*purchase, Stage::Shown);
  if (!co_await _parts.Store->Open()) {
    count("failed", _parts.Store->IsSilent() ? "timeout" : "store_init_failed");
    co_return Fail(_parts.Store->DescribeClosed(
        "finish_transaction",
        Core::Format(" Not finishing transaction for product ID {0}, transaction_id={1}.",
                     PurchaseReporter::NameOf(goods.ProductId), goods.TransactionId)));
  }
  // What players buy for good must not be used up.
  if (purchase->Type.empty()) purchase->Type = co_await _parts.Offer->FindType(goods.ProductId);
  if (purchase->Type.empty()) co_return fail("Nobody knows whether it is bought for good.");
  const auto finished = co_await _parts.Store->Finish(purchase->Sold, purchase->Type);
  if (!finished.IsSuccessful()) co_return fail(finished.ErrorInfo()->Message());
  count("completed", "", TimeSince(purchase->Request));
  _book.Reach(*purchase, Stage::Finished);
  co_return finished;
}

void Purchases::Tell(const Purchase& purchase, PurchaseNews news) const {
  const StorePurchase& sold = purchase.Sold;
  news.ProductId = sold.ProductId;
  news.TransactionId = sold.TransactionId;
  news.Request = purchase.KnownRequest();
  _parts.Reporter->Tell(news, sold.Token.empty() ? nullptr : &sold);
}

}  // namespace Qorvel::Payments
