/*
 * Plays launches of a game against a simulated phone, store and web, and checks what is sold,
 * shown, credited and finished. A test builds a `Game` on the fixture, starts purchases and lets
 * time pass with `Run`; then it reads the results, the telemetry in `steps` and the store's
 * `book`. Trouble comes through shared hooks: `player` answers the store, `road` delays or alters
 * web answers, and `store->is_away` silences the store. A later launch finds what the one before
 * left on the phone, so that one must be out of scope first. `Purchase` refuses before
 * `Initialize`, but the fixture's `Buy` works without it. The buyer starts with 500 coins;
 * `glintara.coins1` adds 500 and `glintara.coins2` 3000.
 */
#include "purchases/in_app_purchaser.h"

#include "core/json/record_json.h"
#include "core/values/crypto_util.h"
#include "engine/storage/key_value_store.h"
#include "purchases/purchaser_fixture.h"

namespace Qorvel::Payments {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;
using testing::SizeIs;
using testing::StartsWith;

using InAppPurchaserTest = PurchaserFixture;

// The purchase passes the payments service, the store, the validation and the listener in this
// order. The validation credits the coins, 500 + 500 = 1000, and the fixture's listener then
// finishes the purchase, which uses it up in the store's book.
TEST_F(InAppPurchaserTest, SellsThingsOnce) {
  Game game(*this);
  game.purchaser->Initialize();
  game.Run(1s);
  ASSERT_THAT(game.purchaser->PurchasableItems(), SizeIs(9));
  const PurchasableItem coins = game.purchaser->PurchasableItems().front();
  EXPECT_EQ(coins.DisplayPrice, "€1.09");
  EXPECT_EQ(Core::ToText(coins.PriceAmount), "1.09");

  const auto bought = game.purchaser->Purchase(PurchaseRequest(coins, {{"place", "lobby"}}));
  game.Run(1s);
  ASSERT_TRUE(bought.IsDone());
  EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Completed);
  ASSERT_THAT(game.shown, SizeIs(1));
  EXPECT_EQ(game.shown[0].Item, coins);
  EXPECT_EQ(game.shown[0].Metadata, (JsonObject{{"place", "lobby"}}));
  EXPECT_THAT(game.shown[0].Receipt, testing::HasSubstr(game.shown[0].TransactionId));
  EXPECT_EQ(game.shown[0].Proof.GetString("receipt_signature"), Sign(game.shown[0].Receipt));
  EXPECT_EQ(Coins(), 1000);
  EXPECT_EQ(game.book->Entries().at(0).state, LocalStoreBook::Entry::State::Consumed);
  // What is kept for a purchase under way has to be gone once it is finished, so both maps are
  // empty again.
  EXPECT_EQ(Pending(), R"({"passthroughData":{},"associated":{}})");
  std::vector<std::string> sale;
  for (const std::string& step : steps) {
    if (step.starts_with("purchase ") || step.starts_with("finish")) {
      // Cuts a step after its second word, since the rest holds details such as the product. With
      // only two words, the inner search finds nothing and the step stays whole.
      sale.push_back(step.substr(0, step.find(' ', step.find(' ') + 1)));
    }
  }
  EXPECT_THAT(sale, ElementsAre("purchase initiated", "purchase initiated_detail",
                                "purchase store_purchase_started", "purchase purchase_callback",
                                "purchase validation_started", "purchase validation_success",
                                "purchase complete_queued", "purchase completed",
                                "finishPurchase initiated", "finishPurchase completed"));
}

// The results are read without a `Run` in between: a refusal has to be there at once and may not
// wait for the store. The refused calls must not spoil the `Initialize` that follows.
TEST_F(InAppPurchaserTest, DoesNothingBeforeItIsInitialized) {
  Game game(*this);
  const auto fetched = game.purchaser->FetchProducts();
  const auto bought = game.purchaser->Purchase(PurchaseRequest(Handful));
  const auto finished = game.purchaser->FinishTransaction("GPA.1");
  const auto restored = game.purchaser->RestorePurchases();
  const auto linked = game.purchaser->GetQStoreData("");
  EXPECT_EQ(fetched.Result().ErrorInfo()->Message(),
            "Unable to Fetch Products. InAppPurchaser was not initialized.");
  EXPECT_EQ(bought.Result().ErrorValue(), PurchaseError::NotInitialized);
  EXPECT_FALSE(finished.Result().IsSuccessful());
  EXPECT_FALSE(restored.Result().IsSuccessful());
  EXPECT_FALSE(linked.Result().IsSuccessful());
  const auto initialized = game.purchaser->Initialize();
  game.Run(1s);
  EXPECT_TRUE(initialized.Result().IsSuccessful());
}

