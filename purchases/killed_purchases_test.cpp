#include <cstdlib>

#include "backend/services/products.h"
#include "purchases/purchaser_fixture.h"

namespace Qorvel::Payments {
namespace {

/// Players pay once, and each gets and sees once what they have paid, whenever the game is killed,
/// whoever plays next, and when the game is installed anew. In the end, everybody can buy
/// everything again. Several short stories take less time than a long one, in which requests that
/// nobody has answered pile up. `LAUNCHES=1000` in the environment makes each of them longer.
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
    game.store->on_finish = [this](const StorePurchase& purchase) {
      const std::string& id = purchase.TransactionId;
      if (seen.contains({installation, id}) || !unseen.insert(id).second) return;
      const int owner = OwnerOf(id, purchase.Proof);
      EXPECT_NE(owner, now);
      EXPECT_TRUE(IsGuest(owner) || wanted.contains(purchase.ProductId)) << "the buyer may return";
    };
    game.listening = game.purchaser->OnPurchaseCompleted([&](const CompletedPurchase& purchase) {
      EXPECT_EQ(OwnerOf(purchase.TransactionId, purchase.Proof), now);
      EXPECT_TRUE(seen.emplace(installation, purchase.TransactionId).second);
      game.purchaser->FinishTransaction(purchase.TransactionId);
    });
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
  /// The products that somebody has begun to buy in this installation.
  std::set<std::string> wanted;
  std::map<int, int> paid;
  /// In which installation each purchase was shown.
  std::set<std::pair<int, std::string>> seen;
  /// What the store could forget although nobody had seen it.
  std::set<std::string> unseen;

 private:
  int OwnerOf(const std::string& id, const JsonObject& proof) {
    return world.database
        .Get<int>("SELECT user_uid FROM purchase WHERE transaction_id = ?",
                  proof.GetString("transaction_identifier", id))
        .value_or(0);
  }
};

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

  const char* launches_wanted = std::getenv("LAUNCHES");
  const int launches = launches_wanted ? std::atoi(launches_wanted) : 50;
  for (int launch = 1; launch <= launches; ++launch) {
    const bool would_show_again = Pending().find(R"("is_shown":true)") != std::string::npos;
    if (random.Range(0, 8) == 0 && Surplus() == 0 && !would_show_again) {
      std::filesystem::remove(phone.Path() / "passthrough_data_repository.json");
      ++installation;
      wanted.clear();
    }
    Game game(*this, launch);
    SignIn(game, random.Range(0, 2) == 0 ? now : Somebody());
    Watch(game);
    game.store->on_buy = [&](const std::string& product) {
      buyer = now;
      price = coins.at(product);
    };
    game.purchaser->Initialize();
    if (random.Range(0, 4) == 0) game.purchaser->FetchProducts();
    const int number = random.Range(0, static_cast<int>(coins.size()));
    game.Buy(*wanted.insert(std::next(coins.begin(), number)->first).first);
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

  road.delay = [] { return 0s; };
  road.serve = serve;
  clock.Advance(60s);  // until the last simulated money has arrived
  Game game(*this, launches + 1);
  Watch(game);
  game.purchaser->Initialize();
  std::vector<int> everybody{Buyer, Buyer + 1, Buyer + 2};
  if (IsGuest(now)) everybody.insert(everybody.begin(), now);
  for (const int one : everybody) {
    SignIn(game, one);
    game.Run(60s);
  }
  EXPECT_EQ(Surplus(), 0);
  for (int one = Buyer; one < Buyer + Accounts; ++one) {
    EXPECT_GE(Coins(one), AtFirst + paid[one]) << "nobody else gets it";
  }
  EXPECT_GT(sales, launches / 10);
  std::set<std::string> known = unseen;
  for (const auto& [where, id] : seen) known.insert(id);
  EXPECT_THAT(known, testing::SizeIs(sales));
  const DiagnosticInfo state = game.purchaser->GetDiagnosticInfo();
  EXPECT_EQ(state.PendingSave + state.PendingComplete, 0u)
      << "the store knows it all " << state.PendingSave << Pending();

  player = [] { return LocalBilling::Answer::Pay; };
  for (const int one : everybody) {
    SignIn(game, one);
    for (const auto& [product, worth] : coins) {
      if (for_good.contains(product) || product == "glintara.club") continue;
      const auto bought = game.Buy(product);
      game.Run(1s);
      EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Completed) << one << ' ' << product;
    }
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
