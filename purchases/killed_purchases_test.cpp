#include <cstdlib>

#include "backend/services/products.h"
#include "backend/services/purchase.h"
#include "purchases/purchaser_fixture.h"

namespace Qorvel::Payments {
namespace {

/// Players pay once, and each gets and sees once what they have paid, whenever the game is killed,
/// whoever plays next, and when the game is installed anew. In the end, whoever is there can buy
/// everything, and then everybody else. Several short stories take less time than a long one, in
/// which requests that nobody has answered pile up. In the environment, `LAUNCHES=1000` makes each
/// of them longer, and `SEED=1000` tells others.
class KilledPurchasesTest : public PurchaserFixture,
                            public testing::WithParamInterface<std::tuple<const char*, int>> {
 protected:
  static constexpr int Accounts = 3;

  KilledPurchasesTest() {
    while (tokens.size() < Accounts) AddPlayer();
  }

  bool IsGuest(int who) const { return who >= Buyer + Accounts; }
  /// An account, or a guest: when guests leave, they never return.
  int Somebody() {
    const int number = random.Range(0, Accounts + 1);
    if (number < Accounts) return Buyer + number;
    return IsGuest(now) ? now : AddPlayer();
  }
  void SignIn(Game& game, int who) {
    now = who;
    game.SignIn(who, IsGuest(who));
  }

  /// Nobody sees anything twice, or what somebody else has got.
  void Watch(Game& game) {
    game.listening = game.purchaser->OnPurchaseCompleted([&](const CompletedPurchase& purchase) {
      EXPECT_TRUE(seen[now].emplace(installation, purchase.TransactionId).second);
      game.purchaser->FinishTransaction(purchase.TransactionId);
    });
  }

  void ExpectAllIsSeenBy(int who) {
    for (const auto& [hash, buyer, product, id, time, attributes] :
         world.database.Read<Glintara::Servers::Purchase>("purchase WHERE user_uid = ?", who)) {
      // One store's number is the secret token, which the game digests.
      const auto is_it = [&, digest = StorePurchase{.Token = id}.Id()](const auto& one) {
        return one.second == id || one.second == digest;
      };
      EXPECT_TRUE(std::ranges::any_of(seen[who], is_it)) << who << ' ' << product << ' ' << id;
    }
  }

  /// What the players have got, and not paid.
  int Surplus() {
    int sum = 0;
    for (int who = Buyer; who < Buyer + static_cast<int>(tokens.size()); ++who) {
      sum += Coins(who) - AtFirst - paid[who];
    }
    return sum;
  }

  static constexpr int AtFirst = 500;
  int now = Buyer;
  int installation = 0;
  std::map<int, int> paid;
  /// What each player was shown, and in which installation.
  std::map<int, std::set<std::pair<int, std::string>>> seen;
};

std::string ProductOf(const std::string& answer) {
  std::string id;
  re2::RE2::PartialMatch(answer, R"("product_id":"([^"]*))", &id);
  return id;
}

TEST_P(KilledPurchasesTest, ArePaidOnceAndDeliveredOnce) {
  store = std::get<0>(GetParam());
  const char* first_seed = std::getenv("SEED");
  random = Engine::Random(std::get<1>(GetParam()) + (first_seed ? std::atoi(first_seed) : 0));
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
    const bool is_receipt = IsReceipt(request);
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
  int sales = 0;
  bool is_over = false;
  player = [&] {
    const int mood = is_over ? 0 : random.Range(0, 10);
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

  const auto begin = [&](Game& game, int who) {
    SignIn(game, who);
    Watch(game);
    game.store->on_buy = [&](const std::string& product) {
      buyer = now;
      price = coins.at(product);
    };
    game.purchaser->Initialize();
  };

  const char* launches_wanted = std::getenv("LAUNCHES");
  const int launches = launches_wanted ? std::atoi(launches_wanted) : 50;
  for (int launch = 1; launch <= launches; ++launch) {
    // Nobody else knows what is shown and not finished, or finished and not shown.
    const bool is_disk_needed =
        re2::RE2::PartialMatch(Pending(), R"re("is_shown":true|"unseen")re");
    if (random.Range(0, 4) == 0 && Surplus() == 0 && !is_disk_needed) {
      std::filesystem::remove(phone.Path() / "passthrough_data_repository.json");
      ++installation;
    }
    Game game(*this, launch);
    begin(game, random.Range(0, 2) == 0 ? now : Somebody());
    if (random.Range(0, 4) == 0) game.purchaser->FetchProducts();
    const int number = random.Range(0, static_cast<int>(coins.size()));
    game.Buy(std::next(coins.begin(), number)->first);
    game.Run(50ms * random.Range(1, 60));
    game.store->is_away = random.Range(0, 3) == 0;  // what it says meanwhile is lost
    game.Run(50ms * random.Range(1, 60));
    game.store->is_away = false;
    game.purchaser->OnResume();
    if (random.Range(0, 4) == 0) {
      SignIn(game, Somebody());
      game.Run(50ms * random.Range(1, 120));
    }
    clock.Advance(game.clock.RealTime() + 10min * random.Range(0, 5) + 1s);
  }
  EXPECT_GT(sales, launches / 10);

  is_over = true;
  road.delay = [] { return 0s; };
  road.serve = serve;
  clock.Advance(60s);  // until the last simulated money has arrived
  Game game(*this, launches + 1);
  begin(game, now);
  for (const int one : {now, Buyer, Buyer + 1, Buyer + 2}) {
    SignIn(game, one);
    game.Run(60s);
    for (const auto& [product, worth] : coins) {
      if (for_good.contains(product) || product == "glintara.club") continue;
      const auto bought = game.Buy(product);
      game.Run(1s);
      EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Completed) << one << ' ' << product;
    }
    ExpectAllIsSeenBy(one);
  }
  EXPECT_EQ(Surplus(), 0);
  EXPECT_EQ(world.database.Get<int>("SELECT count(*) FROM purchase"), sales);
  for (int one = Buyer; one < Buyer + Accounts; ++one) {
    EXPECT_GE(Coins(one), AtFirst + paid[one]) << "nobody else gets it";
  }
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