TEST_F(InAppPurchaserTest, SellsNothingWithoutAProductOrAnId) {
  Game game(*this);
  game.purchaser->Initialize();
  game.Run(1s);
  // Opening the store leaves steps of its own. Without them, the list shows that a refused request
  // isn't even told to telemetry as initiated.
  steps.clear();
  PurchaseRequest without_id(Handful);
  // A request brings an id of its own, so it has to be taken away to get one without.
  without_id.RequestId.clear();
  for (const PurchaseRequest& request : {without_id, PurchaseRequest(std::string())}) {
    const auto refused = game.purchaser->Purchase(request);
    game.Run(1s);
    ASSERT_TRUE(refused.IsDone());
    EXPECT_FALSE(refused.Result().IsSuccessful());
  }
  EXPECT_THAT(steps, IsEmpty());
  EXPECT_EQ(Coins(), 500);
}

TEST_F(InAppPurchaserTest, KeepsOnSaleWhatTheStoreOrTheCatalogueLeaveOut) {
  const auto prices = [](const Game& game) {
    std::vector<std::string> texts;
    for (const auto& item : game.purchaser->PurchasableItems()) texts.push_back(item.DisplayPrice);
    texts.resize(3);
    return texts;
  };
  {
    Game game(*this);
    game.purchaser->Initialize();
    game.purchaser->FetchProducts();
    game.Run(1s);
    EXPECT_THAT(prices(game), ElementsAre("€1.09", "€5.49", "€10.99"));
  }
  // Only two of the nine products are left in the store's list, and both cost more than in the
  // launch before.
  price_list = "glintara.coins1 1.19 Handful of Coins\nglintara.coins3 11.99 Bag of Coins";
  Game game(*this);
  game.purchaser->Initialize();
  // No time has passed since the start, so these prices can only come from what the earlier launch
  // kept on the phone.
  EXPECT_THAT(prices(game), ElementsAre("€1.09", "€5.49", "€10.99"));
  const auto fetched = game.purchaser->FetchProducts();
  game.Run(1s);
  // The second product isn't in the list any more and keeps its old price, while its neighbours
  // get new ones. The 9 - 2 = 7 products that the store didn't name are reported as invalid, yet
  // they stay on sale.
  EXPECT_THAT(prices(game), ElementsAre("€1.19", "€5.49", "€11.99"));
  EXPECT_THAT(fetched.Result().SuccessValue().InvalidProductIds,
              AllOf(SizeIs(7), Contains("glintara.coins2")));

  game.purchaser->FetchProducts();  // asking by hand adds no second round
  game.Run(1s);

  // Five minutes later, a catalogue arrives in which somebody has changed a price.
  int changed = 0;
  // The earlier handler is copied into the new one before the assignment. If it were captured by
  // reference, the new handler would call itself without end.
  road.serve = [&, serve = road.serve](const HttpRequest& request) {
    auto response = serve(request);
    const auto price = response.body.find("0.99");
    if (price == std::string::npos) return response;
    // Makes 9.99 of 0.99 and leaves the rest of the answer alone, also the digest of the list,
    // which `CatalogWith` shows. The digest no longer fits.
    response.body[price] = '9';
    ++changed;
    return response;
  };
  // One second more than the five minutes between updates, so that exactly one round falls due. A
  // second timer, begun by the fetches by hand, would bring `changed` to 2.
  game.Run(301s);
  EXPECT_EQ(changed, 1);
  // The altered catalogue is refused as a whole, and the item keeps the price it had.
  EXPECT_EQ(Core::ToText(game.purchaser->PurchasableItems()[0].CatalogInfo->UsdAmount), "0.99");
}

// The one who waits is told `Pending` within 20 seconds, and nothing is credited yet. The approval
// comes later and reaches the listener without another call of the purchaser, not even `OnResume`.
TEST_F(InAppPurchaserTest, DeliversWhenSomebodyElseHasApproved) {
  player = [] { return LocalBilling::Answer::Ask; };
  Game game(*this);
  game.purchaser->Initialize();
  const auto bought = game.Buy(Handful);
  game.Run(20s);
  ASSERT_TRUE(bought.IsDone());
  EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Pending);
  EXPECT_EQ(Coins(), 500);
  game.Run(20s);
  EXPECT_EQ(Coins(), 1000);
  ASSERT_THAT(game.shown, SizeIs(1));
  EXPECT_EQ(game.shown[0].Item->ProductId, Handful);
}

TEST_F(InAppPurchaserTest, DeliversInAnotherLaunchWhatIsApprovedMeanwhile) {
  int launch = 0;
  int coins = 500;
  // The second time, the player sets the clock back.
  for (const auto time : {480h, -720h}) {
    player = [] { return LocalBilling::Answer::Ask; };
    {
      Game game(*this, ++launch);
      game.purchaser->Initialize();
      game.Buy(Handful);
      game.Run(2s);
    }
    // The clock jumps while no launch is alive: 480 hours are 20 days on, 720 are 30 days back.
    // The last launch thus plays about ten days before the first. What is kept of a request must
    // outlast both jumps, or the approved purchase would be lost.
    clock.SetUtcNow(clock.UtcNow() + time);
    Game game(*this, ++launch);
    game.purchaser->Initialize();
    game.Run(40s);
    EXPECT_THAT(game.shown, SizeIs(1));
    EXPECT_EQ(Coins(), coins += 500);
  }
}

