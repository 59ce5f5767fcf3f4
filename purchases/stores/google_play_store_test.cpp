#include "purchases/stores/google_play_store.h"

#include <gmock/gmock.h>

#include "core/values/signatures.h"
#include "engine/device/local_billing.h"
#include "engine/storage/temporary_folder.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Payments {
namespace {

using namespace std::chrono_literals;
using Engine::Billing;
using Engine::LocalBilling;
namespace Signatures = Core::Util::Signatures;

std::string Read(const Billing::Purchase& answer, const std::string& key = {}) {
  const Sale sale = GooglePlayStore::Read(answer, key);
  if (sale.State != TransactionState::Failed) {
    return Core::ToText(sale.State) + ' ' + sale.Purchase.TransactionId;
  }
  return Core::ToText(sale.Error) + (sale.IsOwned ? " (owned): " : ": ") + sale.Message;
}

TEST(GooglePlayStore, SaysWhatItsAnswersMean) {
  constexpr int Left = Billing::ResultCancelled;
  constexpr int Done = Billing::ResultOk;
  const auto sold = [](std::string receipt) -> Billing::Purchase {
    return {.status = {.is_ok = true},
            .result_code = Done,
            .response_code = Billing::Ok,
            .receipt = std::move(receipt)};
  };
  const struct {
    Billing::Purchase answer;
    const char* meaning;
  } cases[] = {
      {sold(R"({"orderId":"GPA.1","productId":"x.a","purchaseToken":"t"})"), "Completed GPA.1"},
      {sold(R"({"purchaseToken":"t"})"), "Completed 8efd86fb78a56a5145ed7739dcb00c78581c5375"},
      {sold(R"({"productId":"x.a"})"), "PurchaseError: The receipt can't be read."},
      {{.result_code = Done, .state = Billing::PurchaseState::Pending}, "PendingApproval "},
      {{.result_code = Left, .response_code = Billing::UserCanceled}, "Cancelled "},
      {{.result_code = Done, .response_code = Billing::UserCanceled}, "Cancelled "},
      {{.result_code = Left, .response_code = Billing::ItemAlreadyOwned},
       "PurchaseError (owned): Item already owned"},
      {{.result_code = Left, .response_code = Billing::DeveloperError, .is_store_too_old = true},
       "GooglePlayVersionTooOld: GooglePlay version too low. ResponseCode=5. request_id=null, "
       "code=google_play_purchase_failure"},
      {{.status = {.error_code = 10001, .error_message = "Lost."},
        .result_code = Left,
        .response_code = Billing::Error},
       "PurchaseError: Lost. ResponseCode=6. request_id=null, code=google_play_purchase_failure"},
      {{.status = {.error_code = 10001, .error_message = "Lost."}},
       "PurchaseError: NativeError=Remote Exception occurred in the native plugin due to "
       "connection error ResponseCode=10001 NativeMessage=Lost."},
      {{.result_code = 5, .response_code = Billing::UserCanceled},
       "PurchaseError: Purchase failed due to invalid result code. ResultCode=5. "
       "request_id=null, code=google_play_purchase_failure"},
      {{.means_nothing = true}, "Unknown "},
  };
  for (const auto& [answer, meaning] : cases) EXPECT_EQ(Read(answer), meaning);
}

TEST(GooglePlayStore, SignsItsReceipts) {
  const std::string key = Signatures::NewPrivateKey();
  std::string pem = Signatures::PublicKeyOf(key);
  std::string setting;  // the key in a single line
  for (std::size_t end; (end = pem.find('\n')) != std::string::npos; pem.erase(0, end + 1)) {
    if (!pem.starts_with('-')) setting += pem.substr(0, end);
  }
  Billing::Purchase answer{.status = {.is_ok = true},
                           .result_code = Billing::ResultOk,
                           .response_code = Billing::Ok,
                           .receipt = R"({"orderId":"1","productId":"a","purchaseToken":"t"})"};
  answer.signature = Signatures::Sign(answer.receipt, key);
  EXPECT_EQ(Read(answer, setting), "Completed 1");
  answer.receipt = R"({"orderId":"2","productId":"a","purchaseToken":"t"})";
  EXPECT_EQ(
      Read(answer, setting),
      "PurchaseError: Receipt signature validation failed. Please make sure the GooglePlayKey "
      "is valid");
}

TEST(GooglePlayStore, BelievesNoStrangerHoweverTheyTellOfAPurchase) {
  Testing::SteppedLoop main;
  const Engine::TemporaryFolder phone;
  const auto book = std::make_shared<Engine::LocalStoreBook>(
      "x.a 1.00 A", phone.Path() / "book", [](const auto&) {
        return Engine::Task<LocalBilling::Answer>::Done(LocalBilling::Answer::Ask);
      });
  GooglePlayStore store(
      std::make_shared<LocalBilling>(book, [](std::string_view) { return "forged"; }), "the key");
  std::vector<TransactionState> heard;
  const auto listening = store.OnSale([&](const Sale& sale) { heard.push_back(sale.State); });
  store.Buy(PurchaseRequest("x.a"));
  main.Run(60s);
  heard.push_back(store.FetchOwned().Result().at(0).State);
  EXPECT_THAT(heard, testing::ElementsAre(TransactionState::Failed, TransactionState::Failed));
}

}  // namespace
}  // namespace Qorvel::Payments
