#include "purchases/purchaser_fixture.h"

namespace Qorvel::Payments {
namespace {

/// The player pays once, and gets it once, whenever the game is killed.
class KilledPurchasesTest : public PurchaserFixture,
                            public testing::WithParamInterface<const char*> {};

TEST_P(KilledPurchasesTest, ArePaidOnceAndDeliveredOnce) {
  store = GetParam();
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
  player = [this] {
    const int mood = random.Range(0, 10);
    return mood < 7 ? LocalBilling::Answer::Pay : static_cast<LocalBilling::Answer>(mood - 6);
  };
  const std::map<std::string, int> coins{
      {"glintara.coins1", 500}, {"glintara.coins2", 3000}, {"glintara.coins3", 7000}};

  constexpr int Launches = 300;
  for (int launch = 1; launch <= Launches; ++launch) {
    Game game(*this, launch);
    game.purchaser->Initialize();
    if (random.Range(0, 4) == 0) game.purchaser->FetchProducts();
    game.Buy(std::next(coins.begin(), random.Range(0, 3))->first);
    game.Run(50ms * random.Range(1, 120));
    clock.Advance(game.clock.RealTime());
  }

  road.delay = [] { return 0s; };
  road.serve = serve;
  Game game(*this, Launches + 1);
  game.purchaser->Initialize();
  game.Run(60s);
  int paid = 500;  // what every player begins with
  for (const auto& entry : game.book->Entries()) {
    EXPECT_EQ(entry.state, LocalStoreBook::Entry::State::Consumed);
    paid += coins.at(entry.product);
  }
  EXPECT_EQ(Coins(), paid);
  EXPECT_GT(game.book->Entries().size(), Launches / 10);
}

INSTANTIATE_TEST_SUITE_P(Stores, KilledPurchasesTest,
                         testing::Values(StoreKind::GooglePlay, StoreKind::Amazon),
                         [](const auto& store) { return store.param; });

}  // namespace
}  // namespace Qorvel::Payments