TEST_F(InAppPurchaserTest, SellsTwoProductsAtOnceButNotOneTwice) {
  // Each web answer takes half a second, so the first purchase is surely still under way when the
  // third call asks for the same product.
  road.delay = [] { return 0.5s; };
  Game game(*this);
  const auto coins = game.Buy(Handful);
  const auto more = game.Buy("glintara.coins2");
  const auto again = game.Buy(Handful);
  game.Run(10s);
  EXPECT_EQ(coins.Result().SuccessValue(), PurchaseEnd::Completed);
  EXPECT_EQ(more.Result().SuccessValue(), PurchaseEnd::Completed);
  EXPECT_EQ(again.Result().ErrorValue(), PurchaseError::PurchaseAlreadyInProgress);
  // 500 + 500 + 3000: the refused call has cost and credited nothing.
  EXPECT_EQ(Coins(), 4000);
}

// The payments service is asked before the store, so an objection ends the purchase while no money
// has moved. The player's answer fails the test if the store gets as far as asking.
TEST_F(InAppPurchaserTest, NobodyPaysWhenThePaymentsServiceObjects) {
  std::string objection;
  road.serve = [&, serve = road.serve](const HttpRequest& request) -> HttpResponse {
    if (!request.url.ends_with("/initialize")) return serve(request);
    return {.status = 200, .body = "{\"" + objection + R"(":{"success":false}})"};
  };
  player = [] {
    ADD_FAILURE() << "the store asks for money";
    return LocalBilling::Answer::Pay;
  };
  Game game(*this);
  const auto buy = [&](const char* why) {
    objection = why;
    const auto refused = game.Buy(Handful);
    game.Run(1s);
    return refused.Result().ErrorValue();
  };
  // Both calls buy the same product in the same launch. The second one gets its own error and not
  // `PurchaseAlreadyInProgress`, so a refusal has to free the product.
  EXPECT_EQ(buy("screen_result"), PurchaseError::RiskScreenFailed);
  EXPECT_EQ(buy("auth_result"), PurchaseError::PrePurchaseAuthFailed);
}

TEST_F(InAppPurchaserTest, AsksThePaymentsServiceUntilItKnows) {
  std::vector<int> answers{202, 500, 202, 200};
  std::vector<double> times;
  // The handler outlives the first launch, so it reads the time through a pointer, which must be
  // set to each new launch before requests arrive.
  const Game* now = nullptr;
  road.serve = [&, serve = road.serve](const HttpRequest& request) -> HttpResponse {
    if (!request.url.ends_with("v3/transactions")) return serve(request);
    times.push_back(now->clock.RealTime().count());
    if (answers.empty()) return serve(request);
    const int status = answers.front();
    answers.erase(answers.begin());
    // Only a 200 is passed on to the service. With the other answers it never sees the receipt,
    // and nothing is credited until the fourth request.
    return status == 200 ? serve(request) : HttpResponse{.status = status, .body = "{}"};
  };
  {
    Game game(*this);
    now = &game;
    const auto bought = game.Buy(Handful);
    game.Run(1s);
    // The first 202 ends the wait of the caller, while the validation goes on without them.
    EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Pending);
    game.Run(20s);
    ASSERT_THAT(times, SizeIs(4));
    // Each pause is half as long again as the last one: 3, then 3 × 1.5 = 4.5, then 4.5 × 1.5 =
    // 6.75 seconds.
    EXPECT_NEAR(times[1] - times[0], 3, 0.2);
    EXPECT_NEAR(times[2] - times[1], 4.5, 0.2);
    EXPECT_NEAR(times[3] - times[2], 6.75, 0.2);
    EXPECT_THAT(game.shown, SizeIs(1));
    // Each 202 is told as pending and the 500 as a warning. The final 200 brings no news, since
    // the listener for completed purchases hears of it.
    EXPECT_THAT(game.news, ElementsAre("Pending glintara.coins1 soon", "Warning glintara.coins1",
                                       "Pending glintara.coins1 soon"));

    // Unlike 202 and 500, a 428 is final for this launch: the fifth request is the last one in a
    // whole minute, and the caller gets an error.
    answers = {428};
    const auto refused = game.Buy(Handful);
    game.Run(60s);
    EXPECT_EQ(refused.Result().ErrorValue(), PurchaseError::ReceiptValidationError);
    EXPECT_THAT(times, SizeIs(5));
    EXPECT_THAT(game.shown, SizeIs(1));
    EXPECT_EQ(Coins(), 1000);
  }
  Game next(*this, 2);
  now = &next;
  next.purchaser->Initialize();
  next.Run(1s);
  // The refused purchase isn't given up. The next launch has its receipt validated, shows it and
  // brings the coins from 1000 to 1500.
  EXPECT_THAT(next.shown, SizeIs(1));
  EXPECT_EQ(Coins(), 1500);
}

