/*
 * Plays purchases, subscriptions and shop links through a `Game` built on the fixture. The usual
 * course is to start a task, run the game for some seconds and then read the result, which isn't
 * there before. The kind of store and the price list are set before the Game is made. A second
 * Game in the same test finds what the first has left in the fixture, which is how restarts and
 * new phones are tried. Tests replace `road.serve` to give answers of their own.
 */
#include "purchases/web_shop.h"

#include "purchases/purchaser_fixture.h"

namespace Qorvel::Payments {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Key;
using testing::SizeIs;

using PaymentsTest = PurchaserFixture;

TEST_F(PaymentsTest, ASubscriptionRunsFromItsBeginningToItsEnd) {
  price_list += "\nglintara.club 5.49 Club\n";
  Game game(*this);
  game.purchaser->Initialize();
  PurchasableItem club;
  club.ProductCode = club.ProductId = "glintara.club";
  club.Subscription = true;
  const auto& subscriptions = game.purchaser->Subscriptions();
  // Each call sends a new request, so it shows the state at that moment and not an earlier answer.
  const auto now = [&](bool active) {
    const auto fetching = subscriptions.Fetch(active);
    game.Run(1s);
    return fetching.Result().SuccessValue();
  };
  EXPECT_THAT(now(false), IsEmpty());

  const auto bought = game.purchaser->Purchase(PurchaseRequest(club));
  game.Run(1s);
  EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Completed);
  ASSERT_THAT(now(true), Contains(Key("glintara.club")));
  // The comparison is exact, so `clock` has to stand still between the purchase and this line; the
  // test moves it only with Advance.
  EXPECT_EQ(now(true)["glintara.club"].ExpiresAt - clock.UtcNow(), 7 * 24h);
  game.purchaser->FetchIntroductoryPricing();
  game.Run(1s);
  // The default is true, so this passes only if the entry is there and says false.
  EXPECT_FALSE(
      game.purchaser->SubscriptionIntroductoryPricingEligibility().GetBool("glintara.club", true))
      << "who has had it once pays in full";

  // The first term still runs, so the second purchase ends as Pending and not as Completed.
  const auto again = game.purchaser->Purchase(PurchaseRequest(club));
  game.Run(1s);
  EXPECT_EQ(again.Result().SuccessValue(), PurchaseEnd::Pending) << "nobody pays for it twice";

  // Eight days are one more than the term of seven: the subscription leaves the active ones but
  // stays among all that the player has had.
  clock.Advance(8 * 24h);
  EXPECT_THAT(now(true), IsEmpty());
  EXPECT_THAT(now(false), SizeIs(1));
  // Once the term is over the same product can be bought again, also from a new game.
  Game next(*this, 2);
  next.purchaser->Initialize();
  const auto renewed = next.purchaser->Purchase(PurchaseRequest(club));
  next.Run(1s);
  EXPECT_EQ(renewed.Result().SuccessValue(), PurchaseEnd::Completed);
}

TEST_F(PaymentsTest, SubscriptionsComeAlongToANewPhone) {
  price_list = "glintara.club 5.49 Club";
  {
    // This game ends with the block, so the next one knows only what the fixture has kept.
    Game game(*this);
    game.Buy("glintara.club");
    game.Run(1s);
  }
  // The file outlasts the first game. Without it, restoring has to manage with what the store and
  // the services know.
  std::filesystem::remove(phone.Path() / "passthrough_data_repository.json");
  Game game(*this, 2);
  game.purchaser->Initialize();
  const auto restored = game.purchaser->RestorePurchases();
  game.Run(1s);
  EXPECT_THAT(restored.Result().SuccessValue(),
              testing::ElementsAre(testing::Field(&RestoredPurchase::ProductId, "glintara.club")));
  EXPECT_EQ(Coins(), 1500) << "booked once";

  auto receipts = game.store->FetchReceipts().Result().SuccessValue();
  ASSERT_THAT(receipts, SizeIs(1));
  const auto& subscriptions = game.purchaser->Subscriptions();
  // Three tasks are started before the game runs once, so they are under way together.
  const auto running = subscriptions.Fetch(true);
  const auto reclaimed = subscriptions.Reclaim(receipts);
  // One more space is enough to make the receipt another one. The first Reclaim got the list by
  // reference, so it must have read it before this line, or it would fail as well.
  receipts[0].Receipt += ' ';
  const auto forged = subscriptions.Reclaim(receipts);
  game.Run(1s);
  const SubscriptionInfo club = running.Result().SuccessValue().at("glintara.club");
  EXPECT_EQ(club.ExpiresAt - club.StartedAt, std::chrono::days(7));
  EXPECT_EQ(club.CreatedAt, club.StartedAt);
  EXPECT_TRUE(reclaimed.Result().IsSuccessful());
  EXPECT_FALSE(forged.Result().IsSuccessful());
}

