/*
 * Plays the tablets' store by translating between a shared LocalStoreBook, which keeps the
 * purchases, and the answers of AmazonBilling. Buy enters a sale in the book and returns a signed
 * receipt from Describe; Fulfil later finds the entry by the token inside that receipt. FetchOwned
 * and OnPurchase get their receipts from Describe, too.
 */
#include "engine/device/local_amazon_billing.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "engine/device/region.h"
#include "engine/runtime/clock.h"
#include "engine/runtime/plain_text.h"

namespace Engine {

Task<AmazonBilling::Connection> LocalAmazonBilling::Connect() {
  if (_sign) return Task<Connection>::Done({.status = {.is_ok = true}, .is_sandbox = true});
  return Task<Connection>::Done(
      {.status = {.error_code = RemoteException, .error_message = "No store here"}});
}

Task<AmazonBilling::Products> LocalAmazonBilling::FetchProducts(std::vector<std::string> ids) {
  // Too long a list is refused as a whole, not cut; exactly MaxProducts ids still pass.
  if (ids.size() > MaxProducts) {
    return Task<Products>::Done({.status = {.error_code = ProductDataFailed}});
  }
  Products answer{.status = {.is_ok = true}};
  for (const auto& product : _book->Find(ids)) {
    answer.products.push_back({.id = product.id,
                               .title = product.title,
                               .description = product.description,
                               .price = product.price});
  }
  return Task<Products>::Done(std::move(answer));
}

Task<AmazonBilling::Purchase> LocalAmazonBilling::Buy(std::string product_id) {
  // The coroutine keeps its own copies, so nothing after the wait touches this object, which may
  // be gone by then.
  const Sign sign = _sign;
  const auto book = _book;
  const auto sale = co_await book->Sell(product_id);
  const auto is_pending = [&](const LocalStoreBook::Entry& entry) {
    return entry.product == product_id && entry.state == LocalStoreBook::Entry::State::Pending;
  };
  // Comes before the outcome: while the book has a pending entry for this product, the answer is
  // pending, whatever Sell returned.
  if (std::ranges::any_of(book->Entries(), is_pending)) {
    co_return Purchase{.is_pending = true, .product_id = std::move(product_id)};
  }
  if (sale.outcome == LocalStoreBook::Outcome::Sold) co_return Describe(sale.entry, sign);
  // Cancelling isn't a failure, so its code is 0; other refusals get PurchaseFailed.
  const bool is_cancelled = sale.outcome == LocalStoreBook::Outcome::Cancelled;
  co_return Purchase{.status = {.error_code = is_cancelled ? 0 : PurchaseFailed},
                     .product_id = std::move(product_id)};
}

Task<AmazonBilling::Purchases> LocalAmazonBilling::FetchOwned() {
  Purchases owned;
  for (const auto& entry : _book->FindOwned()) {
    // Other states, such as Pending, are left out, as Describe marks whatever it gets as ok.
    if (entry.state == LocalStoreBook::Entry::State::Owned) owned.push_back(Describe(entry, _sign));
  }
  return Task<Purchases>::Done(std::move(owned));
}

Task<AmazonBilling::Status> LocalAmazonBilling::Fulfil(std::string receipt_id) {
  std::string_view parts = receipt_id;
  // Skips the product: of "gems:t7:SIGNATURE", "t7" goes to the book. A product id must therefore
  // hold no colon.
  TakeUntil(parts, ":");
  // A purchase that was fulfilled before counts as done, too: only a failure to write is an error.
  const bool is_done =
      _book->Consume(std::string(TakeUntil(parts, ":"))) != LocalStoreBook::Consumption::NotWritten;
  return Task<Status>::Done({.is_ok = is_done, .error_code = is_done ? 0 : PurchaseUpdatesFailed});
}

Task<AmazonBilling::User> LocalAmazonBilling::FetchUser() {
  const std::string locale = SystemLocale();
  // "de-DE" gives "DE"; a locale without a country, such as "de", gives "US".
  const auto country = locale.find('-');
  return Task<User>::Done(
      {.status = {.is_ok = true},
       .id = UserId,
       .marketplace = country == std::string::npos ? "US" : locale.substr(country + 1)});
}

Handle LocalAmazonBilling::OnPurchase(std::function<void(const Purchase&)> listener) {
  return _book->OnApproved([listener = std::move(listener), sign = _sign](const auto& entry) {
    listener(Describe(entry, sign));
  });
}

AmazonBilling::Purchase LocalAmazonBilling::Describe(const LocalStoreBook::Entry& entry,
                                                     const Sign& sign) {
  // For "gems" and "t7", the signature is made over "local-user:gems:t7", but the receipt starts
  // with "gems:t7:". Whoever checks it has to put the user id in front first. `sign` must not be
  // empty, as calling it would throw.
  const std::string receipt = entry.product + ':' + entry.token;
  const UtcTime time{std::chrono::milliseconds(entry.unix_milliseconds)};
  return {.status = {.is_ok = true},
          .product_id = entry.product,
          .user_id = UserId,
          .receipt_id = receipt + ':' + sign(UserId + (':' + receipt)),
          .purchase_date = TimeText(time, "%Y-%m-%dT%H:%M:%SZ")};
}

}  // namespace Engine
