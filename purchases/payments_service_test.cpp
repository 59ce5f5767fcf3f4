/*
 * Runs the payments client against a prepared HTTP answer: a test fills in `answer`, calls the
 * service, then compares the parsed result or the request that was last sent. The fixture signs a
 * player in and holds one request and one purchase, so that expected bodies can be spelled out as
 * literal JSON. One long test pins the method, path and body of the calls of the service, the web
 * shop and the subscriptions. The others look at how answers are read, how statuses become errors,
 * and which addresses belong to which environment.
 */
#include "purchases/payments_service.h"

#include <gmock/gmock.h>

#include "core/json/json.h"
#include "purchases/subscriptions.h"
#include "purchases/web_shop.h"
#include "services/gzip.h"
#include "services/services_fixture.h"

namespace Qorvel::Payments {
namespace {

using testing::ElementsAre;
using testing::Field;

// Members are built before the constructor's body runs, so `service` exists before a player is
// signed in. It works because the service asks `client` for the session at each call, which is
// also why tests may sign the player out halfway.
class PaymentsServiceTest : public Qdk::Services::ServicesFixture {
 protected:
  PaymentsServiceTest() {
    client->SetSession(Player(3001000));
    request.RequestId = "r1";
    request.ProductId = "x.a";
    // This is 2026-12-23T12:05:00Z, sent as request_date by Screen. The purchase below is 18004
    // seconds later, at 17:05:04Z, and is sent as transaction_date.
    request.StartTime = Engine::UtcTime(std::chrono::seconds(1798027500));
    // The service takes game_sku_id 7 and the amount 0.99 from here. As only a dollar amount is
    // given, the currency in the expected bodies is USD.
    request.Item = PurchasableItem(CatalogProduct{.ProductCode = "a",
                                                  .ProductId = "x.a",
                                                  .UsdAmount = *Core::Util::Decimal::Parse("0.99"),
                                                  .GameSkuId = 7});
  }

  // Sets the answer before asking, because the call reads it. It sends the fixture's own
  // `request`, so a test changes that member first to try another case.
  Core::Util::Result<ValidatedPurchase, ValidationError> Validate(int status, std::string body) {
    answer = {.status = status, .body = std::move(body)};
    return service.Validate(purchase, request).Result();
  }