TEST_F(PaymentsTest, TheShopOnTheWebDeliversOnce) {
  store = StoreKind::DirectPay;
  Game game(*this);
  const WebShop& shop = game.purchaser->WebShop();
  // Returns a copy of the result, so it outlives a task that is only a temporary in the call.
  const auto wait = [&](const auto& task) {
    game.Run(1s);
    return task.Result();
  };
  const WebPurchase coins{.ProductId = Handful,
                          .RequestId = "r1",
                          .Vendor = "STRIPE",
                          .Id = "s3cret",
                          .ShouldSaveCard = true};
  // The same purchase is refused first and goes through once the simulator is on, so the refusal
  // is due to the payment and not to its fields.
  EXPECT_FALSE(wait(shop.Buy(coins)).IsSuccessful()) << "nobody has paid";
  services.Steer({"simulator", "on"});
  const auto bought = wait(shop.Buy(coins));
  EXPECT_EQ(bought.SuccessValue().StatusCode, 200);
  // Buy hands on the text of the answer as the message, here an empty object.
  EXPECT_EQ(wait(shop.Buy({.ProductId = "unknown"})).ErrorInfo()->Message(), "{}");
  const auto left = wait(shop.FetchUnconsumed()).SuccessValue();
  ASSERT_THAT(left, SizeIs(1));
  EXPECT_EQ(left[0].ProductId, Handful);
  // Tries both forms of the path, with the store and without. The second call finds the
  // transaction consumed already, which is a 422.
  EXPECT_EQ(wait(shop.Consume(left[0].TransactionId, true)), ConsumeResult::Successful);
  EXPECT_EQ(wait(shop.Consume(left[0].TransactionId)), ConsumeResult::BadRequest);
  EXPECT_EQ(Coins(), 1000);
  EXPECT_THAT(wait(shop.FetchUnconsumed()).SuccessValue(), IsEmpty());

  // Without ids this only lists the cards. The one card comes from the purchase above, which asked
  // to save it, and goes when its id is named.
  EXPECT_THAT(wait(shop.DeleteSavedCards({})).SuccessValue(), SizeIs(1));
  EXPECT_THAT(wait(shop.DeleteSavedCards({"s3cret"})).SuccessValue(), IsEmpty());
  EXPECT_EQ(wait(shop.FetchConfig()).SuccessValue().GetString("store"), "direct_pay");
  const StoreProduct handful{.ProductId = Handful};
  // Two products are asked about, but only one has a valid entry in the catalogue.
  EXPECT_THAT(
      wait(shop.FetchCatalogProducts({handful, {.ProductId = "other"}})).SuccessValue().Products,
      SizeIs(1));

  // From here on every request gets this one answer. Its transaction has no id and its country no
  // currency, which tries the two cases below.
  road.serve = [](const HttpRequest&) -> HttpResponse {
    return {.status = 200, .body = R"({"transactions":[{"product_id":"a"}],"country":"DEU"})"};
  };
  EXPECT_THAT(wait(shop.FetchUnconsumed()).SuccessValue(), IsEmpty()) << "nobody could consume it";
  EXPECT_EQ(wait(shop.FetchCountry("EUR", "")).SuccessValue().Currency, "EUR");
}

TEST_F(PaymentsTest, ALinkLeadsToTheShopOnTheWeb) {
  store = StoreKind::Amazon;
  Game game(*this);
  game.purchaser->Initialize();
  const auto asked = game.purchaser->GetQStoreData("https://game.example/?qx=a%20b&duuid=7");
  const auto refused = game.purchaser->UpdateWebCurrency("EUR");
  game.Run(2s);
  const QStoreData data = asked.Result().SuccessValue();
  EXPECT_EQ(data.Place.Country, "USA");
  // Link may put a currency between this part and the next, which is why they are checked
  // separately.
  EXPECT_THAT(data.Link, HasSubstr("https://shop.example/5000001?player_id=3001000&locale=en_US"));
  // `a%20b` from the deep link is decoded and encoded anew, hence the plus sign. The check stops
  // before the token's value.
  EXPECT_THAT(data.Link, HasSubstr("&country_of_purchase=USA&qx=a+b&duuid=7&token="));
  EXPECT_EQ(
      refused.Result().ErrorInfo()->Message(),
      "Unable to update the Locale for Mobile Stores. code=iap_update_web_currency_unsupported");
}

