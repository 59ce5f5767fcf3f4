/*
 * Checks the catalogue from download to shop: parsing and its digest, repeated requests, merging
 * store prices, dropping duplicates, and keeping the items for the next launch. The tests of the
 * service share one fixture, which signs lists with a key and answers requests from a fake server.
 * The others build their objects directly, with a temporary folder or an in-memory store of
 * preferences behind them. Expected digests are computed while the test runs, so a list can be
 * changed without working out a new one by hand.
 */
#include <gmock/gmock.h>
#include <latch>

#include "core/json/json.h"
#include "core/json/record_json.h"
#include "core/values/crypto_util.h"
#include "engine/runtime/workers.h"
#include "engine/storage/files.h"
#include "engine/storage/temporary_folder.h"
#include "purchases/catalog/catalog_cache.h"
#include "purchases/catalog/catalog_service.h"
#include "purchases/catalog/items_on_sale.h"
#include "services/services_fixture.h"

namespace Qorvel::Payments {
namespace {

using Core::Util::Decimal;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::Pair;

constexpr auto SharedKey = "s3cret";

class CatalogTest : public Qdk::Services::ServicesFixture {
 protected:
  /// A file whose digest was made for the list as it is written in `covered`.
  static std::string File(const std::string& list, const std::string& covered,
                          const std::string& more = {}, const std::string& key = SharedKey) {
    namespace CryptoUtil = Core::Util::CryptoUtil;
    // `list` goes into the file as it stands while the digest is made from `covered`, so a test
    // can let the two differ. `more` follows the list inside the outer object and isn't covered by
    // the digest.
    return "{\"digest\":\"" +
           CryptoUtil::ToHexadecimal(CryptoUtil::ComputeHMACSHA256Hash(key, covered)) +
           "\",\"catalog\":" + list + more + "}";
  }

