/*
 * Plays whole purchases against several kinds of store and checks what the player gets, what the
 * game shows and what is left on the phone. A test picks `store` before it makes a `Game`, and
 * steers the outcome through `player`, `simulation` or `road`. Results are there only after `Run`
 * has given the game time. A test that makes a second game on the same fixture, with another
 * launch number, finds the requests and sales that the first one left behind. The balance begins
 * at 500, and a `Handful` adds 500.
 */
#include "purchases/purchaser_fixture.h"

namespace Qorvel::Payments {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

using StoreKindsTest = PurchaserFixture;

TEST_F(StoreKindsTest, TheSimulatedStorePlaysEveryOutcome) {
  using enum SimulatorPurchaseStatus;
  store = StoreKind::Simulator;
  // The column `end` holds either a `PurchaseEnd` or a `PurchaseError` as text, so that one table
  // can describe successes and failures alike.
  const struct {
    SimulatorPurchaseStatus status;
    const char* end;
    std::vector<std::string> news;
  } cases[] = {{Success, "Completed", {}},
               {Failed, "PurchaseError", {"Failed glintara.coins1"}},
               {Cancelled, "Cancelled", {"Cancelled glintara.coins1"}},
               {PurchaseWarning, "Pending", {"Warning glintara.coins1"}},
               {PurchasePendingApproval, "Pending", {"PendingApproval glintara.coins1"}},
               {Unknown, "Pending", {}}};
  // Without this, a purchase in the simulated store ends with a refused receipt, as the next test
  // shows.
  services.Steer({"simulator", "on"});
  for (int launch = 0; const auto& [status, end, news] : cases) {
    simulation = [status] { return SimulatorPurchaseConfig{.Status = status}; };
    // Every status gets its own launch, from 1 to 6, and a game whose news and shown purchases
    // begin empty.
    Game game(*this, ++launch);
    game.purchaser->Initialize();
    const auto bought = game.Buy(Handful);
    game.Run(1s);
    ASSERT_TRUE(bought.IsDone());
    const PurchaseResult& result = bought.Result();
    EXPECT_EQ(result.IsSuccessful() ? Core::ToText(result.SuccessValue())
                                    : Core::ToText(result.ErrorValue()),
              end);
    EXPECT_EQ(game.news, news);
    EXPECT_THAT(game.shown, SizeIs(status == Success ? 1 : 0));
  }
  // Of the six purchases only the one with `Success` pays, so 500 + 500 = 1000. The three that end
  // as `Pending` add nothing.
  EXPECT_EQ(Coins(), 1000);
}

TEST_F(StoreKindsTest, NobodyGetsAnythingByPretendingToHavePaid) {
  store = StoreKind::Simulator;
  Game game(*this);
  // The simulator isn't switched on here. The store does sell, but the check of the receipt fails,
  // so the balance stays at 500.
  const auto refused = game.Buy(Handful);
  game.Run(1s);
  EXPECT_EQ(refused.Result().ErrorValue(), PurchaseError::ReceiptValidationError);
  EXPECT_EQ(Coins(), 500);
}

TEST_F(StoreKindsTest, TheSimulatedStoreLosesRequestsAndMakesPlayersWait) {
  store = StoreKind::Simulator;
  services.Steer({"simulator", "on"});
  simulation = [] { return SimulatorPurchaseConfig{.DropMetadata = true, .DelayDuration = 60s}; };
  Game game(*this);
  game.purchaser->Initialize();
  game.purchaser->FetchProducts();
  game.Run(1s);
  EXPECT_EQ(game.purchaser->Items().Find(Handful)->DisplayPrice, "$0.99");
  const auto bought = game.Buy(Handful);
  game.Run(10s);
  // The sale needs 60 s and only 10 s have run, so the purchase answers `Pending` instead of
  // keeping the caller waiting.
  EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Pending);
  EXPECT_EQ(Coins(), 500);
  // 61 s alone are more than the delay of 60 s. The run after it gives the purchaser time to
  // notice the sale.
  clock.Advance(61s);
  game.Run(20s);
  ASSERT_THAT(game.shown, SizeIs(1));
  // The dropped metadata is what would lead from the sale to its request. Without it the coins
  // still arrive, but the shown purchase has no item.
  EXPECT_FALSE(game.shown[0].Item);
  EXPECT_EQ(Coins(), 1000);
}