/// Fails whoever asks for its model at first.
class TroubledDevice final : public Core::Platform::DeviceInfoBase {
 public:
  // Counts its calls, so that one purchase meets an ordinary exception, then a cancellation, and
  // gets through at the third attempt. Neither may end the validation for good.
  std::string DeviceModel() const override {
    switch (++_asked) {
      case 1:
        throw std::runtime_error("No model");
      case 2:
        throw Engine::TaskCancelled();
      default:
        return "";
    }
  }

 private:
  mutable int _asked = 0;
};

TEST_F(InAppPurchaserTest, TriesAgainWhenTheTroubleIsInTheGame) {
  device = std::make_shared<TroubledDevice>();
  Game game(*this);
  std::vector<std::string> warnings;
  const auto hearing = game.purchaser->OnPurchaseNews(
      [&](const PurchaseNews& news) { warnings.push_back(news.ToString()); });
  game.Buy(Handful);
  game.Run(20s);
  EXPECT_THAT(game.shown, SizeIs(1));
  EXPECT_THAT(warnings, ElementsAre(EndsWith(", ErrorMessage: Exception during validation."),
                                    EndsWith(", ErrorMessage: Validation canceled.")));
  // Telemetry tells the two apart, as failed and canceled, although the purchase is tried again
  // after both.
  EXPECT_THAT(steps,
              testing::IsSupersetOf(
                  {StartsWith("save_transaction failed coins1.glintara No model"),
                   StartsWith("save_transaction canceled coins1.glintara validate_transaction")}));
}

TEST_F(InAppPurchaserTest, ShowsOnceWhatPlayersBuyForGood) {
  std::string kind;
  road.serve = [&kind, serve = road.serve](const HttpRequest& request) {
    HttpResponse response = serve(request);
    const std::string_view consumable = R"("type":"consumable")";
    const auto type = response.body.find(consumable);
    if (type != std::string::npos) {
      // Puts the kind of this launch in place of the first consumable type in an answer, so that
      // the service calls the purchase durable or a subscription.
      response.body.replace(type, consumable.size(), R"("type":")" + kind + '"');
    }
    return response;
  };
  for (int launch = 1; launch <= 6; ++launch) {
    kind = launch <= 3 ? "durable" : "subscription";
    Game game(*this, launch);
    game.purchaser->Initialize();
    if (launch == 1) game.Buy(Handful);
    if (launch == 4) game.Buy("glintara.coins2");
    game.Run(20s);
    // Purchases happen in launches 1 and 4, the ones with a remainder of 1. The two launches after
    // each find the product still owned in the store, and must not show it again.
    EXPECT_THAT(game.shown, SizeIs(launch % 3 == 1 ? 1 : 0)) << launch;
    EXPECT_THAT(game.news, IsEmpty());
    EXPECT_EQ(game.book->Entries()[0].state, LocalStoreBook::Entry::State::Owned);
  }
}

TEST_F(InAppPurchaserTest, ShowsASubscriptionToItsBuyerEachTimeItIsPaid) {
  const int other = AddPlayer();
  price_list += "\nglintara.club 5.49 Club\n";
  for (int launch = 1; launch <= 4; ++launch) {
    // Changing the number in the store's book, between launches, stands for another payment of the
    // same subscription. That is why launch 3 shows it again, and launch 4, with the same number,
    // doesn't.
    if (launch == 3) {  // the store has a new number for it
      std::error_code error;
      std::string book = Engine::ReadFile(phone.Path() / "book", error);
      ASSERT_TRUE(re2::RE2::Replace(&book, R"(GPA\.\S+)", "GPA.2"));
      ASSERT_FALSE(Engine::ReplaceFile(phone.Path() / "book", book));
    }
    Game game(*this, launch);
    game.purchaser->Initialize();
    if (launch == 1) game.Buy("glintara.club");
    game.Run(20s);
    // Checked before the other player signs in, so it counts what the buyer is shown: 1 in the odd
    // launches and 0 in the even ones.
    EXPECT_THAT(game.shown, SizeIs(launch % 2)) << launch;
    game.SignIn(other);
    game.Buy("glintara.club");  // in vain: the phone has it already
    game.Run(20s);
  }
}

/// A signed catalogue of one product.
std::string CatalogWith(const std::string& type) {
  namespace CryptoUtil = Core::Util::CryptoUtil;
  // The digest is made of exactly this text, and the same text goes into the catalogue. Another
  // space or order of fields in only one of them would make the two disagree.
  const std::string list =
      R"([{"product_code":"coins_1","product_id":"glintara.coins1","type":")" + type + "\"}]";
  return R"({"catalog":)" + list + R"(,"digest":")" +
         CryptoUtil::ToHexadecimal(CryptoUtil::ComputeHMACSHA256Hash(CatalogKey, list)) + "\"}";
}

