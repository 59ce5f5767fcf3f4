/*
 * Translates between the `Billing` plug-in and the payment types: requests go out with the
 * plug-in's words for item types, and answers come back as results, products or sales. Whatever
 * tells of a purchase, be it a call to buy, a list of owned items, a listener or a reclaim, goes
 * through `Read`, which alone decides what it means. The methods that need the key take a copy
 * before they wait, and `Read` is static, so nothing here touches the store object after a wait.
 */
#include "purchases/stores/google_play_store.h"

#include <optional>
#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/json/json.h"
#include "core/text/text.h"
#include "core/values/signatures.h"

namespace Qorvel::Payments {

using Core::Format;
using Core::JsonUtil::JsonObject;
using Core::Util::Fail;
using Core::Util::Result;
using Engine::Billing;
using Engine::Task;

namespace {

constexpr auto Durable = "durable";
constexpr auto Subscription = "subscription";
/// The payments service's name for failures of this kind.
constexpr auto PurchaseFailure = "google_play_purchase_failure";

/// "subs" or "inapp", as the store has it.
const char* ItemType(bool is_subscription) {
  return is_subscription ? "subs" : "inapp";
}

/// 4990000 is 4.99.
Core::Util::Decimal FromMicros(std::int64_t micros) {
  // Starts with six decimal places and drops one for each trailing zero: 4990000 becomes 499 with
  // 2 places. The limit at 0 places keeps whole amounts whole, so 120000000 ends as 120, and it
  // ends the loop for a price of 0, which could be divided by ten forever.
  int places = 6;
  for (; places > 0 && micros % 10 == 0; micros /= 10) --places;
  return Core::Util::Decimal(micros, places);
}

// The key must come as one line of Base64, because it is cut here into the lines of 64 characters
// that PEM wants: a key of 100 gives one line of 64 and one of 36.
std::string AsPem(const std::string& key) {
  constexpr std::size_t LineSize = 64;
  std::string pem = "-----BEGIN PUBLIC KEY-----\n";
  for (std::size_t i = 0; i < key.size(); i += LineSize) pem += key.substr(i, LineSize) + '\n';
  return pem + "-----END PUBLIC KEY-----\n";
}

/// None without a token: nobody could finish the purchase.
std::optional<StorePurchase> ReadReceipt(const Billing::Purchase& answer) {
  const auto json = Core::JsonUtil::Json::Deserialize(answer.receipt);
  const auto* receipt = json.As<JsonObject>();
  if (!receipt) return {};
  // The receipt is kept exactly as it came, since the signature covers its text: writing it anew
  // from the JSON could break the check in `Read`.
  StorePurchase purchase{.ProductId = receipt->GetString("productId"),
                         .TransactionId = receipt->GetString("orderId"),
                         .Receipt = answer.receipt,
                         .Token = receipt->GetString("purchaseToken"),
                         .Time = Core::Util::TimeUtil::MillisecondsTimestampToDateTime(
                             receipt->GetDouble("purchaseTime")),
                         .Proof = {{"receipt_signature", answer.signature}}};
  if (purchase.Token.empty()) return {};
  if (purchase.TransactionId.empty()) purchase.TransactionId = purchase.Id();
  return purchase;
}

const char* MeaningOf(int code) {
  switch (code) {
    case Billing::FeatureNotSupported:
      return "Billing is not supported for this device";
    case Billing::BillingUnavailable:
      return "Billing unavailable";
    case Billing::ItemAlreadyOwned:
      return "Item already owned";
    case Billing::UnexpectedException:
      return "Unexpected Exception occurred in the native plugin";
    case Billing::RemoteException:
      return "Remote Exception occurred in the native plugin due to connection error";
    case Billing::JsonException:
      return "Json parse exception occurred in the native plugin";
    case Billing::InvalidSignature:
      return "Receipt signature validation failed. Please make sure the GooglePlayKey is valid";
    case Billing::NoService:
      return "InAppBillingService is null";
    case Billing::Disconnected:
      return "Google Billing service disconnected";
    case Billing::Reconnected:
      return "Google Billing service reconnected";
    case Billing::Connected:
      return "Google Billing service connected";
    // Codes without a case share this text, so `Describe` puts the number next to it.
    default:
      return "Error message not found";
  }
}

std::string Describe(const Billing::Status& status) {
  std::string text =
      Format("{0} ResponseCode={1}", MeaningOf(status.error_code), status.error_code);
  if (!status.error_message.empty()) text += " NativeMessage=" + status.error_message;
  return text;
}

bool IsTooOld(const Billing::Purchase& answer) {
  return answer.is_store_too_old && answer.response_code == Billing::DeveloperError;
}

std::string DescribeFailure(const Billing::Purchase& answer, const std::string& request_id) {
  const int response = answer.response_code;
  const std::string& message = answer.status.error_message;
  // The result code is judged first: with a strange one, such as 5, the response code isn't looked
  // at, even if it says that the player has cancelled.
  if (answer.result_code != Billing::ResultOk && answer.result_code != Billing::ResultCancelled) {
    return Format(
        "Purchase failed due to invalid result code. ResultCode={0}. request_id={1}, code={2}",
        answer.result_code, request_id, PurchaseFailure);
  }
  // For lower response codes, the reason is in the plug-in's status: error 10001 with the message
  // "Lost." gives its meaning, "ResponseCode=10001" and "NativeMessage=Lost."
  if (response < Billing::ServiceUnavailable) return "NativeError=" + Describe(answer.status);
  std::string reason = message.empty() ? "GooglePlay reported an error." : message;
  // Overrides the store's own message. `Read` asks the same question for the error type, so that
  // text and type agree.
  if (IsTooOld(answer)) reason = "GooglePlay version too low.";
  return Format("{0} ResponseCode={1}. request_id={2}, code={3}", reason, response, request_id,
                PurchaseFailure);
}

Sale Failed(StorePurchase purchase, std::string message,
            PurchaseError error = PurchaseError::PurchaseError) {
  return {.State = TransactionState::Failed,
          .Purchase = std::move(purchase),
          .Error = error,
          .Message = std::move(message)};
}

}  // namespace

Task<Result<>> GooglePlayStore::Connect() {
  const auto status = co_await _billing->Connect();
  if (status.is_ok) co_return Result<>::Success();
  // For this one error, `Describe` gets the code alone, so that the native message appears once,
  // as the SubMessage, and not as a NativeMessage too.
  const bool is_unsupported = status.error_code == Billing::FeatureNotSupported;
  co_return Fail(is_unsupported ? Describe({.error_code = status.error_code}) +
                                      ", SubMessage : " + status.error_message
                                : Describe(status));
}

Store::Products GooglePlayStore::FetchProducts(std::vector<std::string> ids) {
  if (ids.empty()) co_return Fail(StoreProductsError::EmptyResponse);
  const auto answer = co_await _billing->FetchProducts(std::move(ids));
  if (!answer.status.is_ok) {
    co_return Fail(StoreProductsError::InvalidResponse, Describe(answer.status));
  }
  std::vector<StoreProduct> products;
  for (const Billing::Product& product : answer.products) {
    // The initializer names the currency, so when the plug-in gives none, the default has to be
    // put back by hand.
    products.push_back(
        {.ProductId = product.id,
         .Name = product.title,
         .Description = product.description,
         .DisplayPrice = product.price,
         .Currency = product.currency.empty() ? StoreProduct().Currency : product.currency,
         .PriceAmount = FromMicros(product.price_micros)});
  }
  co_return products;
}

Task<Sale> GooglePlayStore::Buy(PurchaseRequest request) {
  const std::string key = _key;
  // A request by product ID alone may have no item, and is then bought as "inapp".
  const bool is_subscription = request.Item && request.Item->Subscription;
  const auto answer =
      co_await _billing->Buy(request.ProductId, request.RequestId, ItemType(is_subscription));
  co_return Read(answer, key, request.RequestId);
}

Task<std::vector<Sale>> GooglePlayStore::FetchOwned() {
  const std::string key = _key;
  std::vector<Sale> owned;
  for (const Billing::Purchase& answer : co_await _billing->FetchOwned()) {
    owned.push_back(Read(answer, key));
  }
  co_return owned;
}

Task<Result<>> GooglePlayStore::Finish(StorePurchase purchase, std::string type) {
  if (type == Durable) co_return Result<>::Success();  // bought for good, never used up
  // Only the exact text of `Subscription` gives "subs"; any other type that gets here is consumed
  // as "inapp".
  const auto status = co_await _billing->Consume(purchase.Token, ItemType(type == Subscription));
  // If the store says that the player doesn't own it, an earlier attempt has succeeded, and only
  // its answer was lost.
  if (status.is_ok || status.error_code == Billing::ItemNotOwned) co_return Result<>::Success();
  co_return Fail(Format("ErrorCode = {0}", status.error_code));
}

Engine::Handle GooglePlayStore::OnSale(std::function<void(const Sale&)> listener) {
  return _billing->OnPurchase(
      [listener = std::move(listener), key = _key](const Billing::Purchase& answer) {
        listener(Read(answer, key));
      });
}

Engine::Handle GooglePlayStore::OnStep(std::function<void(const Taxonomy& step)> listener) {
  return _billing->OnNotice([listener = std::move(listener)](int notice) {
    const auto tell = [&](const char* state) {
      listener({"native_plugin_android", "state_change", state});
    };
    // An unknown notice counts as a lost connection; those that match none of these lines are
    // dropped.
    if (notice == Billing::Unknown || notice == Billing::Disconnected) tell("disconnected");
    if (notice == Billing::Reconnected) tell("Reconnected");
    if (notice == Billing::Connected) tell("Connected");
  });
}

Store::Answer<std::vector<StorePurchase>> GooglePlayStore::FetchReceipts() {
  const std::string key = _key;
  std::vector<StorePurchase> receipts;
  for (const Billing::Purchase& answer : co_await _billing->Reclaim()) {
    Sale sale = Read(answer, key);
    // Purchases that are pending, unreadable or wrongly signed are left out without an error.
    if (sale.State == TransactionState::Completed) receipts.push_back(std::move(sale.Purchase));
  }
  co_return receipts;
}

Sale GooglePlayStore::Read(const Billing::Purchase& answer, const std::string& key,
                           const std::string& request_id) {
  if (answer.means_nothing) return {};
  const bool is_done = answer.result_code == Billing::ResultOk;
  const auto receipt = ReadReceipt(answer);
  // Without a readable receipt, the purchase stays empty, and cases that don't need one, such as a
  // cancellation, still get their answer.
  StorePurchase purchase = receipt.value_or(StorePurchase());
  // Must come before the next case: a pending purchase whose codes all say OK would otherwise
  // count as paid for.
  if (is_done && answer.state == Billing::PurchaseState::Pending) {
    return {.State = TransactionState::PendingApproval, .Purchase = std::move(purchase)};
  }
  if (is_done && answer.status.is_ok && answer.response_code == Billing::Ok) {
    // The failures in this block hand out an empty purchase, so that nobody grants or finishes
    // what isn't proved.
    if (!receipt) return Failed({}, "The receipt can't be read.");
    const auto signature = purchase.Proof.GetString("receipt_signature");
    if (!key.empty() &&
        !Core::Util::Signatures::IsSigned(purchase.Receipt, signature, AsPem(key))) {
      return Failed({}, MeaningOf(Billing::InvalidSignature));
    }
    return {.State = TransactionState::Completed, .Purchase = std::move(purchase)};
  }

  // A cancellation counts with either of these result codes. With any other, `DescribeFailure`
  // reports the result code as invalid.
  const bool is_left = is_done || answer.result_code == Billing::ResultCancelled;
  if (is_left && answer.response_code == Billing::UserCanceled) {
    return {.State = TransactionState::Cancelled, .Purchase = std::move(purchase)};
  }
  // Applies whatever the result code is. `IsOwned` is what tells this failure from others of the
  // same error type.
  if (answer.response_code == Billing::ItemAlreadyOwned) {
    Sale owned = Failed(std::move(purchase), MeaningOf(Billing::ItemAlreadyOwned));
    owned.IsOwned = true;
    return owned;
  }
  return Failed(
      std::move(purchase), DescribeFailure(answer, request_id),
      IsTooOld(answer) ? PurchaseError::GooglePlayVersionTooOld : PurchaseError::PurchaseError);
}

}  // namespace Qorvel::Payments