/// In an earlier launch, the player has paid for something that the service doesn't book at once,
/// and the game has forgotten who has asked for it. Now they buy the same again.
class ForgottenPurchaseTest : public StoreKindsTest {
 protected:
  ForgottenPurchaseTest() {
    store = StoreKind::Simulator;
    services.Steer({"simulator", "on"});
    // The capture copies the old handler before the new one takes its place. If the lambda called
    // `road.serve` instead, it would call itself without end.
    road.serve = [this, serve = road.serve](const HttpRequest& request) -> HttpResponse {
      // The URL is compared first, so only requests about transactions use up an answer. With
      // `answers` at 1, the first one brings it to 0 and is served, and the second brings it to -1
      // and gets a 500.
      if (request.url.ends_with("v3/transactions") && --answers < 0) return {.status = 500};
      return serve(request);
    };
  }

  /// The store's answer takes `more` time. The payments service gives only so many answers.
  std::unique_ptr<Game> BuyAgain(Engine::Seconds more, int first_answers) {
    // With no answers left, the first launch can't book its sale, and the dropped metadata hides
    // who has asked for it. Both together make the purchase a forgotten one.
    answers = 0;
    road.delay = [] { return 0s; };
    simulation = [] { return SimulatorPurchaseConfig{.DropMetadata = true}; };
    {
      // The block ends this launch before the next begins, so that the second game knows only what
      // has been kept.
      Game game(*this, ++_launch);
      game.Buy(Handful);
      game.Run(1s);
    }
    clock.Advance(60s);
    answers = first_answers;
    simulation = [] { return SimulatorPurchaseConfig(); };
    // The extra time is used up by the first call after the purchase. With `more` at 1.2 s, that
    // call gives 1.5 s and the one after it 0.3 s again.
    road.delay = [this] { return 0.3s + std::exchange(_more, 0s); };
    auto game = std::make_unique<Game>(*this, ++_launch);
    game->store->on_buy = [this, more](const std::string&) { _more = more; };
    // The task is kept in the fixture, because the caller gets only the game and still wants to
    // read how the purchase ended.
    bought = game->Buy(Handful);
    game->Run(10s);
    return game;
  }

  int answers = 0;
  // Holds a cancelled task until `BuyAgain` puts the second purchase here.
  Task<PurchaseResult> bought = Task<PurchaseResult>::Cancelled();

 private:
  int _launch = 0;
  // Set when the store is asked to sell, and set back to zero by the next call of `road.delay`.
  Engine::Seconds _more = 0s;
};

TEST_F(ForgottenPurchaseTest, BothAreShown) {
  // One step is as long as the usual delay of the road. The new purchase is thus held up a little
  // longer each time, and meets the older sale at different moments of its handling.
  for (Engine::Seconds more = 0s; more < 3s; more += 0.3s) {
    const int before = Coins();
    const auto game = BuyAgain(more, 100);
    game->Run(10s);
    // The balance grows from round to round, so only the difference counts: two purchases of 500
    // each make 1000.
    EXPECT_EQ(Coins() - before, 1000) << more.count();
    EXPECT_THAT(game->shown, SizeIs(2)) << more.count();
    EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Completed) << more.count();
    // Both lists are empty, so neither purchase leaves a request behind that a later sale could be
    // matched with by mistake.
    EXPECT_EQ(Pending(), R"({"passthroughData":{},"associated":{}})") << more.count();
    clock.Advance(60s);
  }
}

TEST_F(ForgottenPurchaseTest, NobodyElseGetsEitherOfThem) {
  const int other = AddPlayer();
  for (Engine::Seconds more = 0s; more < 3s; more += 0.3s) {
    const int before = Coins();
    // The second launch gets a single answer about transactions, which isn't enough for two sales.
    // What is left must wait for the sign-ins below.
    const auto game = BuyAgain(more, 1);
    answers = 100;
    // The other player signs in first. If an open sale went to whoever is there, they would get it
    // and have more than 500.
    for (const int player : {other, Buyer}) {
      game->SignIn(player);
      game->Run(30s);
    }
    EXPECT_EQ(Coins() - before, 1000) << more.count();
    EXPECT_EQ(Coins(other), 500) << more.count();
    clock.Advance(60s);
  }
}

TEST_F(StoreKindsTest, TheSimulatedStoreMayEndBeforeThePaymentsServiceAnswers) {
  road.delay = [] { return 1s; };
  Game game(*this);
  // Nothing here holds the store after this statement, while the answer of the service takes at
  // least 1 s. The fetch has to finish without help from the caller.
  const auto fetching = std::make_shared<SimulationStore>(
                            [shop = WebShop(game.payments->Client())](auto ids) {
                              return shop.FetchProducts(std::move(ids));
                            },
                            SimulatorStoreController(), KeptText::InFile(phone.Path() / "s.json"))
                            ->FetchProducts({Handful});
  game.Run(5s);
  EXPECT_THAT(fetching.Result().SuccessValue(), SizeIs(1));
}

