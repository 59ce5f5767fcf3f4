/*
 * Leads paid sales from the store to the end: the payments service books them, the game shows
 * them, the store finishes them. Take sorts a sale by its state and hands a paid one to TakePaid,
 * which as a rule starts Validate; that repeats Save until Complete puts the purchase into
 * _completed. TellOfCompleted then calls the listeners, and the game answers with
 * FinishTransaction, which drops the entry once the store has agreed. _taken remembers the paid
 * sales of this launch, so a repeated report isn't booked again, and _requests holds the requests
 * that sales are matched with.
 */
#include "purchases/deliveries.h"

#include <algorithm>
#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/tasks/task_util.h"
#include "engine/runtime/console.h"
#include "engine/runtime/waits.h"
#include "purchases/retry.h"

namespace Qorvel::Payments {

using Core::Tasks::TaskUtil::Delay;
using Core::Util::Fail;
using Core::Util::Result;
using Engine::Task;

namespace {

// GiveUp uses it when a receipt is refused, and Take when the store later fails to sell a blocked
// product, so the game gets the same message both times.
constexpr auto Refused = "Server receipt validation failed";

std::string IdOf(const std::optional<PurchaseRequest>& request) {
  return request ? request->RequestId : "";
}

/// The time since the player began the purchase. None when that isn't known.
std::optional<PurchaseReporter::Milliseconds> TimeSince(
    const std::optional<PurchaseRequest>& request) {
  if (!request) return {};
  return std::chrono::duration_cast<PurchaseReporter::Milliseconds>(
      Core::Util::TimeUtil::CurrentDateTime() - request->StartTime);
}

// Validate tries again after either kind of news. A Pending answer is told as Pending, with
// WillComplete set and no message; another error, such as NetworkFailure, becomes a Warning that
// carries its message.
PurchaseNews NewsOfDelay(const StorePurchase& purchase,
                         const std::optional<PurchaseRequest>& request,
                         const Core::Util::ErrorInfo<ValidationError>& reason) {
  const bool is_unsure = reason.Error() == ValidationError::Pending;
  return {.State = is_unsure ? TransactionState::Pending : TransactionState::Warning,
          .ProductId = purchase.ProductId,
          .TransactionId = purchase.TransactionId,
          .Request = request,
          .WillComplete = is_unsure,
          .Message = is_unsure ? "" : reason.Message()};
}

/// Players keep it, so the store tells of it at every start.
bool IsForGood(const std::string& type) {
  // Any other type, an empty one included, counts as not kept, and Finish then makes no
  // SetFinished note.
  return type == "durable" || type == "subscription";
}

}  // namespace

// _requests is built from _parts and _settings, so the class has to declare it after both: members
// are initialized in the order of their declaration.
Deliveries::Deliveries(Parts parts, PurchaseSettings settings)
    : _parts(std::move(parts)),
      _settings(std::move(settings)),
      _requests(_parts.Requests, _parts.OlderRequests, _settings.Store) {}

Task<> Deliveries::Expect(PurchaseRequest request) {
  const auto self = shared_from_this();
  // A set Finishing means that the game has had the purchase, even if the store's part failed.
  // FinishTransaction then joins the running attempt or starts a new one.
  const auto last = std::ranges::find_if(_completed, [&](const auto& one) {
    return one.second.Finishing && one.second.Shown.ProductId == request.ProductId;
  });
  // The outcome isn't looked at: after a failed finish the new request is noted all the same.
  if (last != _completed.end()) co_await FinishTransaction(last->first).Ended();
  request.Payer = _parts.Payments->Client()->Payer();
  _requests.Add(std::move(request));
}

std::set<std::string> Deliveries::ForgetLostRequests(std::optional<std::set<std::string>> in_flight,
                                                     std::set<std::string> in_sale) {
  if (!in_flight || in_flight->empty()) return {};
  // A request stays if its product is in either set. With a in flight, b in sale and requests for
  // a, b and c, only the one for c goes and is counted as lost; the result is a alone.
  in_sale.insert(in_flight->begin(), in_flight->end());
  for (const PurchaseRequest& request : _requests.RemoveWithout(in_sale)) {
    _parts.Reporter->CountRequestLost(request);
  }
  return *std::move(in_flight);
}

Task<PurchaseResult> Deliveries::Take(Sale sale, std::optional<PurchaseRequest> request) {
  using enum TransactionState;
  if (sale.State == Unknown) return Task<PurchaseResult>::Done(PurchaseEnd::Pending);
  if (!sale.Simulation.empty()) TakeSimulation(sale, request);
  StorePurchase& purchase = sale.Purchase;
  // Once a paid purchase is in _taken, a repeated report of it can't bind it to another request.
  if (!purchase.Token.empty() && !_taken.contains(purchase.Id())) {
    // From now on this purchase belongs to its request, and no later one can be taken for it.
    if (request) _requests.SetPurchase(request->RequestId, purchase);
    // This replaces the argument. A sale from TakeOwned comes without a request and gets back the
    // one noted for it, if there is one.
    request = _requests.FindFor(purchase);
  }
  if (purchase.ProductId.empty() && request) purchase.ProductId = request->ProductId;
  if (sale.State == Completed) return TakePaid(purchase);
  if (sale.State == Cancelled && request) _requests.Remove(request->RequestId);
  _parts.Reporter->Tell({.State = sale.State,
                         .ProductId = purchase.ProductId,
                         .TransactionId = purchase.TransactionId,
                         .Request = request,
                         .Error = sale.Error,
                         .Message = sale.Message},
                        purchase.Token.empty() ? nullptr : &purchase);
  // An earlier purchase of this product was refused or belongs to somebody else, so waiting
  // wouldn't help this player. That is why this test comes before the one that may answer Pending.
  if (sale.State == Failed && IsBlocked(purchase.ProductId)) {
    return Task<PurchaseResult>::Done(Fail(PurchaseError::ReceiptValidationError, Refused));
  }
  // A failure isn't final while the player owns the product or an earlier purchase of it is still
  // being validated for them. The answer is then Pending instead of an error.
  const bool has_failed =
      sale.State == Failed && !sale.IsOwned && !IsUnfinished(purchase.ProductId);
  if (has_failed) return Task<PurchaseResult>::Done(Fail(sale.Error, std::move(sale.Message)));
  return Task<PurchaseResult>::Done(sale.State == Cancelled ? PurchaseEnd::Cancelled
                                                            : PurchaseEnd::Pending);
}

// An empty payer fits whoever is signed in. A purchase of payer x is held back while y is signed
// in, and any purchase is while nobody is.
bool Deliveries::IsForPlayer(const StorePurchase& purchase) const {
  const PaymentsClient& client = *_parts.Payments->Client();
  const std::string payer = _requests.PayerOf(purchase);
  return client.HasUserAuth() && (payer.empty() || payer == client.UserHash());
}

// Booked purchases don't count here, nor do those that wait for another account.
bool Deliveries::IsUnfinished(const std::string& product_id) const {
  return std::ranges::any_of(_taken, [&](const auto& one) {
    const Taken& taken = one.second;
    return taken.Purchase.ProductId == product_id && !taken.IsBooked && IsForPlayer(taken.Purchase);
  });
}

bool Deliveries::IsBlocked(const std::string& product_id) const {
  return _refused.contains(product_id) || std::ranges::any_of(_taken, [&](const auto& one) {
           const StorePurchase& purchase = one.second.Purchase;
           return purchase.ProductId == product_id && !IsForPlayer(purchase);
         });
}

void Deliveries::TakeSimulation(const Sale& sale, std::optional<PurchaseRequest>& request) {
  const auto count = [&](const std::string& family) {
    _parts.Reporter->CountPurchase("purchase_callback", sale.Purchase.ProductId, IdOf(request),
                                   family, _parts.Reporter->SessionId());
  };
  count(sale.Simulation);
  if (sale.State == TransactionState::Completed) count("complete");
  // The caller's request is emptied along with the kept one. Otherwise Take would go on to bind
  // the purchase to it. The counts above come first because they still need its id.
  if (!sale.HasLostRequest || !request) return;
  _requests.Remove(request->RequestId);
  request.reset();
}

Task<> Deliveries::TakeOwned() {
  const auto self = shared_from_this();
  co_await Engine::NextFrame();  // the store counts as open only then
  const auto owned = co_await RetryUntil(_parts.End, _settings.StoreInit,
                                         [store = _parts.Store] { return store->FetchOwned(); });
  // The tasks are dropped because nobody waits for these sales; the game hears of them through its
  // listeners.
  for (const Sale& sale : owned.SuccessValue()) Take(sale);
}

void Deliveries::GreetPlayer() {
  const std::string payer = _parts.Payments->Client()->Payer();
  // This has to come before Validate, which starts by asking IsForPlayer, and that reads the payer
  // from _requests.
  if (!payer.empty()) _requests.GiveTo(payer);
  std::vector<Taken> waiting;
  for (auto& [id, taken] : _taken) {
    // Clearing the flag keeps a second greeting from starting the same validation twice. The
    // entries are copied because Validate may end in GiveUp, which erases from _taken and would
    // upset this loop.
    if (std::exchange(taken.IsWaiting, false)) waiting.push_back(taken);
  }
  for (const Taken& taken : waiting) Validate(taken.Purchase, taken.End);
  TellOfCompleted();
}

Task<PurchaseResult> Deliveries::TakePaid(const StorePurchase& purchase) {
  // Finish has noted this one as kept for good, maybe in an earlier launch. It is neither booked
  // nor shown again.
  if (_requests.IsFinished(purchase)) return Task<PurchaseResult>::Done(PurchaseEnd::Completed);
  const auto [taken, is_new] = _taken.try_emplace(purchase.Id(), Taken{purchase});
  // This is a copy, since GiveUp may erase the entry before Validate returns here. A repeated
  // report gets the task of the first one.
  const Ending ending = taken->second.End;
  if (!is_new) {
    // The purchase is already on its way, so no second validation starts. The report is only a
    // chance to tell the game or the store again.
    TellOfCompleted();
  } else if (_settings.IsPaidDirectly()) {
    Complete(purchase, _requests.FindFor(purchase), {});
    ending.SetResult(PurchaseEnd::Completed);
  } else {
    Validate(purchase, ending);
  }
  return ending.Task();
}

// Nobody awaits this task, so it takes its arguments by value and holds self. The buyer waits for
// the ending instead, which gets an answer on each way out and already at the first delay.
Task<> Deliveries::Validate(StorePurchase purchase, Ending ending) {
  const auto self = shared_from_this();
  const auto request = _requests.FindFor(purchase);
  auto pause = _settings.Validation.InitialDelay;
  for (int retries = 0; IsForPlayer(purchase); ++retries) {
    const auto saved = co_await Save(purchase, request);
    if (_parts.End.stop_requested()) {
      ending.SetResult(PurchaseEnd::Pending);
      co_return;
    }
    if (saved.IsSuccessful()) {
      ending.SetResult(PurchaseEnd::Completed);
      co_return;
    }
    // The first try isn't a retry: with MaxRetries at 3, the fourth failed save gives up. A
    // refused receipt gives up at once, since asking again wouldn't change it.
    const ValidationError reason = saved.ErrorValue();
    if (reason == ValidationError::InvalidTransaction ||
        retries == _settings.Validation.MaxRetries) {
      ending.SetResult(GiveUp(purchase, request, reason));
      co_return;
    }
    _parts.Reporter->Tell(NewsOfDelay(purchase, request, *saved.ErrorInfo()));
    // The player needn't wait through the retries, which go on behind this answer.
    ending.SetResult(PurchaseEnd::Pending);
    co_await Delay(pause, {}, _parts.End);
    pause = _settings.Validation.After(pause);
  }
  // The loop ends here only when the buyer isn't signed in, perhaps after some tries. GreetPlayer
  // starts it again, with the retries counted from zero.
  _taken[purchase.Id()].IsWaiting = true;
  ending.SetResult(PurchaseEnd::Pending);
}

// The references belong to Validate's frame, so the task has to be awaited there and not kept.
Task<Result<ValidationError>> Deliveries::Save(const StorePurchase& purchase,
                                               const std::optional<PurchaseRequest>& request) {
  auto validated = co_await AskPayments(purchase, request);
  if (!validated.IsSuccessful()) co_return validated.PassOn();
  // Nothing is shown once the end has begun. Validate sees the same stop and answers Pending, and
  // the store still has the purchase for the next launch.
  if (_parts.End.stop_requested()) co_return Fail(ValidationError::NetworkFailure);
  // A failure here is reported as NetworkFailure, so Validate tries again instead of losing the
  // purchase.
  try {
    Complete(purchase, request, std::move(validated).SuccessValue());
  } catch (const std::exception& error) {
    _parts.Reporter->CountSave("failed", purchase.ProductId, "", error.what());
    co_return Fail(ValidationError::NetworkFailure, "Exception during saving transaction.");
  }
  co_return Result<ValidationError>::Success();
}

Task<Deliveries::Validated> Deliveries::AskPayments(
    const StorePurchase& purchase, const std::optional<PurchaseRequest>& request) const {
  const auto& reporter = *_parts.Reporter;
  const auto count = [&](const char* step, const std::string& family = {}) {
    reporter.CountPurchase(step, purchase.ProductId, IdOf(request), family);
  };
  count("validation_started");
  const auto asking = _parts.Payments->Validate(purchase, request ? &*request : nullptr);
  // Ended waits without taking the result, so cancelling and exceptions can be told apart below.
  // Both become NetworkFailure, which leads to a retry.
  co_await asking.Ended();
  if (!asking.IsDone()) {
    const bool is_cancelled = asking.IsCancelled();
    reporter.CountSave(
        is_cancelled ? "canceled" : "failed", purchase.ProductId, IdOf(request),
        is_cancelled ? "validate_transaction_canceled" : Engine::ExceptionText(asking.Error()));
    co_return Fail(ValidationError::NetworkFailure,
                   is_cancelled ? "Validation canceled." : "Exception during validation.");
  }
  const Validated& validated = asking.Result();
  if (validated.IsSuccessful()) {
    reporter.CountPurchase("validation_success", purchase.ProductId, IdOf(request),
                           purchase.TransactionId, "", TimeSince(request));
  } else if (validated.ErrorValue() == ValidationError::InvalidTransaction) {
    count("validation_failed");
  }
  co_return validated;
}

// Only InvalidTransaction counts as a refusal; whatever else used up the retries becomes
// FinishRetryExceeded. The purchase is passed from Validate's own copy, so erasing the entry
// doesn't harm it.
PurchaseResult Deliveries::GiveUp(const StorePurchase& purchase,
                                  const std::optional<PurchaseRequest>& request,
                                  ValidationError reason) {
  const bool is_refused = reason == ValidationError::InvalidTransaction;
  const PurchaseError error =
      is_refused ? PurchaseError::ReceiptValidationError : PurchaseError::FinishRetryExceeded;
  std::string message =
      is_refused ? Refused
                 : Core::Format(
                       "Validate Transaction Retry Task was unsuccessful. errorInfo={0}, "
                       "transactionData={1}",
                       reason, purchase.TransactionId);
  // The store still has this purchase. It is tried again when the player buys the product again, or
  // in the next launch.
  _taken.erase(purchase.Id());
  // Used-up retries don't block the product, as a later try may succeed. Complete lifts the block
  // when a purchase of the product is booked.
  if (is_refused) _refused.insert(purchase.ProductId);
  _parts.Reporter->Tell({.State = TransactionState::Failed,
                         .ProductId = purchase.ProductId,
                         .TransactionId = purchase.TransactionId,
                         .Request = request,
                         .Error = error,
                         .Message = message},
                        &purchase);
  return Fail(error, std::move(message));
}

void Deliveries::Complete(const StorePurchase& purchase, std::optional<PurchaseRequest> request,
                          ValidatedPurchase validated) {
  // From here ValidatingCount and IsUnfinished leave it out, and CompletedCount takes it over.
  _taken[purchase.Id()].IsBooked = true;
  _refused.erase(purchase.ProductId);
  Completion& completion = _completed[purchase.TransactionId];
  completion = {.Shown = {.ProductId = purchase.ProductId,
                          .TransactionId = purchase.TransactionId,
                          .Receipt = purchase.Receipt,
                          .Proof = purchase.Proof,
                          .Time = purchase.Time},
                .Purchase = purchase,
                .Type = std::move(validated.Type),
                .Request = std::move(request)};
  CompletedPurchase& completed = completion.Shown;
  // What the service has kept goes before the local request, and the two aren't mixed. A directly
  // paid purchase has an empty answer, so it uses the request.
  if (!validated.RequestId.empty()) {
    completed.RequestId = std::move(validated.RequestId);
    completed.Item = std::move(validated.Item);
    completed.Metadata = std::move(validated.Metadata);
  } else if (completion.Request) {
    completed.RequestId = completion.Request->RequestId;
    completed.Item = completion.Request->Item;
    completed.Metadata = completion.Request->Metadata;
  }
  // The type matters later: Finish passes it to the store and decides by it whether to remember
  // the purchase.
  if (completion.Type.empty() && completed.Item) completion.Type = completed.Item->Type;
  _parts.Reporter->CountPurchase("complete_queued", purchase.ProductId, completed.RequestId,
                                 _parts.Reporter->SessionId(), purchase.TransactionId);
  TellOfCompleted();
}

Engine::Handle Deliveries::OnPurchaseCompleted(
    std::function<void(const CompletedPurchase&)> listener) {
  // Only the first listener needs this, for purchases completed before it came. The frame in
  // between lets the caller get its Handle before the first call.
  if (!_completed.empty() && _purchase_completed.IsEmpty()) TellNextFrame(weak_from_this());
  return _purchase_completed.Add([listener = std::move(listener)](const auto& purchase) {
    Engine::RunGuarded([&] { listener(purchase); });
  });
}

// The weak pointer keeps a waiting call from prolonging the life of the object.
Task<> Deliveries::TellNextFrame(std::weak_ptr<Deliveries> deliveries) {
  co_await Engine::NextFrame();
  if (const auto self = deliveries.lock()) self->TellOfCompleted();
}

void Deliveries::TellOfCompleted() {
  // Both lists are copies, because finishing a transaction erases from _completed, and a listener
  // may do that in the middle of its call.
  std::vector<Completion> news;
  std::vector<std::string> shown;
  for (const auto& [id, completion] : _completed) {
    // The request remembers this across launches, so a purchase shown before the program ended
    // goes straight to the store.
    const bool was_shown = completion.Request && completion.Request->IsShown;
    if (completion.Finishing || was_shown) {
      shown.push_back(id);
    } else if (IsForPlayer(completion.Purchase)) {
      news.push_back(completion);
    }
  }
  for (const std::string& id : shown) FinishTransaction(id);
  // The shown ones are finished even without a listener. The others stay in _completed and are
  // told again at each call until the game finishes them.
  if (_purchase_completed.IsEmpty()) return;
  for (const Completion& one : news) {
    _parts.Reporter->CountPurchase("completed", one.Shown.ProductId, one.Shown.RequestId,
                                   _parts.Reporter->SessionId(), one.Shown.TransactionId,
                                   TimeSince(one.Request));
    _purchase_completed.Call(one.Shown);
  }
}

Task<Result<>> Deliveries::FinishTransaction(std::string transaction_id) {
  const auto found = _completed.find(transaction_id);
  if (found == _completed.end()) {
    const auto& reporter = *_parts.Reporter;
    reporter.CountFinish("initiated", "", "", reporter.SessionId(), transaction_id);
    reporter.CountFinish("failed", "", "", "could_not_find_transaction", transaction_id);
    return Task<Result<>>::Done(Fail(
        "Unable to FinishTransaction because it is not valid. TransactionId=" + transaction_id));
  }
  const auto& running = found->second.Finishing;
  // Callers share an attempt that is still running. One that has ended and left its entry here has
  // failed, so a new one starts.
  if (running && !running->IsCompleted()) return *running;
  const auto finishing = Finish(transaction_id);
  // Looked up again because Finish may already have erased the entry.
  const auto unfinished = _completed.find(transaction_id);
  if (unfinished != _completed.end()) unfinished->second.Finishing = finishing;
  return finishing;
}

Task<Result<>> Deliveries::Finish(std::string transaction_id) {
  const auto self = shared_from_this();
  // A copy, as the entry may change or go during the waits below.
  const Completion completion = _completed.at(transaction_id);
  const auto count = [&](const char* step, const std::string& family = {},
                         std::optional<PurchaseReporter::Milliseconds> duration = {}) {
    _parts.Reporter->CountFinish(step, completion.Shown.ProductId, completion.Shown.RequestId,
                                 family, transaction_id, duration);
  };
  count("initiated", _parts.Reporter->SessionId());
  // Noted before the first wait: if the program ends while the store is opening, the next launch
  // won't show the purchase again.
  if (completion.Request) _requests.SetShown(completion.Request->RequestId);
  if (!co_await _parts.Store->Open()) {
    count("failed", _parts.Store->IsSilent() ? "timeout" : "store_init_failed");
    co_return Fail(_parts.Store->DescribeClosed(
        "finish_transaction",
        Core::Format(" Not finishing transaction for product ID {0}, transaction_id={1}.",
                     PurchaseReporter::NameOf(completion.Shown.ProductId), transaction_id)));
  }
  const auto finished = co_await _parts.Store->Finish(completion.Purchase, completion.Type);
  // The entry stays in _completed, so the next TellOfCompleted, or Expect for the same product,
  // tries again.
  if (!finished.IsSuccessful()) {
    const std::string message = finished.ErrorInfo()->Message();
    count("failed", message);
    co_return Fail("FinishPurchase failed for transaction_id=" + transaction_id + ". " + message);
  }
  count("completed", "", TimeSince(completion.Request));
  // Needed before the request and the entry go, since the store reports such goods again and
  // TakePaid then has only this note to recognize them by in a later launch.
  if (IsForGood(completion.Type)) _requests.SetFinished(completion.Purchase);
  if (completion.Request) _requests.Remove(completion.Request->RequestId);
  _completed.erase(transaction_id);
  co_return finished;
}

}  // namespace Qorvel::Payments
