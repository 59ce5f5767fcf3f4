/*
 * Sorts a raw billing answer into a purchase, a change of mind or an error. `ReadPurchase` parses
 * the receipt first and then goes through the cases in order, where the first that fits decides:
 * pending, paid, cancelled, and then the errors from special to general. A success without a value
 * means that the player cancelled, so callers have to look at both the result and the optional.
 */
#include "purchases/stores/store_purchase.h"

#include <utility>

#include "core/dispatchers/time_util.h"
#include "core/json/json.h"
#include "core/values/crypto_util.h"
#include "core/values/signatures.h"

namespace Qorvel::Payments {

using Core::Format;
using Core::JsonUtil::JsonObject;
using Core::Util::Fail;
using Engine::Billing;
namespace CryptoUtil = Core::Util::CryptoUtil;

namespace {

/// None when it isn't complete.
std::optional<StorePurchase> ReadReceipt(const Billing::Purchase& answer) {
  const auto json = Core::JsonUtil::Json::Deserialize(answer.receipt);
  const auto* receipt = json.As<JsonObject>();
  if (!receipt) return {};
  StorePurchase purchase{.ProductId = receipt->GetString("productId"),
                         .TransactionId = receipt->GetString("orderId"),
                         .Receipt = answer.receipt,
                         .Signature = answer.signature,
                         .Token = receipt->GetString("purchaseToken"),
                         .Time = Core::Util::TimeUtil::MillisecondsTimestampToDateTime(
                             receipt->GetDouble("purchaseTime"))};
  // Without a product or a token the purchase can't be used. A missing order is no obstacle, since
  // the digest of the token takes its place.
  if (purchase.ProductId.empty() || purchase.Token.empty()) return {};
  if (purchase.TransactionId.empty()) purchase.TransactionId = purchase.Id();
  return purchase;
}

std::string AsPem(const std::string& key) {
  constexpr std::size_t LineSize = 64;
  std::string pem = "-----BEGIN PUBLIC KEY-----\n";
  // `substr` stops at the end of the key, so the last line may be shorter: 100 characters make
  // lines of 64 and 36.
  for (std::size_t i = 0; i < key.size(); i += LineSize) pem += key.substr(i, LineSize) + '\n';
  return pem + "-----END PUBLIC KEY-----\n";
}

std::string DescribeFailure(const Billing::Purchase& answer) {
  const std::string& message = answer.status.error_message;
  // The three codes are added even when the store sends its own message, as in "Lost.
  // ErrorCode=10001. ResultCode=0. ResponseCode=6."
  return Format("{0} ErrorCode={1}. ResultCode={2}. ResponseCode={3}.",
                message.empty() ? "The store reported an error." : message,
                answer.status.error_code, answer.result_code, answer.response_code);
}

}  // namespace

std::string StorePurchase::Id() const {
  return CryptoUtil::ToHexadecimal(CryptoUtil::ComputeSHA1Hash(Token));
}

Core::Util::Result<std::optional<StorePurchase>, PurchaseError> ReadPurchase(
    const Billing::Purchase& answer, const std::string& store_key) {
  const bool is_done = answer.result_code == Billing::ResultOk;
  auto purchase = ReadReceipt(answer);
  // This comes before the checks of status and response, which a pending answer needn't pass. If
  // its receipt can't be read yet, an empty purchase carries the flag.
  if (is_done && answer.state == Billing::PurchaseState::Pending) {
    if (!purchase) purchase.emplace();
    purchase->IsPending = true;
    return purchase;
  }
  if (is_done && answer.status.is_ok && answer.response_code == Billing::Ok) {
    if (!purchase) return Fail(PurchaseError::PurchaseError, "The receipt can't be read.");
    // The signature covers the receipt exactly as it was received, so the raw text is checked here
    // and not the parsed fields.
    if (!store_key.empty() &&
        !Core::Util::Signatures::IsSigned(answer.receipt, answer.signature, AsPem(store_key))) {
      return Fail(PurchaseError::PurchaseError, "Receipt signature validation failed.");
    }
    return purchase;
  }

  // A cancellation may come with either result code. With any other code it is reported as an
  // error.
  const bool is_left = is_done || answer.result_code == Billing::ResultCancelled;
  if (is_left && answer.response_code == Billing::UserCanceled) {
    return std::optional<StorePurchase>();
  }
  // Both signs are needed: a developer error from a store that is recent enough gets the general
  // description below.
  if (answer.is_store_too_old && answer.response_code == Billing::DeveloperError) {
    return Fail(PurchaseError::GooglePlayVersionTooOld, "GooglePlay version too low.");
  }
  if (answer.response_code == Billing::ItemAlreadyOwned) {
    return Fail(PurchaseError::PurchaseError, ItemAlreadyOwned);
  }
  // Whatever is left ends here, even an answer with nothing filled in.
  return Fail(PurchaseError::PurchaseError, DescribeFailure(answer));
}

}  // namespace Qorvel::Payments