TEST_F(StoreKindsTest, TheSimulatedStoreMayHaveSoldSomethingInAnEarlierLaunch) {
  for (const bool has_sold : {true, false}) {
    SimulatorStoreController controller;
    // Left as it is by default, the controller brings back no earlier sale, which the second round
    // checks.
    if (has_sold) controller.OnUnconsumed = SimulatorStoreController::Succeed;
    const auto simulated = std::make_shared<SimulationStore>(
        [](const auto& ids) {
          return Store::Products::Done(std::vector<StoreProduct>{{.ProductId = ids.front()}});
        },
        controller, KeptText::InFile(phone.Path() / "s.json"));
    std::vector<std::string> heard;
    const auto listening =
        simulated->OnSale([&](const Sale& sale) { heard.push_back(sale.Purchase.ProductId); });
    simulated->FetchProducts({Handful});
    // The second fetch shows that an earlier sale is told once, and not again with every list of
    // products.
    simulated->FetchProducts({Handful});
    EXPECT_THAT(heard, SizeIs(has_sold ? 1 : 0));
  }
}

TEST_F(StoreKindsTest, TheSecondStoreSellsAndItsReceiptsAreChecked) {
  store = StoreKind::Amazon;
  Game game(*this);
  game.purchaser->Initialize();
  game.purchaser->FetchProducts();
  game.Run(1s);
  const PurchasableItem& coins = *game.purchaser->Items().FindByCode("coins_1");
  EXPECT_EQ(coins.DisplayPrice, "€1.09");
  // This store gives its prices as texts without a currency, so the code stays at "XXX", which
  // stands for no currency.
  EXPECT_EQ(coins.Currency, "XXX");
  player = [] { return LocalBilling::Answer::Ask; };
  const auto bought = game.Buy(Handful);
  game.Run(1s);
  EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Pending);
  // The first purchase still waits for approval. Buying the same again joins it, so that later one
  // purchase is shown and 500 coins are added, not twice that.
  const auto again = game.Buy(Handful);
  game.Run(1s);
  EXPECT_EQ(again.Result().SuccessValue(), PurchaseEnd::Pending) << "it is the same one";
  game.Run(40s);
  EXPECT_THAT(game.shown, SizeIs(1));
  EXPECT_EQ(Coins(), 1000);
  const auto told = std::ranges::find_if(
      steps, [](const std::string& step) { return step.starts_with("purchase completed "); });
  ASSERT_NE(told, steps.end());
  // The last word of the step is the duration. The text from `rfind` begins with the space, which
  // `stoi` skips. The approval comes during the run of 40 s, so a number counted in seconds would
  // be far below 28 000.
  EXPECT_GE(std::stoi(told->substr(told->rfind(' '))), 28'000) << "in milliseconds";

  player = [] { return LocalBilling::Answer::Pay; };
  // After the change of key the receipt no longer passes the check, so the paid purchase is
  // refused and the balance stays at 1000.
  store_key = Core::Util::Signatures::NewPrivateKey();
  const auto refused = game.Buy(Handful);
  game.Run(5s);
  EXPECT_EQ(refused.Result().ErrorValue(), PurchaseError::ReceiptValidationError);
  EXPECT_EQ(Coins(), 1000);
}

TEST_F(StoreKindsTest, TheThirdStoreHasOneReceiptForAllPurchases) {
  store = StoreKind::Apple;
  Game game(*this);
  game.purchaser->Initialize();
  const auto bought = game.Buy(Handful);
  game.Run(2s);
  EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Completed);
  EXPECT_EQ(Coins(), 1000);

  game.listening.End();  // so that the store still has the next one
  game.Buy("glintara.coins2");
  game.Run(2s);
  // Nobody listens any more, so restoring names the purchase but doesn't finish it. The next
  // launch can still receive it.
  const auto restored = game.purchaser->RestorePurchases();
  game.Run(2s);
  EXPECT_THAT(restored.Result().SuccessValue(),
              ElementsAre(testing::Field(&RestoredPurchase::ProductId, "glintara.coins2")));

  Game next(*this, 2);  // the store tells of the unfinished purchase while it connects
  next.purchaser->Initialize();
  next.Run(1s);
  EXPECT_THAT(next.shown, SizeIs(1));
  EXPECT_EQ(next.store->ProductsInFlight(), std::set<std::string>()) << "it is finished";

  store_key = Core::Util::Signatures::NewPrivateKey();
  const auto refused = game.Buy("glintara.coins3");
  game.Run(5s);
  EXPECT_EQ(refused.Result().ErrorValue(), PurchaseError::ReceiptValidationError);
  // 1000 were there before, 3000 come from `glintara.coins2`, and the refused `glintara.coins3`
  // adds nothing.
  EXPECT_EQ(Coins(), 4000);
}