  const CatalogService service{
      web_client,
      {.AppId = "5000001", .CatalogHost = "shop.example", .ClientSharedKey = SharedKey}};
};

TEST_F(CatalogTest, TheDigestCoversTheListWrittenAnew) {
  const auto catalog = service.Parse(
      File(R"([ {"id": "a", "product_id": "x.a", "usd_amount": 1.0, "priority": 1e20,)"
           R"( "billing_period": {}, "name": "Münzen", "adjustments": {"Coins": 5000000000}} ])",
           R"([{"id":"a","product_id":"x.a","usd_amount":1,"priority":1E+20,)"
           R"("billing_period":{},"name":"M\u00fcnzen","adjustments":{"Coins":5000000000}}])",
           R"(, "generatedTimestamp": 1798027200)"));
  ASSERT_TRUE(catalog.IsSuccessful());
  // The timestamp stands beside the list, outside what the digest covers, and is read as seconds
  // since 1970.
  EXPECT_EQ(catalog.SuccessValue().Time, Engine::UtcTime(std::chrono::seconds(1798027200)));
  ASSERT_EQ(catalog.SuccessValue().Products.size(), 1);
  const CatalogProduct& product = catalog.SuccessValue().Products[0];
  // The list has only "id", so the code comes from the older name.
  EXPECT_EQ(product.ProductCode, "a");
  EXPECT_EQ(product.Name, "Münzen");
  // An empty object for the billing period counts as having none.
  EXPECT_FALSE(product.BillingPeriod);
  // Five billion doesn't fit in 32 bits, so this fails if amounts are ever narrowed to an `int`.
  EXPECT_THAT(product.Adjustments, ElementsAre(Pair("Coins", 5'000'000'000)));
}

TEST_F(CatalogTest, TellsWhyThereIsNoCatalog) {
  // Takes the error without asking whether there is one, so it is only for texts that must fail.
  const auto error = [&](const std::string& text) { return service.Parse(text).ErrorValue(); };
  const std::string list = R"([{"product_code":"a","product_id":"x.a","usd_amount":4.99}])";
  EXPECT_EQ(error(""), CatalogError::EmptyResponse);
  EXPECT_EQ(error("[]"), CatalogError::InvalidResponse);
  // A list without any digest is refused just like one with a wrong digest.
  EXPECT_EQ(error("{\"catalog\":" + list + "}"), CatalogError::InvalidDigest);
  // The digest was made for a price of 4.99, but the file says 0.99.
  EXPECT_EQ(error(File(R"([{"product_code":"a","product_id":"x.a","usd_amount":0.99}])", list)),
            CatalogError::InvalidDigest);
  EXPECT_EQ(CatalogService(web_client, {}).Parse(File(list, list, "", "")).ErrorValue(),
            CatalogError::InvalidDigest)
      << "without a key, anybody could sign";
  // The digest is right here, so the error comes from the empty list itself.
  EXPECT_EQ(error(File("[]", "[]")), CatalogError::NoProducts);
  // A product code must be a text: a number doesn't count, even if the product has an "id", which
  // is the older name of the code.
  const std::string no_code = R"([{"id":"a","product_code":5,"product_id":"x.a"}])";
  // `CatalogProduct::Members` reads "id" first and "product_code" later. `AsCode` turns the number
  // 5 into an empty text, which overwrites the "a", so the product isn't valid and none is left.
  EXPECT_EQ(error(File(no_code, no_code)), CatalogError::NoProducts);
  const std::string fortnight =
      R"([{"id":"a","product_id":"x.a","billing_period":{"unit_of_time":"Fortnight"}}])";
  // A unit that isn't known spoils the whole catalogue instead of only dropping its product.
  EXPECT_EQ(error(File(fortnight, fortnight)), CatalogError::InvalidResponse);
}

TEST_F(CatalogTest, IsAskedForFourTimesWhenTheServerIsInTrouble) {
  answer = {.status = 500, .error = "HTTP/1.1 500"};
  const auto catalog = service.Fetch();
  // The loop has to run long enough for the waits between the tries to pass.
  main.Run(Engine::Seconds{10});
  ASSERT_TRUE(catalog.IsDone());
  EXPECT_EQ(catalog.Result().ErrorValue(), CatalogError::RequestFailed);
  // The first request and three more, as the default `Catalog` retry settings begin with 3.
  EXPECT_EQ(http->Requests().size(), 4);
  EXPECT_EQ(LastRequest().url, "https://shop.example/catalog/5000001/GOOGLE_PLAY.json");
}

TEST(PurchasableItem, HasThePriceOfTheStoreOrInDollars) {
  const CatalogProduct product{.ProductCode = "a",
                               .ProductId = "x.a",
                               .Name = "Coins",
                               .UsdAmount = *Decimal::Parse("4.9"),
                               .Category = "shop",
                               .BillingPeriod = BillingPeriod{UnitOfTime::Month, 1, {}}};
  // Without a store product the price is the catalogue's: 4.9 is filled up to two decimals and
  // gets a dollar sign.
  const PurchasableItem unpriced(product);
  EXPECT_EQ(unpriced.Name, "Coins");
  EXPECT_EQ(unpriced.DisplayPrice, "$4.90");
  EXPECT_EQ(unpriced.Currency, "USD");

  const StoreProduct in_store{"x.a", "Münzen", "Viele", "5,49 €", "EUR", *Decimal::Parse("5.49")};
  const PurchasableItem item(product, &in_store);
  EXPECT_EQ(item.DisplayPrice, "5,49 €");
  EXPECT_EQ(item.PriceAmount, *Decimal::Parse("5.49"));

  const std::string json = ToJson(item);
  EXPECT_THAT(json, HasSubstr(R"("price_amount":5.49,"currency":"EUR")"));
  // The brace right after the duration shows that a missing introductory price isn't written at
  // all.
  EXPECT_THAT(json, HasSubstr(R"("billing_period":{"unit_of_time":"Month","duration":1})"));
  const auto read = Core::JsonUtil::Json::Deserialize(json);
  const auto again = FromObject<PurchasableItem>(*read.As<Core::JsonUtil::JsonObject>());
  EXPECT_EQ(again, item);
  // `==` leaves out the description, the category and the store's product, so these are compared
  // one by one.
  EXPECT_EQ(again.Description, "Viele");
  EXPECT_EQ(again.Category, "shop");
  EXPECT_EQ(again.StoreInfo, in_store);
  EXPECT_FALSE(again == unpriced);
}

// Units are read from a name in lower case as well as from a number: 1 is a week. The introductory
// price gives no duration, which is read as 0 and still leaves the period valid.
TEST(BillingPeriod, MayBeginAtAnotherPrice) {
  const auto period =
      FromJson<BillingPeriod>(R"({"unit_of_time":"month","duration":3,)"
                              R"("introductory_pricing":{"unit_of_time":1,"type":"free_trial"}})");
  ASSERT_TRUE(period);
  EXPECT_TRUE(period->IsValid());
  const IntroductoryPricing week{UnitOfTime::Week, 0, IntroductoryType::Free_Trial, {}};
  EXPECT_EQ(*period, (BillingPeriod{UnitOfTime::Month, 3, week}));
}

TEST(ItemsOnSale, HaveEachCodeAndEachProductOnce) {
  const Testing::SteppedLoop main;
  const Engine::TemporaryFolder folder;
  ItemsOnSale items(CatalogCache(KeptText::InFile(folder.Path() / "catalog.json")));
  // The second repeats the code of the first and the third repeats its product id, so only the
  // first and the last stay.
  const CatalogProduct products[] = {{.ProductCode = "a", .ProductId = "x.a"},
                                     {.ProductCode = "a", .ProductId = "x.b"},
                                     {.ProductCode = "b", .ProductId = "x.a"},
                                     {.ProductCode = "c", .ProductId = "x.c"}};
  items.Update({std::begin(products), std::end(products)}, {}, PurchasableItemsStatus::Successful);
  EXPECT_THAT(items.All(), ElementsAre(PurchasableItem(products[0]), PurchasableItem(products[3])));
  EXPECT_EQ(items.Time(), main.clock.UtcNow());
  // Nothing was saved and nothing came with the game, so `Load` leaves the items as they are.
  EXPECT_EQ(items.Load({}).at(0), "no_catalog");

  const Engine::UtcTime time(std::chrono::seconds(1798027200));
  // With nothing kept, the built-in catalogue is shown with its own time, not that of the clock.
  items.Load({{PurchasableItem(products[3])}, time});
  EXPECT_EQ(items.Time(), time);
  EXPECT_EQ(items.Status(), PurchasableItemsStatus::CatalogAndStoreProductsNotFetched);
}

TEST(CatalogCache, KeepsWhatWasOnSale) {
  // `Save` is asked for its result at once below, so the write must not be left to another thread.
  const Engine::Workers no_threads(0);
  const Engine::TemporaryFolder folder;
  // The folder "IAP" doesn't exist yet; saving has to create it.
  const auto file = folder.Path() / "IAP" / "cachedCatalog.json";
  const CatalogCache cache(KeptText::InFile(file));
  EXPECT_EQ(cache.Load().ErrorValue(), CatalogCacheError::NoCacheFound);

  const PurchasableItem item(CatalogProduct{.ProductCode = "a", .ProductId = "x.a"});
  const Engine::UtcTime time(std::chrono::seconds(1798027200));
  PurchasableItem without_id = item;
  without_id.ProductId.clear();
  PurchasableItem without_code = item;
  without_code.ProductCode.clear();
  // Items that lack an id or a code don't come back, and don't spoil the one that is complete.
  ASSERT_TRUE(cache.Save({{item, without_id, without_code}, time}).Result().IsSuccessful());
  EXPECT_THAT(cache.Load().SuccessValue().Items, ElementsAre(item));
  EXPECT_EQ(cache.Load().SuccessValue().Time, time);

  // The text can be read but isn't a kept catalogue, which is told apart from having no file.
  // `ReplaceFile` returns an error code, so false means that it worked.
  ASSERT_FALSE(Engine::ReplaceFile(file, R"({"catalog": []})"));
  EXPECT_EQ(cache.Load().ErrorValue(), CatalogCacheError::Unknown);

  Engine::KeyValueStore store;
  const auto preferences = std::make_shared<Core::Util::Preferences>(store);
  const auto text = KeptText::InPreferences(preferences, "IAPCatalogCache");
  EXPECT_FALSE(text->Read());
  ASSERT_TRUE(CatalogCache(text).Save({{item}, time}).Result().IsSuccessful());
  EXPECT_THAT(CatalogCache(text).Load().SuccessValue().Items, ElementsAre(item));
  EXPECT_TRUE(preferences->HasKey("IAPCatalogCache"));
}

// The only worker is held up by the latch, so the key can be there after `Save` only if the
// calling thread has set it. `end` is declared before `workers` and so outlives the task that
// waits for it.
TEST(ItemsOnSale, LeaveThePreferencesToTheMainThread) {
  std::latch end(1);
  Engine::Workers workers(1);
  workers.Run([&] { end.wait(); });
  Engine::KeyValueStore store;
  const auto preferences = std::make_shared<Core::Util::Preferences>(store);
  const ItemsOnSale items(CatalogCache(KeptText::InPreferences(preferences, "IAPCatalogCache")));
  items.Save();
  // This must not be an ASSERT: that would leave the test before the latch is counted down, with
  // the worker still waiting.
  EXPECT_TRUE(preferences->HasKey("IAPCatalogCache")) << "while the only worker is busy";
  end.count_down();
}

}  // namespace
}  // namespace Qorvel::Payments
