/*
 * Translates between Apple's billing adapter and the `Store` that the purchaser works with.
 * Transactions reach it as the answer to a purchase or through the listener, and `Read` makes a
 * sale of either. Finishing gives no answer of its own, so a failure there is told to those who
 * listen with `OnStep`. What the player owns isn't listed sale by sale, but comes as a single
 * receipt.
 */
#include "purchases/stores/apple_store.h"

#include <utility>

#include "core/text/text.h"
#include "core/values/string_util.h"

namespace Qorvel::Payments {

using Core::Util::Decimal;
using Core::Util::Fail;
using Core::Util::Result;
using Core::Util::StringUtil::TryParseInvariant;
using Engine::AppleBilling;
using Engine::Task;

namespace {

// The code alone isn't enough, because another error domain may use 2 for something else.
bool IsCancelled(const AppleBilling::Transaction& transaction) {
  constexpr int PaymentCancelled = 2;
  return transaction.error_domain == "SKErrorDomain" && transaction.error_code == PaymentCancelled;
}

/// What an answer of the adapter means.
Sale Read(const AppleBilling::Transaction& answer) {
  Sale sale{.Purchase = {.ProductId = answer.product_id}};
  switch (answer.state) {
    case AppleBilling::Transaction::State::Purchasing:
      // Nothing is decided yet, so the sale keeps its default state and names only the product.
      return sale;
    case AppleBilling::Transaction::State::Failed:
      sale.State = IsCancelled(answer) ? TransactionState::Cancelled : TransactionState::Failed;
      // A change of mind needs no explanation, so the sale leaves without a message.
      if (sale.State == TransactionState::Cancelled) return sale;
      sale.Message = Core::Format("SKError={0}, Domain={1}, Message={2}", answer.error_code,
                                  answer.error_domain, answer.error_message);
      return sale;
    case AppleBilling::Transaction::State::Deferred:
      // Unlike a failure, a purchase that waits for approval goes on to the lines below and gets
      // its id, receipt and time.
      sale.State = TransactionState::PendingApproval;
      break;
    case AppleBilling::Transaction::State::Purchased:
    case AppleBilling::Transaction::State::Restored:
      sale.State = TransactionState::Completed;
      break;
  }
  // One id serves twice: it names the order, and as the token it tells the adapter in `Finish`
  // which transaction to close.
  sale.Purchase.TransactionId = sale.Purchase.Token = answer.id;
  sale.Purchase.Receipt = answer.receipt;
  sale.Purchase.Time = TryParseInvariant<Engine::UtcTime>(answer.date).value_or(Engine::UtcTime());
  return sale;
}

}  // namespace

Task<Result<>> AppleStore::Connect() {
  _billing->Start();
  return Task<Result<>>::Done(Result<>::Success());
}

Store::Products AppleStore::FetchProducts(std::vector<std::string> ids) {
  const auto answer = co_await _billing->FetchProducts(std::move(ids));
  if (!answer.is_ok) co_return Fail(StoreProductsError::InvalidResponse);
  std::vector<StoreProduct> products;
  for (const AppleBilling::Product& product : answer.products) {
    // An amount that can't be read becomes a default `Decimal`. The product stays in the list with
    // its price as text.
    products.push_back({.ProductId = product.id,
                        .Name = product.name,
                        .Description = product.description,
                        .DisplayPrice = product.price,
                        .Currency = product.currency,
                        .PriceAmount = Decimal::Parse(product.price_amount).value_or(Decimal())});
  }
  co_return products;
}

Task<Sale> AppleStore::Buy(PurchaseRequest request) {
  co_return Read(co_await _billing->Buy(request.ProductId, request.RequestId));
}

Task<std::vector<Sale>> AppleStore::FetchOwned() {
  // The list is always empty. Earlier purchases are found through `FetchReceipts` instead.
  return Task<std::vector<Sale>>::Done({});
}

Task<Result<>> AppleStore::Finish(StorePurchase purchase, std::string) {
  _billing->Finish(purchase.Token);
  // Success means only that the adapter has been told. If finishing fails, `OnStep` hears of it
  // later.
  return Task<Result<>>::Done(Result<>::Success());
}

Engine::Handle AppleStore::OnSale(std::function<void(const Sale&)> listener) {
  return _billing->OnTransaction(
      [listener = std::move(listener)](const auto& answer) { listener(Read(answer)); });
}

Engine::Handle AppleStore::OnStep(std::function<void(const Taxonomy& step)> listener) {
  return _billing->OnFinishFailed([listener = std::move(listener)](const std::string& reason) {
    listener({"finishPurchase", "failed", "error_domain", reason});
  });
}

Store::Answer<std::vector<StorePurchase>> AppleStore::FetchReceipts() {
  const auto receipt = co_await _billing->RefreshReceipt();
  // A missing receipt and an empty one are treated alike, so a success always carries some text.
  if (!receipt || receipt->empty()) co_return Fail("The store gives no receipt.");
  // The one receipt stands for all purchases, so it names no product, order or token.
  co_return std::vector<StorePurchase>{{.Receipt = *receipt}};
}

Store::Answer<StoreCountry> AppleStore::FetchCountry() {
  const std::string country = _billing->CountryOfPurchase();
  // An empty country is still a successful answer, but one marked as not known. The Amazon store
  // fails instead when it can't get its user.
  co_return StoreCountry{country, !country.empty()};
}

}  // namespace Qorvel::Payments