TEST_F(StoreKindsTest, APurchaseNeverGoesToAnotherStore) {
  {
    Game game(*this);
    // The player pays while the store is away, so the sale doesn't reach this launch, and its
    // request stays on the phone.
    player = [&] {
      game.store->is_away = true;
      return LocalBilling::Answer::Pay;
    };
    game.purchaser->Initialize();
    game.Buy(Handful);
    game.Run(1s);
  }
  store = StoreKind::Simulator;
  services.Steer({"simulator", "on"});
  {
    Game game(*this, 2);
    // The list of this store doesn't name the `Handful` of the first launch. That request belongs
    // to another store and must survive this list all the same.
    game.store->in_flight = {"glintara.coins2"};
    game.purchaser->Initialize();
    const auto bought = game.purchaser->Purchase(PurchaseRequest(Handful, {{"place", "lobby"}}));
    game.Run(1s);
    EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Completed);
    // The metadata comes from the new request. The older one for the same product, made in the
    // first launch without a place, isn't taken for it.
    EXPECT_EQ(game.shown.at(0).Metadata, (JsonObject{{"place", "lobby"}}));
  }
  store = StoreKind::GooglePlay;
  Game game(*this, 3);
  game.purchaser->Initialize();
  game.Run(40s);
  ASSERT_THAT(game.shown, SizeIs(1));
  EXPECT_TRUE(game.shown[0].Item) << "its request was still there";
  // 500 at the start, 500 from the simulated store and 500 from the sale that the first store
  // still had make 1500.
  EXPECT_EQ(Coins(), 1500);
}

TEST_F(StoreKindsTest, WhatAStoreIsSellingIsNotSoldAgain) {
  Game game(*this);
  // The store is already selling this product, though the purchaser knows of no request for it.
  // Only this product is blocked, and the other one is sold as usual.
  game.store->in_flight = {Handful};
  const auto refused = game.Buy(Handful);
  const auto bought = game.Buy("glintara.coins2");
  game.Run(2s);
  EXPECT_EQ(refused.Result().ErrorValue(), PurchaseError::PurchaseAlreadyInProgress);
  EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Completed);
  EXPECT_THAT(steps, testing::Contains(testing::StartsWith(
                         "purchase synchronized coins1.glintara unknown_purchase_request ")));
}

TEST_F(StoreKindsTest, AStoreThatSellsNothingMayStillHaveSoldSomething) {
  {
    Game game(*this);
    game.purchaser->Initialize();
    game.Run(1s);
    // The store goes away before the purchase, so this launch never hears how it ended.
    game.store->is_away = true;
    game.Buy(Handful);
    game.Run(1s);
  }
  Game game(*this, 2);
  game.store->in_flight.emplace();
  game.Buy("glintara.coins2");
  game.Run(1s);
  // The store may still tell of the first sale later. If the request were dropped now, that sale
  // could no longer be matched with its item.
  EXPECT_THAT(Pending(), testing::HasSubstr(Handful)) << "its request is kept";
}

TEST_F(StoreKindsTest, WhatWaitsForApprovalIsRememberedWhileAnotherIsSold) {
  player = [] { return LocalBilling::Answer::Ask; };
  Game game(*this);
  game.Buy(Handful);
  game.Run(1s);
  // The store lists only the other product, although the `Handful` still waits for approval. Its
  // absence from the list must not count as its end, or the approved sale would be shown without
  // an item.
  game.store->in_flight = {"glintara.coins2"};
  game.Buy("glintara.coins2");
  game.Run(60s);
  ASSERT_THAT(game.shown, SizeIs(1));
  EXPECT_TRUE(game.shown[0].Item) << "its request was still there";
}

