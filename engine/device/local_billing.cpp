/*
 * Turns the entries and outcomes of a shared LocalStoreBook into the answers of Billing. A sale,
 * the list of owned products and an approval that comes later all end in Describe, which writes
 * the receipt and signs it; a sale that fails ends in Refusal instead. Consume takes the token of
 * such a purchase back to the book.
 */
#include "engine/device/local_billing.h"

#include <utility>

namespace Engine {

namespace {

Billing::Purchase Refusal(LocalStoreBook::Outcome outcome) {
  const auto refuse = [](int response) -> Billing::Purchase {
    // Refusals share one result code; only the response code tells why.
    return {.result_code = Billing::ResultCancelled, .response_code = response};
  };
  switch (outcome) {
    case LocalStoreBook::Outcome::Cancelled:
      return refuse(Billing::UserCanceled);
    case LocalStoreBook::Outcome::Unavailable:
      return refuse(Billing::ItemUnavailable);
    case LocalStoreBook::Outcome::AlreadyOwned:
      return refuse(Billing::ItemAlreadyOwned);
    case LocalStoreBook::Outcome::Declined:
    // Buy doesn't pass this one, as it describes the sold entry instead.
    case LocalStoreBook::Outcome::Sold:
      break;
  }
  return refuse(Billing::Error);
}

}  // namespace

Task<Billing::Status> LocalBilling::Connect() {
  if (!_sign) {
    return Task<Status>::Done({.error_code = BillingUnavailable, .error_message = "No store here"});
  }
  // Listeners hear this before the caller gets the task; a closed store sends no notice.
  _noticed.Call(Connected);
  return Task<Status>::Done({.is_ok = true});
}

Task<Billing::Products> LocalBilling::FetchProducts(std::vector<std::string> ids) {
  return Task<Products>::Done({.status = {.is_ok = true}, .products = _book->Find(ids)});
}

Task<Billing::Purchase> LocalBilling::Buy(std::string product_id, std::string, std::string) {
  // Copied before the wait, as this object may be gone when the sale ends.
  const Sign sign = _sign;
  const auto sale = co_await _book->Sell(std::move(product_id));
  const bool is_sold = sale.outcome == LocalStoreBook::Outcome::Sold;
  co_return is_sold ? Describe(sale.entry, sign) : Refusal(sale.outcome);
}

Task<Billing::Purchases> LocalBilling::FetchOwned() {
  Purchases owned;
  // Entries aren't filtered by state here: a pending one is listed, too, and Describe marks it.
  for (const LocalStoreBook::Entry& entry : _book->FindOwned())
    owned.push_back(Describe(entry, _sign));
  return Task<Purchases>::Done(std::move(owned));
}

Task<Billing::Status> LocalBilling::Consume(std::string token, std::string type) {
  // The book learns only whether the type is "subs"; other texts all count the same.
  switch (_book->Consume(token, type == "subs")) {
    case LocalStoreBook::Consumption::Done:
      return Task<Status>::Done({.is_ok = true});
    case LocalStoreBook::Consumption::NotOwned:
      return Task<Status>::Done({.error_code = ItemNotOwned});
    case LocalStoreBook::Consumption::NotWritten:
      break;
  }
  return Task<Status>::Done({.error_code = Error});
}

Task<Billing::Purchases> LocalBilling::Reclaim() {
  return FetchOwned();
}

Handle LocalBilling::OnPurchase(std::function<void(const Purchase&)> listener) {
  return _book->OnApproved(
      [listener = std::move(listener), sign = _sign](const LocalStoreBook::Entry& entry) {
        listener(Describe(entry, sign));
      });
}

Billing::Purchase LocalBilling::Describe(const LocalStoreBook::Entry& entry, const Sign& sign) {
  // The signature covers exactly these characters, so even one more space would need a new
  // signature. The texts go in unescaped and must hold no quotes or backslashes.
  std::string receipt = R"({"orderId":")" + entry.order +
                        R"(","packageName":"glintara","productId":")" + entry.product +
                        R"(","purchaseTime":)" + std::to_string(entry.unix_milliseconds) +
                        R"(,"purchaseToken":")" + entry.token + "\"}";
  std::string signature = sign(receipt);
  const bool is_pending = entry.state == LocalStoreBook::Entry::State::Pending;
  // A pending purchase isn't ok although both codes are those of a success, so `state` is what
  // tells it from a failure.
  return {.status = {.is_ok = !is_pending},
          .result_code = ResultOk,
          .response_code = Ok,
          .state = is_pending ? PurchaseState::Pending : PurchaseState::Purchased,
          .receipt = std::move(receipt),
          .signature = std::move(signature)};
}

}  // namespace Engine