TEST_F(InAppPurchaserTest, UsesUpNothingThatMayBeForGood) {
  std::string catalog;
  road.serve = [&, serve = road.serve](const HttpRequest& request) -> HttpResponse {
    if (request.url.find("/catalog/") != std::string::npos) return {.status = 200, .body = catalog};
    // The service still handles the receipt, but its answer is cut down to the identifier. No type
    // is left in it to tell whether the purchase may be used up.
    const HttpResponse response = serve(request);
    if (!request.url.ends_with("v3/transactions")) return response;
    return {.status = 200, .body = R"({"transaction":{"transaction_identifier":"GPA.1"}})"};
  };
  built_in_catalog = "";
  const auto launch = [&](int number, std::size_t shown, std::size_t unfinished) {
    Game game(*this, number);
    game.purchaser->Initialize();
    if (number == 1) game.Buy(Handful);
    game.Run(30s);
    EXPECT_THAT(game.shown, SizeIs(shown)) << number;
    // A purchase of unknown type is shown but counts as not finished: using it up could take away
    // something bought for good. Once the catalogue says durable, it is finished and stays owned.
    EXPECT_EQ(game.purchaser->GetDiagnosticInfo().PendingComplete, unfinished) << number;
    EXPECT_EQ(game.book->Entries()[0].state, LocalStoreBook::Entry::State::Owned) << number;
  };
  launch(1, 1, 1);  // nobody knows
  catalog = CatalogWith("durable");
  launch(2, 0, 0);
  // Without these files the phone no longer knows that the purchase was shown, while the store's
  // book still has it. So it is shown once more, and finished at once because its type is known.
  std::filesystem::remove_all(phone.Path() / "IAP");
  std::filesystem::remove(phone.Path() / "passthrough_data_repository.json");
  launch(3, 1, 0);  // installed anew
}

TEST_F(InAppPurchaserTest, ALateAnswerEndsOnlyItsOwnPurchase) {
  Engine::Seconds more = 0s;
  // Hands out the delay once and resets it, so that only the next request is slow and later ones
  // are answered at once.
  road.delay = [&] { return std::exchange(more, 0s); };
  Game game(*this);
  game.purchaser->Initialize();
  game.Run(1s);
  game.store->on_buy = [&](const auto&) { more = 620s; };
  const auto first = game.Buy(Handful);
  // The first purchase is given up after about 600 seconds, but its answer takes 620. It arrives
  // some ten seconds later, in the middle of the second purchase of the same product, and must not
  // be taken for the answer to that one.
  game.Run(610s);
  EXPECT_EQ(first.Result().SuccessValue(), PurchaseEnd::Pending);

  game.store->on_buy = {};
  player = [&] {
    game.store->is_away = true;
    return LocalBilling::Answer::Pay;
  };
  const auto second = game.Buy(Handful);
  game.Run(1s);
  game.store->is_away = false;
  game.Run(20s);
  EXPECT_EQ(second.Result().SuccessValue(), PurchaseEnd::Completed);
}

TEST_F(InAppPurchaserTest, ShowsOnceWhatIsPaidWhenItsRequestIsForgotten) {
  Engine::Seconds more = 0s;
  road.delay = [&] { return std::exchange(more, 0s); };
  Game game(*this);
  game.purchaser->Initialize();
  game.Run(1s);
  game.store->in_flight = {"glintara.coins2"};  // and nothing of what this player is about to pay
  game.store->on_buy = [&](const auto&) { more = 620s; };
  game.Buy(Handful);
  // Long enough for both the end of the wait, at about 600 seconds, and the slow answer at 620.
  // `OnResume` then gives the purchase another way to be told, and it must still be shown only
  // once.
  game.Run(700s);
  game.purchaser->OnResume();
  game.Run(60s);
  EXPECT_THAT(game.shown, SizeIs(1));
  EXPECT_EQ(game.book->Entries()[0].state, LocalStoreBook::Entry::State::Consumed);
}