TEST_F(StoreKindsTest, ARefusedReceiptIsCheckedAgainWhenThePlayerBuysAgain) {
  int coins = 500;
  int launch = 0;
  for (const char* kind : {StoreKind::GooglePlay, StoreKind::Amazon, StoreKind::Apple}) {
    store = kind;
    bool is_refusing = true;
    // The old handler is put back at the end of each round. Otherwise `road` would keep a lambda
    // that refers to the variables of a round that is over.
    const auto serve = road.serve;
    road.serve = [&](const HttpRequest& request) -> HttpResponse {
      if (is_refusing && request.url.ends_with("v3/transactions")) return {.status = 428};
      return serve(request);
    };
    Game game(*this, ++launch);
    game.purchaser->Initialize();
    for (int i = 0; i < 3; ++i) {
      // The service refuses in rounds 0 and 1 and accepts in round 2.
      is_refusing = i < 2;
      const auto refused = game.Buy(Handful);
      game.Run(5s);
      // The answer is the same error in all three rounds, even when the service accepts. That the
      // payment has been booked shows only in the balance.
      EXPECT_EQ(refused.Result().ErrorValue(), PurchaseError::ReceiptValidationError) << kind;
      const auto news = game.news.size();
      // Coming back to the game must not raise the same failure again, so the number of news is
      // taken just before.
      game.purchaser->OnResume();
      game.Run(5s);
      EXPECT_THAT(game.news, SizeIs(news)) << "nobody has asked for it again";
    }
    // Three attempts in one store add 500 once. The expected balance is 1000 after the first
    // store, then 1500 and 2000.
    EXPECT_EQ(Coins(), coins += 500) << "paid once, in store " << kind;
    road.serve = serve;
  }
}

TEST_F(StoreKindsTest, NobodyChecksWhatIsPaidToThePaymentsServiceItself) {
  store = StoreKind::DirectPay;
  road.serve = [serve = road.serve](const HttpRequest& request) {
    // The check sits in the road itself, so it sees each request that the game sends, whatever
    // part of the purchaser makes it.
    EXPECT_FALSE(request.url.ends_with("v3/transactions"));
    return serve(request);
  };
  Game game(*this);
  const auto bought = game.Buy(Handful);
  game.Run(1s);
  EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Completed);
  EXPECT_THAT(game.shown, SizeIs(1));
}

TEST_F(StoreKindsTest, WhatTheStoreNoLongerKnowsIsFinished) {
  Game game(*this);
  GooglePlayStore google(std::make_shared<LocalBilling>(game.book, LocalBilling::Sign()), "");
  // The book has no purchase with this token. Finishing it still succeeds, so that a purchase
  // which is already gone doesn't count as a failure.
  EXPECT_TRUE(google.Finish({.Token = "t"}, "consumable").Result().IsSuccessful());
}

TEST_F(StoreKindsTest, EverybodyHearsWhatBecomesOfAPurchase) {
  Game game(*this);
  game.purchaser->Initialize();
  player = [] { return LocalBilling::Answer::Cancel; };
  game.Buy(Handful);
  game.Run(1s);
  EXPECT_THAT(
      steps,
      testing::Contains(testing::MatchesRegex("purchase cancelled coins1.glintara   [0-9a-f-]+ 1")))
      << "with the id of the request";
  // A cancelled purchase takes its request with it.
  EXPECT_EQ(Pending(), R"({"passthroughData":{},"associated":{}})");
  player = [] { return LocalBilling::Answer::Decline; };
  game.Buy(Handful);
  game.Run(1s);
  // Exactly one report is there: the declined purchase is sent to the service, and the cancelled
  // one before it isn't.
  EXPECT_THAT(services.Requests("/iap/v3/failed_transactions"),
              ElementsAre(testing::HasSubstr(R"("request_id":)")));
  player = [] { return LocalBilling::Answer::Ask; };
  game.Buy(Handful);
  game.Run(1s);
  const auto again = game.Buy(Handful);
  game.Run(1s);
  EXPECT_EQ(again.Result().SuccessValue(), PurchaseEnd::Pending) << "it is on its way";
  EXPECT_THAT(steps,
              testing::Contains(testing::StartsWith("purchase pending_approval coins1.glintara ")));
  game.purchaser->RestorePurchases();
  game.Run(1s);
  // Other news may come in between, so the four are looked for in any order. The news of a restore
  // names no product.
  EXPECT_THAT(game.news,
              testing::IsSupersetOf({"Cancelled glintara.coins1", "Failed glintara.coins1",
                                     "PendingApproval glintara.coins1", "Restored  ?"}));
}

}  // namespace
}  // namespace Qorvel::Payments
