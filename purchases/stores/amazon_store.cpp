/*
 * Translates between the Amazon plug-in and the `Store` that the purchaser works with. `Connect`
 * learns whether this is a sandbox and keeps that in a shared flag, which is false until then and
 * goes into the proof of every completed sale. Sales come from a purchase, from the list of what
 * is owned or from the listener, and `Read` turns all of them into the same form. `Finish` hands
 * back the token that `Read` has taken from the receipt.
 */
#include "purchases/stores/amazon_store.h"

#include <algorithm>
#include <span>
#include <utility>

#include "core/text/text.h"
#include "core/values/string_util.h"
#include "purchases/stores/country_code.h"

namespace Qorvel::Payments {

using Core::Util::Fail;
using Core::Util::Result;
using Engine::AmazonBilling;
using Engine::Task;

namespace {

const char* MeaningOf(int code) {
  switch (code) {
    case AmazonBilling::UnexpectedException:
      return "Unexpected Exception occurred in the native plugin";
    case AmazonBilling::RemoteException:
      return "Remote Exception occurred in the native plugin due to connection error";
    case AmazonBilling::JsonException:
      return "Json parse exception occurred in the native plugin";
    case AmazonBilling::ProductDataFailed:
      return "Amazon native product data response failed";
    case AmazonBilling::PurchaseFailed:
      return "Amazon native purchase response failed";
    case AmazonBilling::PurchaseUpdatesFailed:
      return "Amazon native purchase updates response failed";
    case AmazonBilling::UserDataFailed:
      return "Amazon native user data response failed";
    default:
      return "Error message not found";
  }
}

// The plug-in's own message is added only if there is one. A failed purchase without it gives
// "Amazon native purchase response failed ResponseCode=10008".
std::string Describe(const AmazonBilling::Status& status) {
  std::string text =
      Core::Format("{0} ResponseCode={1}", MeaningOf(status.error_code), status.error_code);
  if (!status.error_message.empty()) text += " NativeMessage=" + status.error_message;
  return text;
}

}  // namespace

Task<Result<>> AmazonStore::Connect() {
  // The coroutine takes its own share of the flag before it waits. After the wait it uses no
  // member, so the store may be gone by then.
  const auto is_sandbox = _is_sandbox;
  const auto connection = co_await _billing->Connect();
  if (!connection.status.is_ok) co_return Fail(Describe(connection.status));
  *is_sandbox = connection.is_sandbox;
  co_return Result<>::Success();
}

Store::Products AmazonStore::FetchProducts(std::vector<std::string> ids) {
  if (ids.empty()) co_return Fail(StoreProductsError::EmptyResponse);
  std::vector<Task<AmazonBilling::Products>> questions;
  // The plug-in takes at most `MaxProducts` ids at once. With a limit of 100, 250 ids become
  // questions of 100, 100 and 50. All are asked before the first answer is awaited, so `_billing`
  // isn't needed afterwards.
  for (auto rest = std::span(ids); !rest.empty();) {
    const auto some = rest.first(std::min(rest.size(), AmazonBilling::MaxProducts));
    questions.push_back(_billing->FetchProducts({some.begin(), some.end()}));
    rest = rest.subspan(some.size());
  }
  std::vector<StoreProduct> products;
  // The answers are read in the order of the questions, however they arrive. One bad answer ends
  // the whole fetch, and the products collected so far are dropped.
  for (const auto& question : questions) {
    const auto answer = co_await question;
    if (!answer.status.is_ok) {
      co_return Fail(StoreProductsError::InvalidResponse,
                     "product response: " + Describe(answer.status));
    }
    // An empty part is an error too, even when other parts have products.
    if (answer.products.empty()) {
      co_return Fail(StoreProductsError::InvalidResponse, "products was missing from the response");
    }
    for (const AmazonBilling::Product& product : answer.products) {
      products.push_back({.ProductId = product.id,
                          .Name = product.title,
                          .Description = product.description,
                          .DisplayPrice = product.price});
    }
  }
  co_return products;
}

Task<Sale> AmazonStore::Buy(PurchaseRequest request) {
  const auto is_sandbox = _is_sandbox;
  co_return Read(co_await _billing->Buy(request.ProductId), *is_sandbox);
}

Task<std::vector<Sale>> AmazonStore::FetchOwned() {
  const auto is_sandbox = _is_sandbox;
  std::vector<Sale> owned;
  for (const auto& answer : co_await _billing->FetchOwned()) {
    owned.push_back(Read(answer, *is_sandbox));
  }
  co_return owned;
}

Task<Result<>> AmazonStore::Finish(StorePurchase purchase, std::string) {
  const auto status = co_await _billing->Fulfil(purchase.Token);
  if (!status.is_ok) co_return Fail(Describe(status));
  co_return Result<>::Success();
}

Engine::Handle AmazonStore::OnSale(std::function<void(const Sale&)> listener) {
  // The listener shares the flag and reads it at each sale, not now. Somebody who listens before
  // `Connect` still gets the right value afterwards.
  return _billing->OnPurchase([listener = std::move(listener), is_sandbox = _is_sandbox](
                                  const auto& answer) { listener(Read(answer, *is_sandbox)); });
}

Store::Answer<StoreCountry> AmazonStore::FetchCountry() {
  const auto user = co_await _billing->FetchUser();
  if (!user.status.is_ok) co_return Fail(Describe(user.status));
  // The plug-in gives a short code, which is made longer here: "DE" becomes "DEU".
  co_return StoreCountry{LongCountryCode(user.marketplace)};
}

Sale AmazonStore::Read(const AmazonBilling::Purchase& answer, bool is_sandbox) {
  Sale sale;
  StorePurchase& purchase = sale.Purchase;
  purchase.ProductId = answer.product_id;
  // This comes before the look at the status, so a pending purchase is never taken for a failed
  // one. It carries only its product, as there is no receipt to check yet.
  if (answer.is_pending) {
    sale.State = TransactionState::PendingApproval;
    return sale;
  }
  if (!answer.status.is_ok) {
    const int code = answer.status.error_code;
    // Both codes count as a change of mind, so they give no message. Every other code is a failure
    // with a text.
    const bool is_cancelled = code == 0 || code == AmazonBilling::UnexpectedException;
    sale.State = is_cancelled ? TransactionState::Cancelled : TransactionState::Failed;
    if (!is_cancelled) {
      sale.Message = Core::Format(
          "OnPurchaseCallback exception occurred: {0}. error=amazon_purchase_failure, "
          "category=purchase_exception",
          Describe(answer.status));
    }
    return sale;
  }
  sale.State = TransactionState::Completed;
  // The id of the receipt is also what `Finish` needs to fulfil the purchase.
  purchase.Token = answer.receipt_id;
  purchase.TransactionId = purchase.Id();
  // A date that can't be read gives a default time, and the sale isn't lost for it.
  purchase.Time = Core::Util::StringUtil::TryParseInvariant<Engine::UtcTime>(answer.purchase_date)
                      .value_or(Engine::UtcTime());
  // The payments service finds the purchase by the id of its receipt, which must stay secret.
  purchase.Proof = {{"transaction_identifier", answer.receipt_id},
                    {"receipt_user_id", answer.user_id},
                    {"sandbox", is_sandbox}};
  return sale;
}

}  // namespace Qorvel::Payments