TEST_F(InAppPurchaserTest, ShowsEachPurchaseOnceWhenTheStoreDoesNotHearOfIt) {
  const auto serve = road.serve;
  const auto buy_without_answer = [&](Game& game) {
    game.purchaser->Initialize();
    road.serve = [&](const HttpRequest& request) {
      // The store is there for the payment and falls silent when the receipt is sent. So the coins
      // are credited and the purchase is shown, but the store can't be told to use it up.
      game.store->is_away = request.url.ends_with("v3/transactions");
      return serve(request);
    };
    game.Buy(Handful);
    game.Run(20s);
    EXPECT_THAT(game.shown, SizeIs(1));
    EXPECT_EQ(game.book->Entries().back().state, LocalStoreBook::Entry::State::Owned);
    // The handler refers to a game that ends before the next launch, so it has to be replaced
    // here.
    road.serve = serve;
  };
  {
    Game game(*this);
    buy_without_answer(game);
    game.store->is_away = false;
    // The store still holds the last purchase as owned. It has to hear that this one is finished
    // before it can sell the product again.
    const auto again = game.Buy(Handful);
    game.Run(20s);
    EXPECT_EQ(again.Result().SuccessValue(), PurchaseEnd::Completed);
    EXPECT_THAT(game.shown, SizeIs(2));
    EXPECT_EQ(game.book->Entries()[0].state, LocalStoreBook::Entry::State::Consumed);
    EXPECT_EQ(Coins(), 1500);
  }
  {
    Game game(*this, 2);
    buy_without_answer(game);
  }
  Game next(*this, 3);
  next.purchaser->Initialize();
  next.Run(20s);
  // The purchase was shown in launch 2, so this launch only makes up for the finishing. Three
  // payments make 500 + 3 × 500 = 2000 coins.
  EXPECT_THAT(next.shown, IsEmpty());
  EXPECT_EQ(next.book->Entries().back().state, LocalStoreBook::Entry::State::Consumed);
  EXPECT_EQ(Coins(), 2000);
}

TEST_F(InAppPurchaserTest, TheGameMayFinishAPurchaseAgainWhenTheStoreHasNotHeardOfIt) {
  Game game(*this);
  std::string id;
  // Replaces the fixture's listener. The store goes away just before the first attempt to finish,
  // so that one can't succeed, and the id has to remain valid for the second.
  game.listening = game.purchaser->OnPurchaseCompleted([&](const CompletedPurchase& purchase) {
    game.store->is_away = true;
    game.purchaser->FinishTransaction(id = purchase.TransactionId);
  });
  game.Buy(Handful);
  game.Run(20s);
  game.store->is_away = false;
  const auto finished = game.purchaser->FinishTransaction(id);
  game.Run(1s);
  EXPECT_TRUE(finished.Result().IsSuccessful());
  EXPECT_EQ(game.book->Entries().back().state, LocalStoreBook::Entry::State::Consumed);
}

TEST_F(InAppPurchaserTest, RemembersWhatWasBought) {
  Game game(*this);
  game.Buy("glintara.coins2");
  game.Run(1s);
  game.listening.End();  // nobody finishes the next purchase, so the store still has it
  game.Buy(Handful);
  game.Run(1s);
  const auto history = game.purchaser->FetchTransactionHistory();
  const auto restored = game.purchaser->RestorePurchases();
  game.Run(1s);
  const std::vector<PastPurchase>& past = history.Result().SuccessValue();
  ASSERT_THAT(past, SizeIs(2));
  EXPECT_EQ(past[0].Time, clock.UtcNow());
  // The history comes from the payments service and has both purchases. The store gives back only
  // what it still holds, and the first one has been used up.
  ASSERT_THAT(restored.Result().SuccessValue(), SizeIs(1));
  EXPECT_EQ(restored.Result().SuccessValue()[0].ProductId, Handful);
  EXPECT_EQ(restored.Result().SuccessValue()[0].Type, "consumable");
}

TEST_F(InAppPurchaserTest, NobodyWaitsForALostAnswerOnceTheStoreTellsOfThePurchase) {
  Game game(*this);
  game.purchaser->Initialize();
  game.Run(1s);
  player = [&] {
    // The game's clock is now a minute behind the store's. The purchase has to be matched with the
    // waiting call nevertheless, and not taken for another one because of its time.
    game.clock.SetUtcNow(game.clock.UtcNow() - 60s);  // the store's clock is right
    game.store->is_away = true;
    return LocalBilling::Answer::Pay;
  };
  const auto bought = game.Buy(Handful);
  game.Run(5s);
  EXPECT_FALSE(bought.IsCompleted());
  game.store->is_away = false;
  game.purchaser->OnResume();
  game.Run(1s);
  EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Completed);
  EXPECT_THAT(game.shown, SizeIs(1));
  EXPECT_EQ(Coins(), 1000);
}

TEST_F(InAppPurchaserTest, GetsWhatIsPaidOnceTheTimeOfALostAnswerIsUp) {
  Game game(*this);
  game.purchaser->Initialize();
  game.Run(1s);
  player = [&game] {
    game.store->is_away = true;
    return LocalBilling::Answer::Pay;
  };
  const auto bought = game.Buy(Handful);
  game.Run(20s);
  game.store->is_away = false;
  // 20 + 590 = 610 seconds, just over the 600 that a caller waits. The listener gets the purchase
  // although the call itself ends as `Pending`, so the two must not be confused.
  game.Run(590s);
  EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Pending);
  EXPECT_THAT(game.shown, SizeIs(1));
}