  PurchaseRequest request;
  // Entries of Proof go into the body under their own names, after the other fields of the
  // purchase: here as receipt_signature.
  const StorePurchase purchase{.ProductId = "x.a",
                               .TransactionId = "GPA.1",
                               .Receipt = "s3cret receipt",
                               .Token = "s3cret token",
                               .Time = Engine::UtcTime(std::chrono::seconds(1798045504)),
                               .Proof = {{"receipt_signature", "s3cret signature"}}};
  const PaymentsService service{client, {.GameVersion = "1.0.0"}, phone};
};

// A refusal by the screening is still a successful call. The caller finds it in Risk, and
// Authorization stays empty because the answer has none.
TEST_F(PaymentsServiceTest, HearsWhatThePlayerIsAboutToBuy) {
  answer.body = R"({"screen_result":{"success":false},"vendors":[]})";
  // The product id must be enough for a screening, without an item from the catalog.
  request.Item.reset();
  // Metadata travels as custom_attributes, with the id of the request added as
  // iap_client_request_id. Validation later gets both back from the service.
  request.Metadata["place"] = "lobby";
  const auto screening = service.Screen(request).Result().SuccessValue();
  ASSERT_TRUE(screening.Risk);
  EXPECT_FALSE(screening.Risk->Success);
  EXPECT_FALSE(screening.Authorization);
  EXPECT_EQ(LastRequest().url, "https://services.example/iap/v3/transactions/initialize");
  EXPECT_EQ(LastHeaders().at("IAP-User-Agent"), "IAP/11.0.0");
  // The body is compared as plain text, so the order of the keys counts, and so do the nulls for
  // vendors, language and token.
  EXPECT_EQ(LastRequest().body,
            R"({"store":"google_play","product_id":"x.a","request_id":"r1",)"
            R"("request_date":"2026-12-23T12:05:00Z",)"
            R"("custom_attributes":{"place":"lobby","iap_client_request_id":"r1"},)"
            R"("client_id":3,"vendors":null,"language":null,"token":null})");
}

// customAttributes is a string that itself holds JSON, so it has to be parsed a second time before
// the request's id and metadata can be read from it.
TEST_F(PaymentsServiceTest, ChecksAReceiptAndRemembersTheRequest) {
  const auto validated =
      Validate(200, R"({"product":{"product_code":"a","product_id":"x.a"},"transaction":{)"
                    R"("transaction_identifier":"GPA.1","customAttributes":)"
                    R"("{\"iap_client_request_id\":\"r1\",\"place\":\"lobby\"}"}})")
          .SuccessValue();
  EXPECT_EQ(validated.TransactionId, "GPA.1");
  EXPECT_EQ(validated.RequestId, "r1");
  ASSERT_TRUE(validated.Item);
  EXPECT_EQ(validated.Item->ProductCode, "a");
  // Only the place is left: iap_client_request_id has been taken out and became RequestId.
  EXPECT_EQ(validated.Metadata, (Core::JsonUtil::JsonObject{{"place", "lobby"}}));
  // Only the end is compared, because the details of the device stand before client_id.
  EXPECT_THAT(LastRequest().body,
              testing::EndsWith(
                  R"("client_id":3,"transaction_identifier":"GPA.1",)"
                  R"("receipt_data":"s3cret receipt","transaction_date":"2026-12-23T17:05:04Z",)"
                  R"("request_id":"r1","game_sku_id":7,"localized_amount":0.99,)"
                  R"("localized_currency":"USD","receipt_signature":"s3cret signature"})"));
}

// Each check makes one call and compares "METHOD path body" with the expected text. What the calls
// return is not looked at, only that they are done.
TEST_F(PaymentsServiceTest, AsksEveryEndPointAsTheServiceExpects) {
  const auto payments = service.Client();
  const WebShop shop(payments);
  const Subscriptions subscriptions(payments);
  constexpr std::string_view Address = "https://services.example/iap/v3";
  // Serialized in the same way as in the bodies, so that it can be found there as text and
  // replaced by a short word.
  const std::string device = Core::JsonUtil::Json::Serialize(payments->Device());
  // The call is made while the argument is evaluated, so its request is already the last one here.
  // IsDone matters, since a call that was still waiting might not have sent anything.
  const auto check = [&](const auto& asked, const std::string& expected) {
    EXPECT_TRUE(asked.IsDone());
    const Engine::HttpRequest& request = LastRequest();
    std::string text = request.method + ' ' + request.url.substr(Address.size());
    // Some bodies are compressed and some are not; where unpacking fails, the body is taken as it
    // is. A GET has none, which leaves the blank at the end of its expected text.
    text += ' ' + Qdk::Services::Common::Gunzip(request.body, 10000).value_or(request.body);
    const auto place = text.find(device);
    // Bodies without a device are left alone; replacing at npos would throw.
    if (place != std::string::npos) text.replace(place, device.size(), "DEVICE");
    EXPECT_EQ(text, expected);
  };
  check(service.Validate(purchase, request),
        R"(POST /transactions {"game_sku":"GOOGLE_PLAY","product_id":"x.a","device":DEVICE,)"
        R"("client_id":3,"transaction_identifier":"GPA.1","receipt_data":"s3cret receipt",)"
        R"("transaction_date":"2026-12-23T17:05:04Z","request_id":"r1","game_sku_id":7,)"
        R"("localized_amount":0.99,"localized_currency":"USD",)"
        R"("receipt_signature":"s3cret signature"})");
  // Without a request, the fields that come from it are left out: request_id, game_sku_id and the
  // localized price. The purchase still gives its receipt and signature.
  check(service.ReportFailure("x.a", PurchaseError::ReceiptValidationError, "No good", &purchase,
                              nullptr),
        R"(POST /failed_transactions {"game_sku":"GOOGLE_PLAY","product_id":"x.a",)"
        R"("device":DEVICE,"client_id":3,"transaction_identifier":"GPA.1",)"
        R"("receipt_data":"s3cret receipt","transaction_date":"2026-12-23T17:05:04Z",)"
        R"("receipt_signature":"s3cret signature","error_code":"ReceiptValidationError",)"
        R"("error_message":"No good"})");
  // Both numbers are within the limits and pass unchanged, unlike the 0 and 250 in the test of the
  // history below.
  check(service.FetchHistory(2, 5), "GET /transactions?page=2&per_page=5 ");
  // A receipt with a signature is sent as a pair of both. The next call has no signature, so its
  // receipt goes alone, as plain text under "receipts".
  check(service.Reclaim({purchase}),
        R"(POST /reclaim {"gameSku":"GOOGLE_PLAY","device":DEVICE,"clientId":3,)"
        R"("store":"google_play","receipt_pairs":[{"receipt_data":"s3cret receipt",)"
        R"("receipt_signature":"s3cret signature"}]})");
  check(service.Reclaim({{.Receipt = "s3cret"}}),
        R"(POST /reclaim {"gameSku":"GOOGLE_PLAY","device":DEVICE,"clientId":3,)"
        R"("store":"google_play","receipts":"s3cret"})");
  check(subscriptions.Fetch(true), "GET /subscriptions/getUserSubscriptions?active=True ");
  check(subscriptions.FetchIntroductoryPricing(),
        "GET /subscriptions/GOOGLE_PLAY/getSubscriptionIntroPriceEligible ");
  // A plain string selects the overload for a single receipt, whose path says ios whatever store
  // is set. The list in the next check goes to the path of the current store instead.
  check(subscriptions.Reclaim("s3cret"),
        R"(POST /subscriptions/ios/reclaim {"gameSku":"GOOGLE_PLAY","receipt":"s3cret",)"
        R"("device":DEVICE,"clientId":3})");
  check(subscriptions.Reclaim({purchase}),
        R"(POST /subscriptions/google_play/reclaim {"gameSku":"GOOGLE_PLAY",)"
        R"("receipts":[{"receipt_data":"s3cret receipt",)"
        R"("receipt_signature":"s3cret signature"}],"device":DEVICE,"clientId":3})");
  check(shop.FetchProducts({"x.a"}, "EUR", "fr_FR"),
        R"(POST /products {"product_ids":["x.a"],"locale":"fr_FR","currency":"EUR",)"
        R"("device":DEVICE})");
  // Fields that the product lacks are sent all the same, as empty texts and a zero price. XXX is
  // the ISO 4217 code for no currency.
  check(shop.FetchCatalogProducts({{.ProductId = "x.a"}}),
        R"(POST /products/google_play {"store_products":[{"name":"","description":"",)"
        R"("display_price":"","price_amount":0,"currency":"XXX","product_id":"x.a"}]})");
  // With a saved card, save_card is false even though saving was asked for, and the id goes out as
  // card_to_charge. The IntentId is not sent in this case.
  check(shop.Buy({.ProductId = "x.a",
                  .RequestId = "r1",
                  .Vendor = "STRIPE",
                  .Id = "s3cret",
                  .IntentId = "i",
                  .IsUsingSavedCard = true,
                  .ShouldSaveCard = true,
                  .Email = "a@b",
                  .Metadata = {{{"place", "lobby"}}}}),
        R"(POST /purchases {"product_id":"x.a","request_id":"r1","save_card":false,)"
        R"("vendor":"STRIPE","card_to_charge":"s3cret","receipt_email":"a@b",)"
        R"("metadata":{"place":"lobby"},"device":DEVICE,"client_id":3})");
  check(shop.FetchUnconsumed(), "GET /transactions/unconsumed?store=google_play ");
  check(shop.FetchUnconsumed("t"), "GET /transactions/unconsumed?store=google_play&token=t ");
  // The slash in the id must be escaped as %2f, or it would split the path into one more segment.
  // The flag puts the name of the store before the id; without it the path has the id alone.
  check(shop.Consume("a/b", true), "POST /transactions/unconsumed/google_play/a%2fb/consume {}");
  check(shop.Consume("a/b"), "POST /transactions/unconsumed/a%2fb/consume {}");
  check(shop.DeleteSavedCards({"s3cret"}), R"(POST /cards {"cards_to_delete":["s3cret"]})");
  check(shop.FetchConfig(), "GET /config?store=google_play ");
  check(shop.FetchCountry("EUR", "DEU"),
        R"(POST /getCountryOfPurchase {"currency":"EUR","country":"DEU"})");
  // An empty country is left out rather than sent as an empty text.
  check(shop.FetchCountry("EUR", ""), R"(POST /getCountryOfPurchase {"currency":"EUR"})");
}

// When the answer names no payer, the goods belong to whoever is signed in, given as the hash of
// that user.
TEST_F(PaymentsServiceTest, TellsWhoHasGotTheGoods) {
  constexpr auto Own = R"({"transaction":{"transaction_identifier":"GPA.1"}})";
  EXPECT_EQ(Validate(200, Own).SuccessValue().Payer, service.Client()->UserHash());
  // A payer in the request changes the path to transactions/for/u-1. The payer in the answer still
  // wins over it: the result says u-2. The transaction is also found under a key other than
  // "transaction".
  request.Payer = "u-1";
  const auto theirs =
      Validate(200, R"({"elsewhere":{"transaction_identifier":"GPA.1","payer":"u-2"}})");
  EXPECT_EQ(theirs.SuccessValue().Payer, "u-2");
  EXPECT_EQ(LastRequest().url, "https://services.example/iap/v3/transactions/for/u-1");
}

// Maps statuses to errors: 202 is still pending, 428 is an invalid transaction, and 404 counts as
// a network failure. A 200 whose transaction has no identifier is invalid too.
TEST_F(PaymentsServiceTest, TellsWhetherToAskAgain) {
  EXPECT_EQ(Validate(202, "{}").ErrorValue(), ValidationError::Pending);
  EXPECT_EQ(Validate(428, "{}").ErrorValue(), ValidationError::InvalidTransaction);
  EXPECT_EQ(Validate(200, R"({"transaction":{}})").ErrorValue(),
            ValidationError::InvalidTransaction);
  EXPECT_EQ(Validate(404, "{}").ErrorValue(), ValidationError::NetworkFailure);
  // What can't be read of the attributes is no reason to keep the player waiting.
  for (const char* attributes : {R"("[]")", R"("{")", "5", "{}"}) {
    const auto validated = Validate(200, R"({"transaction":{"transaction_identifier":"1",)"
                                         R"("customAttributes":)" +
                                             std::string(attributes) + "}}");
    ASSERT_TRUE(validated.IsSuccessful()) << attributes;
    EXPECT_EQ(validated.SuccessValue().RequestId, "");
  }
  // Without a session the result is NoUserAuth, although the prepared status is 200.
  client->SetSession(nullptr);
  EXPECT_EQ(Validate(200, "{}").ErrorValue(), ValidationError::NoUserAuth);
  EXPECT_EQ(service.Client()->UserHash(), "");
}

// With a request given, its fields stand before the error, so the body still ends with the code
// and the message.
TEST_F(PaymentsServiceTest, ReportsWhyAPurchaseFailed) {
  EXPECT_TRUE(service
                  .ReportFailure("x.a", PurchaseError::ReceiptValidationError, "No good", &purchase,
                                 &request)
                  .Result()
                  .IsSuccessful());
  EXPECT_EQ(LastRequest().url, "https://services.example/iap/v3/failed_transactions");
  // Falls back to an empty text and not to the body itself, so this test also fails if the report
  // is sent uncompressed.
  const auto body = Qdk::Services::Common::Gunzip(LastRequest().body, 10000);
  EXPECT_THAT(body.value_or(""), testing::EndsWith(R"("error_code":"ReceiptValidationError",)"
                                                   R"("error_message":"No good"})"));
}

TEST_F(PaymentsServiceTest, ListsEarlierPurchasesFromTheNewestOn) {
  // The second time is written with an offset: 02:30:00-01:00 is 03:30:00Z, later than 03:04:05Z,
  // so "2" comes first. Sorting the texts would get this wrong. The bare 5 is not an object and is
  // skipped.
  answer.body = R"({"transaction_history":[)"
                R"({"transaction_identifier":"1","occurred_at":"2026-01-02T03:04:05Z"},5,)"
                R"({"transaction_identifier":"2","occurred_at":"2026-01-02T02:30:00-01:00"}]})";
  EXPECT_THAT(service.FetchHistory(0, 250).Result().SuccessValue(),
              ElementsAre(Field(&PastPurchase::TransactionId, "2"),
                          Field(&PastPurchase::TransactionId, "1")));
  // Page 0 is raised to 1, and 250 per page is cut to 100.
  EXPECT_EQ(LastRequest().url, "https://services.example/iap/v3/transactions?page=1&per_page=100");
  client->SetSession(nullptr);
  EXPECT_FALSE(service.FetchHistory(0, 250).Result().IsSuccessful()) << "whose would they be?";
}

// A restored product needs its id, type and transaction. x.a lacks the transaction and x.c the
// type, so only x.b is returned.
TEST_F(PaymentsServiceTest, RestoresWhatIsNamedInFull) {
  answer.body = R"({"products":[{"product_id":"x.a","type":"durable"},)"
                R"({"product_id":"x.c","transaction_id":"GPA.3"},)"
                R"({"product_id":"x.b","type":"durable","transaction_id":"GPA.2"}]})";
  EXPECT_THAT(service.Reclaim({purchase}).Result().SuccessValue(),
              ElementsAre(Field(&RestoredPurchase::ProductId, "x.b")));
}

TEST_F(PaymentsServiceTest, MayBeOnThisMachine) {
  // A second service on the same client; its result is dropped, because only the address it asked
  // matters.
  PaymentsService(client, {.Environment = Environment::Local}, phone).FetchHistory();
  EXPECT_THAT(LastRequest().url, testing::StartsWith("https://127.0.0.1/iap/v3/transactions"));
}

TEST(PurchaseSettings, KnowTheAddressesOfEachEnvironment) {
  EXPECT_FALSE(PurchaseSettings{.GameVersion = "1.0.0"}.IsValid());
  // The extra parentheses keep the preprocessor from splitting the braces at the comma into two
  // macro arguments.
  EXPECT_TRUE((PurchaseSettings{.GameVersion = "1.0.0", .ClientSharedKey = "s3cret"}.IsValid()));
  struct Case {
    PurchaseSettings settings;
    const char* service;
    const char* catalog;
  };
  // Staging has a catalog folder of its own, while the Smoke and Dev environments share "smoke". A
  // slice of 3 changes only the name of the service, to iap-dev-3. A label follows the store after
  // a dash, as in AMAZON-L. Local ignores CatalogHost and reads from this machine.
  const Case cases[] = {
      {{}, "iap", "https://host/catalog/1/GOOGLE_PLAY.json"},
      {{.Environment = Environment::Staging, .Store = StoreKind::Amazon, .GameSkuLabel = "L"},
       "iap-staging",
       "https://host/staging/catalog/1/AMAZON-L.json"},
      {{.Environment = Environment::Smoke},
       "iap-smoke",
       "https://host/smoke/catalog/1/GOOGLE_PLAY.json"},
      {{.Environment = Environment::Smoke2},
       "iap-smoke-2",
       "https://host/smoke/catalog/1/GOOGLE_PLAY.json"},
      {{.Environment = Environment::Smoke3},
       "iap-smoke-3",
       "https://host/smoke/catalog/1/GOOGLE_PLAY.json"},
      {{.Environment = Environment::Smoke4},
       "iap-smoke-4",
       "https://host/smoke/catalog/1/GOOGLE_PLAY.json"},
      {{.Environment = Environment::Dev},
       "iap-dev",
       "https://host/smoke/catalog/1/GOOGLE_PLAY.json"},
      {{.Environment = Environment::Dev, .DevEnvironmentSlice = 3},
       "iap-dev-3",
       "https://host/smoke/catalog/1/GOOGLE_PLAY.json"},
      {{.Environment = Environment::Local},
       "iap",
       "https://127.0.0.1/iap/catalog/1/GOOGLE_PLAY.json"},
  };
  // Copied, because the cases are const and each still needs its app and host.
  for (Case one : cases) {
    one.settings.AppId = "1";
    one.settings.CatalogHost = "host";
    EXPECT_EQ(one.settings.ServiceName(), one.service);
    EXPECT_EQ(one.settings.CatalogUrl(), one.catalog);
  }
}

}  // namespace
}  // namespace Qorvel::Payments
