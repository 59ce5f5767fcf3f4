/*
 * Plays the device's billing on top of a store book, which holds the purchases and their states,
 * while this class turns entries into transactions. Unfinished purchases told by Start() and later
 * approvals in the book reach listeners through `_told`, whereas Buy() hands its outcome straight
 * to its caller. Finish() consumes the entry, which then drops out of both the receipt and the
 * products in flight.
 */
#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>

#include "engine/device/apple_billing.h"
#include "engine/device/local_billing.h"
#include "engine/device/local_store_book.h"
#include "engine/runtime/listeners.h"

namespace Qorvel::Payments {

/// Stands in for the third store in tests. It really sells, and signs its receipts.
class LocalAppleBilling final : public Engine::AppleBilling,
                                public std::enable_shared_from_this<LocalAppleBilling> {
 public:
  using Book = Engine::LocalStoreBook;

  LocalAppleBilling(std::shared_ptr<Book> book, Engine::LocalBilling::Sign sign)
      : _book(std::move(book)), _sign(std::move(sign)) {}

  void Start() override {
    for (const Book::Entry& entry : _book->FindOwned()) _told.Call(Describe(entry));
  }
  // The answer is ok even if the book finds nothing, so a missing product is the only sign of an
  // id that it doesn't know.
  Engine::Task<Products> FetchProducts(std::vector<std::string> ids) override {
    Products answer{.is_ok = true};
    for (const auto& product : _book->Find(ids)) {
      answer.products.push_back({.id = product.id,
                                 .name = product.title,
                                 .description = product.description,
                                 .price = product.price,
                                 .currency = product.currency});
    }
    return Engine::Task<Products>::Done(std::move(answer));
  }
  Engine::Task<Transaction> Buy(std::string product_id, std::string) override {
    // Keeps this object alive while the sale waits, because members are used afterwards. The
    // object must therefore be owned by a shared_ptr.
    const auto self = shared_from_this();
    // Set before the wait, so that ProductsInFlight() names the product while the sale is still
    // undecided.
    _product_in_sale = product_id;
    const auto sale = co_await _book->Sell(product_id);
    _product_in_sale.clear();
    if (sale.outcome == Book::Outcome::Sold) co_return Describe(sale.entry);
    // A cancelled sale fails with code 2, and one that fails otherwise with code 0, so a caller
    // can tell a change of mind from an error.
    constexpr int Cancelled = 2;
    co_return Transaction{.product_id = std::move(product_id),
                          .state = Transaction::State::Failed,
                          .error_code = sale.outcome == Book::Outcome::Cancelled ? Cancelled : 0,
                          .error_domain = "SKErrorDomain"};
  }
  void Finish(std::string transaction_id) override {
    // A transaction's id is the entry's order, but the book consumes by token, hence the search.
    // An unknown id changes nothing.
    const auto entry = std::ranges::find(_book->Entries(), transaction_id, &Book::Entry::order);
    if (entry != _book->Entries().end()) _book->Consume(std::string(entry->token));
  }
  Engine::Task<std::optional<std::string>> RefreshReceipt() override {
    return Engine::Task<std::optional<std::string>>::Done(Receipt());
  }
  std::optional<std::set<std::string>> ProductsInFlight() const override {
    std::set<std::string> products;
    if (!_product_in_sale.empty()) products.insert(_product_in_sale);
    // Pending entries count as well as owned ones. The set names a product once, even if it is
    // also the one in sale.
    for (const Book::Entry& entry : _book->Entries()) {
      if (entry.state != Book::Entry::State::Consumed) products.insert(entry.product);
    }
    return products;
  }
  std::string CountryOfPurchase() const override { return "DEU"; }
  Engine::Handle OnTransaction(std::function<void(const Transaction&)> listener) override {
    return _told.Add(std::move(listener));
  }

 private:
  Transaction Describe(const Book::Entry& entry) const {
    const Engine::UtcTime time{std::chrono::milliseconds(entry.unix_milliseconds)};
    // Pending becomes Deferred, and every other state Purchased. The receipt covers the whole
    // book, so that of a pending purchase doesn't list the purchase itself.
    const bool is_pending = entry.state == Book::Entry::State::Pending;
    return {.product_id = entry.product,
            .id = entry.order,
            .state = is_pending ? Transaction::State::Deferred : Transaction::State::Purchased,
            .receipt = Receipt(),
            .date = Engine::TimeText(time, "%Y-%m-%dT%H:%M:%SZ")};
  }
  /// One for all purchases.
  std::string Receipt() const {
    // With orders A and B of product p owned, the text is
    // {"in_app":[{"productId":"p","purchaseToken":"A"},{"productId":"p","purchaseToken":"B"}]},
    // then a colon and the signature of all that precedes the colon. With none owned, the list is
    // empty but still signed.
    std::string purchases;
    for (const Book::Entry& entry : _book->Entries()) {
      if (entry.state != Book::Entry::State::Owned) continue;
      purchases += std::string(purchases.empty() ? "" : ",") + R"({"productId":")" + entry.product +
                   R"(","purchaseToken":")" + entry.order + "\"}";
    }
    purchases = R"({"in_app":[)" + purchases + "]}";
    return purchases + ':' + _sign(purchases);
  }

  const std::shared_ptr<Book> _book;
  const Engine::LocalBilling::Sign _sign;
  std::string _product_in_sale;
  Engine::Listeners<const Transaction&> _told;
  // Declared last, since the listener uses `this`: it is made after `_told` and destroyed before
  // it.
  const Engine::Handle _approved =
      _book->OnApproved([this](const Book::Entry& entry) { _told.Call(Describe(entry)); });
};

}  // namespace Qorvel::Payments