TEST_F(InAppPurchaserTest, AsksNobodyAfterItsEnd) {
  int requests = 0;
  // With every request answered by 500, the purchase still gets as far as the validation: a
  // failing service doesn't refuse a sale, only an objection does.
  road.serve = [&](const HttpRequest&) -> HttpResponse {
    ++requests;
    return {.status = 500};
  };
  road.delay = [] { return 1s; };
  Game game(*this);
  game.purchaser->Initialize();
  game.purchaser->FetchProducts();
  const auto bought = game.Buy(Handful);
  game.Run(10s);
  EXPECT_THAT(steps.back(), StartsWith("purchase validation_started"));
  game.purchaser->Dispose();
  game.Run(10s);  // requests that are under way may end
  EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Pending);
  // Checks that there were requests before the end and starts the count anew, so that the zero
  // below speaks only of the time after `Dispose`.
  EXPECT_GT(std::exchange(requests, 0), 2);
  game.purchaser->FetchProducts();
  // Two rounds of the five-minute update would fall into this time, besides the fetch by hand and
  // the retries of the validation.
  game.Run(600s);
  EXPECT_EQ(requests, 0);
}

TEST_F(InAppPurchaserTest, ShowsNothingAfterItsEnd) {
  Game game(*this);
  road.serve = [&game, serve = road.serve](const HttpRequest& request) {
    // Ends the purchaser while its request is on the way. The service credits the coins, but the
    // answer must no longer reach a listener.
    if (request.url.ends_with("v3/transactions")) game.purchaser->Dispose();
    return serve(request);
  };
  game.Buy(Handful);
  game.Run(1s);
  EXPECT_EQ(Coins(), 1000) << "the answer comes too late";
  EXPECT_THAT(game.shown, IsEmpty());
}

TEST_F(InAppPurchaserTest, AnotherLaunchFindsWhatIsKept) {
  const auto older = phone.Path() / "purchase_requests.json";
  ASSERT_FALSE(Engine::ReplaceFile(older, "[]"));
  Game game(*this);
  EXPECT_FALSE(std::filesystem::exists(older)) << "it is taken over";

  Engine::KeyValueStore values;
  const auto preferences = std::make_shared<Core::Util::Preferences>(values);
  preferences->SetString("IAPPurchaseRequestsCache", "[]");
  // This purchaser has no folder, so the request cache, the data of purchases and the catalogue
  // all have to go through the preferences.
  game.purchaser = std::make_shared<InAppPurchaser>(
      InAppPurchaser::Parts{.Store = game.store,
                            .Payments = game.payments,
                            .Catalog = std::make_shared<CatalogService>(game.web, game.settings),
                            .Preferences = preferences},
      game.settings);
  EXPECT_FALSE(preferences->HasKey("IAPPurchaseRequestsCache"));
  game.Buy(Handful);
  game.Run(1s);
  EXPECT_THAT(preferences->GetString("passthrough_data_repository"), testing::HasSubstr(Handful));
  EXPECT_THAT(preferences->GetString("IAPCatalogCache"), testing::HasSubstr("glintara.coins2"));
}

TEST_F(InAppPurchaserTest, SaysWhyAPurchaseIsNotFinished) {
  Game game(*this);
  std::string id;
  game.listening = game.purchaser->OnPurchaseCompleted(
      [&](const CompletedPurchase& purchase) { id = purchase.TransactionId; });
  game.Buy(Handful);
  game.Run(1s);
  game.store->is_away = true;
  game.Buy("glintara.coins2");
  game.Run(620s);  // until it is opened again, in vain
  const auto finished = game.purchaser->FinishTransaction(id);
  // Finishing waits 15 seconds for the store, so 20 are enough to see it give up. The step names
  // the product in reverse, `coins1.glintara`, followed by the reason and the id.
  game.Run(20s);
  EXPECT_THAT(finished.Result().ErrorInfo()->Message(),
              StartsWith("Timed out after 15s waiting for store to initialize. Not finishing"));
  EXPECT_THAT(steps, Contains(StartsWith("finishPurchase failed coins1.glintara timeout " + id)));
}

TEST_F(InAppPurchaserTest, TellsWhoeverListensLater) {
  Game game(*this);
  game.listening.End();
  game.Buy(Handful);
  game.Run(1s);
  EXPECT_THAT(steps, testing::Not(Contains(StartsWith("purchase completed")))) << "nobody knows";
  std::vector<std::string> heard;
  const auto listen = [&](const CompletedPurchase& purchase) {
    heard.push_back(purchase.ProductId);
    // A listener that throws must not keep the other one, or later purchases, from being told.
    throw std::runtime_error("A listener's own trouble");
  };
  const auto one = game.purchaser->OnPurchaseCompleted(listen);
  const auto other = game.purchaser->OnPurchaseCompleted(listen);
  EXPECT_THAT(heard, IsEmpty());
  game.Run(0.1s);
  EXPECT_THAT(heard, ElementsAre(Handful, Handful));

  constexpr auto More = "glintara.coins2";
  game.Buy(More);
  game.Run(1s);
  // The first two entries are from the first round. The new purchase brings another round to both
  // listeners, in which the unfinished one comes again before the new one: 2 + 2 + 2.
  EXPECT_THAT(heard, ElementsAre(Handful, Handful, Handful, Handful, More, More))
      << "nobody has finished the first one";
}

