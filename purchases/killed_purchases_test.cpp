#include <cstdlib>

#include "backend/services/products.h"
#include "purchases/purchaser_fixture.h"

namespace Qorvel::Payments {
namespace {

/// Players pay once, and each gets and sees once what they have paid, whenever the game is killed,
/// and whoever plays next. Several short stories take less time than a long one, in which requests
/// that nobody has answered pile up. `LAUNCHES=1000` in the environment makes each of them longer.
class KilledPurchasesTest : public PurchaserFixture,
                            public testing::WithParamInterface<std::tuple<const char*, int>> {};

std::string ProductOf(const std::string& answer) {
  std::string id;
  re2::RE2::PartialMatch(answer, R"("product_id":"([^"]*))", &id);
  return id;
}

TEST_P(KilledPurchasesTest, ArePaidOnceAndDeliveredOnce) {
  store = std::get<0>(GetParam());
  random = Engine::Random(std::get<1>(GetParam()));
  services.Steer({"simulator", "on"});
  price_list += "\nglintara.club 5.49 Club\n";  // a subscription
  std::map<std::string, int> coins{{"glintara.club", 1000}};
  std::set<std::string> for_good;
  for (const auto& product : Glintara::Servers::Products()) {
    coins[product.Id] = product.Adjustments.at("Coins");
    if (product.Number % 2 == 1) for_good.insert(product.Id);
  }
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
        break;
    }
    HttpResponse response = serve(request);
    if (is_receipt && for_good.contains(ProductOf(response.body))) {
      re2::RE2::Replace(&response.body, R"("type":"consumable")", R"("type":"durable")");
    }
    return response;
  };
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

  const char* wanted = std::getenv("LAUNCHES");
  const int launches = wanted ? std::atoi(wanted) : 50;
  std::map<std::string, int> shown;
  const auto look = [&](const Game& game) {
    for (const CompletedPurchase& purchase : game.shown) ++shown[purchase.TransactionId];
  };
  for (int launch = 1; launch <= launches; ++launch) {
    int now = somebody();
    Game game(*this, launch, now);
    game.store->on_buy = [&](const std::string& product) {
      buyer = now;
      price = coins.at(product);
    };
    game.purchaser->Initialize();
    if (random.Range(0, 4) == 0) game.purchaser->FetchProducts();
    game.Buy(std::next(coins.begin(), random.Range(0, static_cast<int>(coins.size())))->first);
    game.Run(50ms * random.Range(1, 60));
    game.store->is_away = random.Range(0, 3) == 0;  // what it says meanwhile is lost
    game.Run(50ms * random.Range(1, 60));
    game.store->is_away = false;
    game.purchaser->OnResume();
    if (random.Range(0, 4) == 0) {
      game.SignIn(now = somebody());
      game.Run(50ms * random.Range(1, 120));
    }
    look(game);
    clock.Advance(game.clock.RealTime() + 10min * random.Range(0, 5) + 1s);
  }

  road.delay = [] { return 0s; };
  road.serve = serve;
  clock.Advance(60s);  // until the last simulated money has arrived
  Game game(*this, launches + 1);
  game.purchaser->Initialize();
  for (int one = Buyer; one < Buyer + Players; ++one) {
    game.SignIn(one);
    game.Run(60s);
  }
  look(game);
  constexpr int AtFirst = 500;
  for (const auto& [one, sum] : paid) EXPECT_EQ(Coins(one), AtFirst + sum) << one;
  EXPECT_GT(sales, launches / 10);
  EXPECT_THAT(shown, testing::SizeIs(sales));
  EXPECT_THAT(shown, testing::Each(testing::Pair(testing::_, 1)));
  const DiagnosticInfo state = game.purchaser->GetDiagnosticInfo();
  EXPECT_EQ(state.PendingSave + state.PendingComplete, 0u)
      << "the store knows it all " << state.PendingSave << Pending();
}

INSTANTIATE_TEST_SUITE_P(Stores, KilledPurchasesTest,
                         testing::Combine(testing::Values(StoreKind::GooglePlay, StoreKind::Amazon,
                                                          StoreKind::Apple, StoreKind::Simulator),
                                          testing::Range(0, 4)),
                         [](const auto& test) {
                           return std::get<0>(test.param) +
                                  ('_' + std::to_string(std::get<1>(test.param)));
                         });

}  // namespace
}  // namespace Qorvel::Payments
