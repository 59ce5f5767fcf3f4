#include "purchases/purchaser_fixture.h"

namespace Qorvel::Payments {
namespace {

/// Players pay once, and each gets once what they have paid, whenever the game is killed, and
/// whoever plays next.
class KilledPurchasesTest : public PurchaserFixture,
                            public testing::WithParamInterface<const char*> {};

TEST_P(KilledPurchasesTest, ArePaidOnceAndDeliveredOnce) {
  store = GetParam();
  services.Steer({"simulator", "on"});
  const auto serve = road.serve;
  road.delay = [this] { return 50ms * random.Range(0, 8); };
  road.serve = [&](const HttpRequest& request) -> HttpResponse {
    const bool is_receipt = request.url.ends_with("v3/transactions");
    switch (random.Range(0, 10)) {
      case 0:
        return {.error = "Nobody is there"};
      case 1:
        serve(request);
        return {.error = "The answer got lost"};
      case 2:
        return {.status = 500};
      case 3:
        return {.status = is_receipt ? 202 : 500, .body = "{}"};
      case 4:
        return {.status = is_receipt ? 428 : 500, .body = "{}"};
      default:
        return serve(request);
    }
  };
  const std::map<std::string, int> coins{
      {"glintara.coins1", 500}, {"glintara.coins2", 3000}, {"glintara.coins3", 7000}};
  int buyer = 0;
  int price = 0;
  std::map<int, int> paid;
  int sales = 0;
  player = [&] {
    const int mood = random.Range(0, 10);
    const auto answer =
        mood < 7 ? LocalBilling::Answer::Pay : static_cast<LocalBilling::Answer>(mood - 6);
    if (answer == LocalBilling::Answer::Pay || answer == LocalBilling::Answer::Ask) {
      paid[buyer] += price;
      ++sales;
    }
    return answer;
  };
  simulation = [&]() -> SimulatorPurchaseConfig {
    switch (player()) {
      case LocalBilling::Answer::Cancel:
        return {.Status = SimulatorPurchaseStatus::Cancelled};
      case LocalBilling::Answer::Decline:
        return {.Status = SimulatorPurchaseStatus::Failed};
      case LocalBilling::Answer::Ask:
        return {.DelayDuration = 30s};
      case LocalBilling::Answer::Pay:
        break;
    }
    return {};
  };

  constexpr int Players = 3;
  while (tokens.size() < Players) AddPlayer();
  const auto somebody = [&] { return Buyer + random.Range(0, Players); };

  constexpr int Launches = 300;
  for (int launch = 1; launch <= Launches; ++launch) {
    int now = somebody();
    Game game(*this, launch, now);
    game.store->on_buy = [&](const std::string& product) {
      buyer = now;
      price = coins.at(product);
    };
    game.purchaser->Initialize();
    if (random.Range(0, 4) == 0) game.purchaser->FetchProducts();
    game.Buy(std::next(coins.begin(), random.Range(0, 3))->first);
    game.Run(50ms * random.Range(1, 60));
    game.store->is_away = random.Range(0, 3) == 0;  // what it says meanwhile is lost
    game.Run(50ms * random.Range(1, 60));
    game.store->is_away = false;
    game.purchaser->OnResume();
    if (random.Range(0, 4) == 0) {
      game.SignIn(now = somebody());
      game.Run(50ms * random.Range(1, 120));
    }
    clock.Advance(game.clock.RealTime() + 1s);
  }

  road.delay = [] { return 0s; };
  road.serve = serve;
  clock.Advance(60s);  // until the last simulated money has arrived
  Game game(*this, Launches + 1);
  game.purchaser->Initialize();
  for (int one = Buyer; one < Buyer + Players; ++one) {
    game.SignIn(one);
    game.Run(60s);
  }
  constexpr int AtFirst = 500;
  for (const auto& [one, sum] : paid) EXPECT_EQ(Coins(one), AtFirst + sum) << one;
  EXPECT_GT(sales, Launches / 10);
  const auto unfinished = game.store->FetchOwned();
  game.Run(1s);
  EXPECT_THAT(unfinished.Result(), testing::IsEmpty());
  EXPECT_THAT(game.store->ProductsInFlight().value_or(std::set<std::string>()), testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Stores, KilledPurchasesTest,
                         testing::Values(StoreKind::GooglePlay, StoreKind::Amazon, StoreKind::Apple,
                                         StoreKind::Simulator),
                         [](const auto& store) { return store.param; });

}  // namespace
}  // namespace Qorvel::Payments