TEST_F(InAppPurchaserTest, ItsListenersMayEndIt) {
  Game game(*this);
  game.listening.End();
  game.Buy(Handful);
  game.Buy("glintara.coins2");
  game.Run(1s);
  int heard = 0;
  const auto listening = game.purchaser->OnPurchaseCompleted([&](const auto&) {
    // The first round tells of two purchases. `SignIn` tells of them again, and the third call
    // drops the game's purchaser in the middle of that round. The round still has to reach its
    // end, hence 4.
    if (++heard > 2) game.purchaser.reset();
  });
  game.Run(0.1s);
  game.SignIn(Buyer);
  EXPECT_EQ(heard, 4);
}

TEST_F(InAppPurchaserTest, SellsAgainOnceTheStoreIsBack) {
  Game game(*this);
  game.store->is_away = true;
  game.purchaser->Initialize();
  const auto refused = game.Buy(Handful);
  game.Run(20s);
  ASSERT_TRUE(refused.IsDone());
  EXPECT_EQ(refused.Result().ErrorValue(), PurchaseError::NotInitialized);

  game.store->is_away = false;
  // The new purchase has to try to open the store itself. One second leaves no time to wait for a
  // later attempt.
  const auto bought = game.Buy(Handful);
  game.Run(1s);
  ASSERT_TRUE(bought.IsDone());
  EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Completed);
}

TEST_F(InAppPurchaserTest, WhoBuysOnceTheStoreIsBackNeedNotWait) {
  Game game(*this);
  game.purchaser->Initialize();
  game.Run(1s);
  game.store->is_away = true;
  // Makes the game ask the silent store, so that it notices the loss. The purchase two minutes
  // later must then not sit out the pause before the next attempt.
  game.purchaser->OnResume();
  game.Run(120s);
  game.store->is_away = false;
  const auto bought = game.Buy(Handful);
  game.Run(1s);
  EXPECT_TRUE(bought.IsCompleted());
}

TEST_F(InAppPurchaserTest, SellsAnotherOneOnceTheStoreIsBackAndHearsOfTheLast) {
  Game game(*this);
  // The store falls silent just as it is told to finish, so the first purchase is still unfinished
  // there. The second call has to settle that before it can sell the same product, and gets 500 +
  // 2 × 500 coins.
  game.store->on_finish = [&](const auto&) { game.store->is_away = true; };
  game.Buy(Handful);
  game.Run(2s);
  game.store->on_finish = {};
  game.store->is_away = false;
  const auto bought = game.Buy(Handful);
  game.Run(20s);
  ASSERT_TRUE(bought.IsDone());
  EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Completed);
  EXPECT_EQ(Coins(), 1500);
}

TEST_F(InAppPurchaserTest, WhoeverReturnsOftenWhileTheStoreIsSilentIsToldOnce) {
  Game game(*this);
  game.listening.End();  // so that the store still has it
  game.Buy(Handful);
  game.Run(1s);
  game.store->is_away = true;
  // Thirty returns, 20 seconds apart, ask a silent store for ten minutes. Their questions must not
  // pile up and all be answered at once when it is back.
  for (int i = 0; i < 30; ++i) {
    game.purchaser->OnResume();
    game.Run(20s);
  }
  game.store->is_away = false;
  // Drops the step of the original purchase, which would otherwise be counted below.
  steps.clear();
  game.Run(300s);
  EXPECT_EQ(std::ranges::count_if(
                steps, [](const auto& step) { return step.starts_with("purchase purchase_call"); }),
            1);
}

TEST_F(InAppPurchaserTest, NobodyWaitsForEverForASilentStore) {
  {
    Game game(*this);
    player = [&game] {
      game.store->is_away = true;
      return LocalBilling::Answer::Pay;
    };
    const auto bought = game.Buy(Handful);
    game.Run(601s);
    ASSERT_TRUE(bought.IsDone());
    EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Pending);
  }
  Game next(*this, 2);
  next.purchaser->Initialize();
  // Just long enough to open the store, but not to hear what the player owns. An opened store must
  // therefore not count as one that has told everything: the paid purchase is found only when it
  // is asked again.
  next.Run(0.05s);
  EXPECT_TRUE(next.purchaser->GetDiagnosticInfo().IsStoreInitialized);
  next.store->is_away = true;  // before it can tell what the player owns
  next.Run(120s);
  next.store->is_away = false;
  next.Run(60s);
  EXPECT_THAT(next.shown, SizeIs(1));
  EXPECT_EQ(Coins(), 1000);
}

}  // namespace
}  // namespace Qorvel::Payments