TEST_F(PaymentsTest, ThePricesOfTheStoreAreEnoughForALink) {
  {
    Game game(*this);
    game.purchaser->Initialize();
    game.purchaser->FetchProducts();
    game.Run(1s);
  }
  // The old function is captured by value before it is replaced, so other requests are still
  // answered as before. Calling `road.serve` inside instead would call this lambda again without
  // end.
  road.serve = [serve = road.serve](const HttpRequest& request) -> HttpResponse {
    if (request.url.find("/catalog/") != std::string::npos) return {.status = 500};
    return serve(request);
  };
  Game game(*this, 2);
  game.purchaser->Initialize();
  const auto asked = game.purchaser->GetQStoreData("");
  game.Run(20s);
  // The items count as loaded although each request to the catalogue got a 500.
  EXPECT_EQ(game.purchaser->Items().Status(), PurchasableItemsStatus::Successful);
  EXPECT_EQ(asked.Result().SuccessValue().Place.Currency, "EUR");
}

TEST_F(PaymentsTest, SomeStoresKnowTheCountryThemselves) {
  const auto country = [this](const char* kind) {
    // Set before the Game is made, so each call tries a store of its own.
    store = kind;
    Game game(*this);
    game.purchaser->Initialize();
    const auto asked = game.purchaser->GetQStoreData("");
    game.Run(2s);
    EXPECT_EQ(asked.Result().SuccessValue().Link, "") << "nobody has asked for one";
    return asked.Result().SuccessValue().Place.Country;
  };
  EXPECT_EQ(country(StoreKind::Apple), "DEU");
  // Checked between the two calls, so it speaks for the Apple game alone: its country came without
  // asking the service.
  EXPECT_THAT(services.Requests("/iap/v3/getCountryOfPurchase"), IsEmpty());
  EXPECT_EQ(country(StoreKind::GooglePlay), "USA");
}

TEST_F(PaymentsTest, ThereIsNoLinkWithoutAStoreThatHelps) {
  const auto why = [](Game& game) {
    game.purchaser->Initialize();
    const auto asked = game.purchaser->GetQStoreData("");
    // Longer than the 15 seconds of the timeout, so that the error is there when it is read.
    game.Run(20s);
    return asked.Result().ErrorInfo()->Message();
  };
  {
    Game game(*this);
    // Has to be set before `why` initializes the purchaser, which then waits for the store in
    // vain.
    game.store->is_away = true;
    EXPECT_EQ(why(game),
              "Timed out after 15s waiting for store to initialize. "
              "code=get_qstore_data_store_init_timed_out");
  }
  store = StoreKind::Simulator;
  Game game(*this);
  EXPECT_THAT(why(game), HasSubstr("only supported by"));
}

TEST_F(PaymentsTest, PagesOfTheWebNameTheirMoney) {
  store = StoreKind::DirectPay;
  Game game(*this);
  game.purchaser->Initialize();
  const auto updated = game.purchaser->UpdateWebCurrency("EUR");
  game.Run(1s);
  EXPECT_TRUE(updated.Result().IsSuccessful());
  game.purchaser->UpdateWebCountry("DE");
  EXPECT_FALSE(game.purchaser->GetDiagnosticInfo().IsActiveStoreMobile);
  const WebPlace& place = game.purchaser->Web();
  // One comparison covers three fields: the currency and the country have changed, and the locale
  // has stayed as it was.
  EXPECT_EQ(place.Currency + ' ' + place.Locale + ' ' + place.Country, "EUR en_US DE");
  game.Buy(Handful);
  game.Run(1s);
  // Looks for the two fields side by side, so their order in the body matters to this test.
  EXPECT_THAT(services.Requests("/iap/v3/transactions/initialize"),
              Contains(HasSubstr(R"("locale":"en_US","localized_currency":"EUR")")));
}

}  // namespace
}  // namespace Qorvel::Payments
