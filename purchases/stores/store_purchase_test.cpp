/*
 * Checks how `ReadPurchase` understands the store's answers. `Read` shortens each result to a line
 * of text, so that outcomes of different types can be compared in one table. The first test goes
 * through the cases without a key, and the second signs a receipt with a new key and then changes
 * the receipt.
 */
#include "purchases/stores/store_purchase.h"

#include <gmock/gmock.h>

#include "core/values/signatures.h"

namespace Qorvel::Payments {
namespace {

using Engine::Billing;
namespace Signatures = Core::Util::Signatures;

// An error gives its name and message, a success without a purchase gives "cancelled", and the
// rest give their state and order.
std::string Read(const Billing::Purchase& answer, const std::string& key = {}) {
  const auto result = ReadPurchase(answer, key);
  if (!result.IsSuccessful()) {
    return Core::ToText(result.ErrorValue()) + ": " + result.ErrorInfo()->Message();
  }
  const auto& purchase = result.SuccessValue();
  if (!purchase) return "cancelled";
  // A pending purchase without a receipt has no order, so its text ends with the space after
  // "pending".
  return (purchase->IsPending ? "pending " : "sold ") + purchase->TransactionId;
}

TEST(StorePurchase, IsWhatTheStoreMeans) {
  constexpr int Left = Billing::ResultCancelled;
  constexpr int Done = Billing::ResultOk;
  // Everything but the receipt is that of a successful sale, so the receipt alone decides the
  // outcome.
  const auto sold = [](std::string receipt) -> Billing::Purchase {
    return {.status = {.is_ok = true},
            .result_code = Done,
            .response_code = Billing::Ok,
            .receipt = std::move(receipt)};
  };
  // The second receipt names no order, so the SHA-1 digest of its token "t" is expected instead.
  // The third has no token and can't be read. The last answer is left at its defaults and must
  // still give a full description.
  const struct {
    Billing::Purchase answer;
    const char* meaning;
  } cases[] = {
      {sold(R"({"orderId":"GPA.1","productId":"x.a","purchaseToken":"t"})"), "sold GPA.1"},
      {sold(R"({"productId":"x.a","purchaseToken":"t"})"),
       "sold 8efd86fb78a56a5145ed7739dcb00c78581c5375"},
      {sold(R"({"productId":"x.a"})"), "PurchaseError: The receipt can't be read."},
      {{.result_code = Done, .state = Billing::PurchaseState::Pending}, "pending "},
      {{.result_code = Left, .response_code = Billing::UserCanceled}, "cancelled"},
      {{.result_code = Done, .response_code = Billing::UserCanceled}, "cancelled"},
      {{.result_code = Left, .response_code = Billing::ItemAlreadyOwned},
       "PurchaseError: Item already owned"},
      {{.result_code = Left, .response_code = Billing::DeveloperError, .is_store_too_old = true},
       "GooglePlayVersionTooOld: GooglePlay version too low."},
      {{.status = {.error_code = 10001, .error_message = "Lost."},
        .result_code = Left,
        .response_code = Billing::Error},
       "PurchaseError: Lost. ErrorCode=10001. ResultCode=0. ResponseCode=6."},
      {{},
       "PurchaseError: The store reported an error. ErrorCode=0. ResultCode=0. ResponseCode=-1."},
  };
  for (const auto& [answer, meaning] : cases) EXPECT_EQ(Read(answer), meaning);
}

TEST(StorePurchase, IsSignedByTheStore) {
  const std::string key = Signatures::NewPrivateKey();
  std::string pem = Signatures::PublicKeyOf(key);
  std::string setting;  // the same in one line
  // Undoes what `AsPem` does: it skips the lines that begin with a dash and joins the others
  // without their line breaks.
  for (std::size_t end; (end = pem.find('\n')) != std::string::npos; pem.erase(0, end + 1)) {
    if (!pem.starts_with('-')) setting += pem.substr(0, end);
  }
  Billing::Purchase answer{.status = {.is_ok = true},
                           .result_code = Billing::ResultOk,
                           .response_code = Billing::Ok,
                           .receipt = R"({"orderId":"1","productId":"a","purchaseToken":"t"})"};
  // The signature is made from the finished receipt, so the receipt has to be set first.
  answer.signature = Signatures::Sign(answer.receipt, key);
  EXPECT_EQ(Read(answer, setting), "sold 1");
  // Only the order differs, and the old signature stays, so even a receipt that reads well must be
  // refused.
  answer.receipt = R"({"orderId":"2","productId":"a","purchaseToken":"t"})";
  EXPECT_EQ(Read(answer, setting), "PurchaseError: Receipt signature validation failed.");
}

}  // namespace
}  // namespace Qorvel::Payments
