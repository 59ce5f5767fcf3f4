/*
 * Checks the Google Play store from three sides. Answers made by hand go straight into the static
 * `Read`, with and without a key, and the sale is compared as one line of text. A store on top of
 * `LocalBilling` shows that a purchase is refused both by way of the listener and of the list of
 * owned items. `Till` is a plug-in that answers at once and notes the item types it is given, for
 * the tests of subscriptions and prices.
 */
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
  // Failures carry their message, the rest their transaction ID. Without an ID, the text ends in a
  // space, as in "Cancelled ".
  if (sale.State != TransactionState::Failed) {
    return Core::ToText(sale.State) + ' ' + sale.Purchase.TransactionId;
  }
  return Core::ToText(sale.Error) + (sale.IsOwned ? " (owned): " : ": ") + sale.Message;
}

TEST(GooglePlayStore, SaysWhatItsAnswersMean) {
  constexpr int Left = Billing::ResultCancelled;
  constexpr int Done = Billing::ResultOk;
  // Builds an answer whose codes are those of a completed sale, so that only the receipt decides
  // the outcome.
  const auto sold = [](std::string receipt) -> Billing::Purchase {
    return {.status = {.is_ok = true},
            .result_code = Done,
            .response_code = Billing::Ok,
            .receipt = std::move(receipt)};
  };
  // The table covers the order of the decisions in `Read`: a receipt without a token fails, even
  // with a product, while a missing order ID is replaced by the purchase's own ID. `UserCanceled`
  // means a cancellation with the result codes `Done` and `Left`, but not with 5, where the result
  // code itself is the failure.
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
  // No key is passed, so receipts without a signature can complete.
  for (const auto& [answer, meaning] : cases) EXPECT_EQ(Read(answer), meaning);
}

TEST(GooglePlayStore, SignsItsReceipts) {
  const std::string key = Signatures::NewPrivateKey();
  std::string pem = Signatures::PublicKeyOf(key);
  std::string setting;  // the key in a single line
  // Undoes what `AsPem` does: each turn cuts off one line, and those that start with a dash are
  // the frame. The lines "-----BEGIN", "AAAA", "BB" and "-----END" would leave "AAAABB".
  for (std::size_t end; (end = pem.find('\n')) != std::string::npos; pem.erase(0, end + 1)) {
    if (!pem.starts_with('-')) setting += pem.substr(0, end);
  }
  Billing::Purchase answer{.status = {.is_ok = true},
                           .result_code = Billing::ResultOk,
                           .response_code = Billing::Ok,
                           .receipt = R"({"orderId":"1","productId":"a","purchaseToken":"t"})"};
  answer.signature = Signatures::Sign(answer.receipt, key);
  EXPECT_EQ(Read(answer, setting), "Completed 1");
  // The signature still belongs to the first receipt, so a single changed order ID must make the
  // check fail.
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
  // Collects the states from both ways in: first what the listener hears, then what the list of
  // owned items says.
  std::vector<TransactionState> heard;
  const auto listening = store.OnSale([&](const Sale& sale) { heard.push_back(sale.State); });
  store.Buy(PurchaseRequest("x.a"));
  // Gives the purchase time to arrive. It has to be on the list of owned items by the next line,
  // since `at(0)` throws on an empty one.
  main.Run(60s);
  heard.push_back(store.FetchOwned().Result().at(0).State);
  EXPECT_THAT(heard, testing::ElementsAre(TransactionState::Failed, TransactionState::Failed));
}

/// Notes of which type the things are that it sells and takes back.
class Till final : public Billing {
 public:
  template <class T>
  using Task = Engine::Task<T>;

  Task<Status> Connect() override { return Task<Status>::Done({.is_ok = true}); }
  Task<Products> FetchProducts(std::vector<std::string>) override {
    return Task<Products>::Done({{.is_ok = true}, products});
  }
  Task<Purchase> Buy(std::string, std::string, std::string type) override {
    types.push_back("buy " + type);
    return Task<Purchase>::Done({});
  }
  Task<Purchases> FetchOwned() override { return Task<Purchases>::Done({}); }
  Task<Status> Consume(std::string, std::string type) override {
    types.push_back("consume " + type);
    return Task<Status>::Done({.is_ok = true});
  }
  Task<Purchases> Reclaim() override { return Task<Purchases>::Done({}); }
  Engine::Handle OnPurchase(std::function<void(const Purchase&)>) override { return {}; }
  Engine::Handle OnNotice(std::function<void(int)>) override { return {}; }

  std::vector<Product> products;
  std::vector<std::string> types;
};

TEST(GooglePlayStore, SellsSubscriptionsAsSuch) {
  const Testing::SteppedLoop main;
  const auto till = std::make_shared<Till>();
  GooglePlayStore store(till, "");
  PurchasableItem item;
  // The tasks are dropped: the plug-in is called before `Buy` and `Finish` return, so the till has
  // its notes without a turn of the loop.
  store.Buy(PurchaseRequest(item));
  store.Buy(PurchaseRequest("x.a"));
  item.Subscription = true;
  store.Buy(PurchaseRequest(item));
  for (const char* type : {"consumable", "durable", "subscription"}) store.Finish({}, type);
  // Six calls leave five notes, because `Finish` returns for a durable before it reaches the
  // plug-in.
  EXPECT_THAT(till->types, testing::ElementsAre("buy inapp", "buy inapp", "buy subs",
                                                "consume inapp", "consume subs"));
}

TEST(GooglePlayStore, NamesPricesInMillionths) {
  const Testing::SteppedLoop main;
  const auto till = std::make_shared<Till>();
  // The prices try the ends of the conversion: trailing zeros behind the decimal point, a whole
  // amount, the smallest fraction, which needs all six places, and zero, where only the limit on
  // places stops the dropping of zeros.
  till->products = {{"x.a", "Coins", "Many", "4,99 €", "EUR", 4'990'000},
                    {.price_micros = 120'000'000},
                    {.price_micros = 1},
                    {.price_micros = 0}};
  const auto products = GooglePlayStore(till, "").FetchProducts({"x.a"}).Result().SuccessValue();
  EXPECT_EQ(products.at(0), (StoreProduct{"x.a", "Coins", "Many", "4,99 €", "EUR",
                                          *Core::Util::Decimal::Parse("4.99")}));
  EXPECT_EQ(products.at(1).Currency, "XXX") << "the store hasn't said";
  std::vector<std::string> prices;
  for (const StoreProduct& product : products) prices.push_back(Core::ToText(product.PriceAmount));
  EXPECT_THAT(prices, testing::ElementsAre("4.99", "120", "0.000001", "0"));
}

}  // namespace
}  // namespace Qorvel::Payments
