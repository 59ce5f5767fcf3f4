#include "purchases/in_app_purchaser.h"

#include <gmock/gmock.h>
#include <re2/re2.h>

#include "backend/services/web_services.h"
#include "backend/settings/client_settings.h"
#include "core/json/json.h"
#include "core/json/record_json.h"
#include "core/values/signatures.h"
#include "core/web/engine_web_client.h"
#include "engine/device/local_billing.h"
#include "engine/runtime/frame_loop.h"
#include "engine/runtime/waits.h"
#include "engine/storage/files.h"
#include "engine/storage/temporary_folder.h"
#include "engine/storage/text_resource.h"
#include "purchases/stores/google_play_store.h"
#include "testing/console_texts.h"
#include "testing/fake_http.h"

namespace Qorvel::Payments {
namespace {

using namespace std::chrono_literals;
using Core::JsonUtil::JsonObject;
using Engine::Billing;
using Engine::HttpRequest;
using Engine::HttpResponse;
using Engine::LocalBilling;
using Engine::Task;
using Glintara::Servers::ClientSettings::CatalogKey;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;
using testing::StartsWith;
namespace Common = Qdk::Services::Common;

constexpr std::string_view Address = "https://localhost:8443/";
constexpr auto Handful = "glintara.coins1";

/// The way between the game and everything that it talks to.
struct Road {
  /// How long it takes each time.
  std::function<Engine::Seconds()> delay = [] { return 0s; };
  std::function<HttpResponse(const HttpRequest&)> serve;

  Task<> Travel() const {
    const auto time = delay();
    if (time > 0s) co_await Engine::UnscaledDelay(time);
  }
};

/// The store, at the end of that road.
class DistantStore final : public Billing {
 public:
  DistantStore(const Road& road, std::shared_ptr<Billing> store)
      : _road(road), _store(std::move(store)) {}

  Task<Status> Connect() override {
    return Send([=, this] { return _store->Connect(); });
  }
  Task<Products> FetchProducts(std::vector<std::string> ids) override {
    return Send([=, this] { return _store->FetchProducts(ids); });
  }
  Task<Purchase> Buy(std::string product, std::string request, std::string type) override {
    return Send([=, this] { return _store->Buy(product, request, type); });
  }
  Task<Purchases> FetchOwned() override {
    return Send([=, this] { return _store->FetchOwned(); });
  }
  Task<Status> Consume(std::string token, std::string type) override {
    return Send([=, this] { return _store->Consume(token, type); });
  }
  Task<Purchases> Reclaim() override {
    return Send([=, this] { return _store->Reclaim(); });
  }
  Engine::Handle OnPurchase(std::function<void(const Purchase&)> listener) override {
    return _store->OnPurchase(std::move(listener));
  }
  Engine::Handle OnNotice(std::function<void(int)> listener) override {
    return _store->OnNotice(std::move(listener));
  }

  /// It hears nothing, and says nothing.
  bool is_away = false;

 private:
  template <class Ask>
  std::invoke_result_t<Ask> Send(Ask ask) {
    co_await Travel();
    auto answer = co_await ask();
    co_await Travel();
    co_return answer;
  }
  Task<> Travel() const {
    co_await _road.Travel();
    if (is_away) co_await _silence.Task();
  }

  const Road& _road;
  const std::shared_ptr<Billing> _store;
  const Engine::TaskCompletionSource<> _silence;
};

/// What outlives each launch of the game: the services, the phone, and the player who decides.
class InAppPurchaserTest : public testing::Test {
 protected:
  struct Game;

  InAppPurchaserTest() {
    road.serve = [this](HttpRequest request) {
      request.url.erase(0, Address.size() - 1);
      return services.Answer(request);
    };
    const auto answer = services.Answer({.method = "POST",
                                         .url = "/qis/v2/app/5000001/account/create",
                                         .body = R"({"locale":"en_US","custom_attributes":{}})"});
    const auto json = Core::JsonUtil::Json::Deserialize(answer.body);
    identity =
        json.As<JsonObject>()->GetDictionary("data").GetDictionary("qis_token").GetString("token");
  }

  void TearDown() override {
    // The tokens of the store, its signatures, and the player's own token.
    const re2::RE2 secret(R"([0-9a-f]{32}|[\w+/]{100}|purchaseToken)");
    steps.insert(steps.end(), logged.begin(), logged.end());
    for (const std::string& text : steps) {
      ASSERT_FALSE(re2::RE2::PartialMatch(text, secret)) << text;
      ASSERT_THAT(text, Not(HasSubstr(identity)));
    }
  }

  int Coins() { return world.players.Get(1000).Coins; }
  std::string Pending() const {
    std::error_code error;
    return Engine::ReadFile(phone.Path() / "passthrough_data_repository.json", error);
  }

  const Testing::ConsoleTexts logged;
  Engine::SteppedClock clock{Engine::UtcTime(std::chrono::seconds(1798027200))};
  Engine::Random random{7};
  Glintara::Servers::World world{clock, random, {}};
  Glintara::Servers::WebServices services{world};
  std::string identity;
  const Engine::TemporaryFolder phone;
  Road road;
  std::function<LocalBilling::Answer()> player = [] { return LocalBilling::Answer::Pay; };
  std::string price_list = Engine::TextResource("LocalStore").value_or("");
  /// What telemetry was told.
  std::vector<std::string> steps;
};

/// A launch of the game, with a shop that finishes what was bought. Its end is sudden.
struct InAppPurchaserTest::Game {
  explicit Game(InAppPurchaserTest& its_town, std::uint64_t seed = 1)
      : town(its_town), random(seed) {
    client->SetSession(std::make_shared<Common::ServiceSession>(Common::ServiceSession{
        .Qid = Common::Qid(3001000), .PlayerId = Common::Pid(3001000), .Token = town.identity}));
  }

  void Run(Engine::Seconds time) {
    for (const auto end = clock.RealTime() + time; clock.RealTime() < end;) {
      clock.Advance(50ms);
      loop.RunFrame();
    }
  }
  Task<PurchaseResult> Buy(const std::string& product) {
    PurchasableItem item;
    item.ProductCode = item.ProductId = product;
    return purchaser->Purchase(PurchaseRequest(item));
  }

  InAppPurchaserTest& town;
  Engine::SteppedClock clock{town.clock.UtcNow()};
  Engine::Random random;
  Engine::FrameLoop loop{clock, random};
  const std::shared_ptr<Core::Platform::DeviceInfoBase> device =
      std::make_shared<Core::Platform::DeviceInfoBase>();
  const std::shared_ptr<Core::Net::WebClientBase> web =
      std::make_shared<Core::Net::EngineWebClient>(
          Core::Net::NetSettings{},
          std::make_shared<Testing::FakeHttp>(
              [this](const HttpRequest& request) { return Ask(town.road, request); }));
  const std::shared_ptr<Common::ServiceClient> client = std::make_shared<Common::ServiceClient>(
      web,
      Common::ServicesSettings{.QorvelAppId = "5000001", .QorvelServiceUrl = std::string(Address)},
      device);
  const std::shared_ptr<LocalBilling> store = std::make_shared<LocalBilling>(LocalBilling::Settings{
      .price_list = town.price_list,
      .book = town.phone.Path() / "book",
      .sign =
          [this](std::string_view receipt) {
            return Core::Util::Signatures::Sign(receipt, town.world.keys.StoreKey());
          },
      .ask_player = [this](const auto&) { return AskPlayer(town.road, town.player); }});
  const std::shared_ptr<DistantStore> billing = std::make_shared<DistantStore>(town.road, store);
  const PurchaseSettings settings{
      .AppId = "5000001", .CatalogHost = "localhost:8443", .ClientSharedKey = CatalogKey};
  const std::shared_ptr<InAppPurchaser> purchaser = std::make_shared<InAppPurchaser>(
      InAppPurchaser::Parts{
          .Store = std::make_shared<GooglePlayStore>(billing, ""),
          .Payments = std::make_shared<PaymentsService>(client, settings, device),
          .Catalog = std::make_shared<CatalogService>(web, settings),
          .Folder = town.phone.Path(),
          .Count =
              [this](const Taxonomy& step, const std::string& attribute, std::int64_t) {
                town.steps.push_back(step.Kingdom.value_or("") + ' ' + step.Phylum.value_or("") +
                                     ' ' + step.Class.value_or("") + ' ' +
                                     step.Family.value_or("") + ' ' + step.Genus.value_or("") +
                                     ' ' + attribute);
              }},
      settings);
  std::vector<CompletedPurchase> shown;
  Engine::Handle listening =
      purchaser->OnPurchaseCompleted([this](const CompletedPurchase& purchase) {
        shown.push_back(purchase);
        purchaser->FinishTransaction(purchase.TransactionId);
      });

 private:
  static Task<HttpResponse> Ask(const Road& road, HttpRequest request) {
    co_await road.Travel();
    const auto response = road.serve(request);
    co_await road.Travel();
    co_return response;
  }
  static Task<LocalBilling::Answer> AskPlayer(const Road& road,
                                              std::function<LocalBilling::Answer()> player) {
    co_await road.Travel();
    co_return player();
  }
};

TEST_F(InAppPurchaserTest, SellsThingsOnce) {
  Game game(*this);
  game.purchaser->Initialize();
  const auto fetched = game.purchaser->FetchProducts();
  game.Run(1s);
  ASSERT_TRUE(fetched.IsDone());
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
  EXPECT_EQ(Coins(), 1000);
  EXPECT_EQ(game.store->Book().at(0).state, LocalBilling::Entry::State::Consumed);
  EXPECT_EQ(Pending(), R"({"passthroughData":{},"associated":{}})");
  std::vector<std::string> sale;
  for (const std::string& step : steps) {
    if (step.starts_with("purchase ") || step.starts_with("finish")) {
      sale.push_back(step.substr(0, step.find(' ', step.find(' ') + 1)));
    }
  }
  EXPECT_THAT(sale, ElementsAre("purchase initiated", "purchase initiated_detail",
                                "purchase store_purchase_started", "purchase validation_started",
                                "purchase validation_success", "purchase complete_queued",
                                "purchase completed", "finishPurchase initiated",
                                "finishPurchase completed"));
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
    game.purchaser->FetchProducts();
    game.Run(1s);
    EXPECT_THAT(prices(game), ElementsAre("€1.09", "€5.49", "€10.99"));
  }
  price_list = "glintara.coins1 1.19 Handful of Coins\nglintara.coins3 11.99 Bag of Coins";
  Game game(*this);
  game.purchaser->Initialize();
  EXPECT_THAT(prices(game), ElementsAre("€1.09", "€5.49", "€10.99"));
  const auto fetched = game.purchaser->FetchProducts();
  game.Run(1s);
  EXPECT_THAT(prices(game), ElementsAre("€1.19", "€5.49", "€11.99"));
  EXPECT_THAT(fetched.Result().InvalidProductIds, AllOf(SizeIs(7), Contains("glintara.coins2")));

  // Somebody else's catalogue, five minutes later.
  int changed = 0;
  road.serve = [&, serve = road.serve](const HttpRequest& request) {
    auto response = serve(request);
    const auto price = response.body.find("0.99");
    if (price == std::string::npos) return response;
    response.body[price] = '9';
    ++changed;
    return response;
  };
  game.Run(301s);
  EXPECT_EQ(changed, 1);
  EXPECT_EQ(Core::ToText(game.purchaser->PurchasableItems()[0].CatalogInfo->UsdAmount), "0.99");
}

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
    clock.SetUtcNow(clock.UtcNow() + time);
    Game game(*this, ++launch);
    game.purchaser->Initialize();
    game.Run(40s);
    EXPECT_THAT(game.shown, SizeIs(1));
    EXPECT_EQ(Coins(), coins += 500);
  }
}

TEST_F(InAppPurchaserTest, SellsTwoProductsAtOnceButNotOneTwice) {
  road.delay = [] { return 0.5s; };
  Game game(*this);
  const auto coins = game.Buy(Handful);
  const auto more = game.Buy("glintara.coins2");
  const auto again = game.Buy(Handful);
  game.Run(10s);
  EXPECT_EQ(coins.Result().SuccessValue(), PurchaseEnd::Completed);
  EXPECT_EQ(more.Result().SuccessValue(), PurchaseEnd::Completed);
  EXPECT_EQ(again.Result().ErrorValue(), PurchaseError::PurchaseAlreadyInProgress);
  EXPECT_EQ(Coins(), 4000);
}

TEST_F(InAppPurchaserTest, AsksThePaymentsServiceUntilItKnows) {
  std::vector<int> answers{202, 500, 202, 200};
  std::vector<double> times;
  const Game* now = nullptr;
  road.serve = [&, serve = road.serve](const HttpRequest& request) -> HttpResponse {
    if (!request.url.ends_with("v3/transactions")) return serve(request);
    times.push_back(now->clock.RealTime().count());
    if (answers.empty()) return serve(request);
    const int status = answers.front();
    answers.erase(answers.begin());
    return status == 200 ? serve(request) : HttpResponse{.status = status, .body = "{}"};
  };
  {
    Game game(*this);
    now = &game;
    const auto bought = game.Buy(Handful);
    game.Run(1s);
    EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Pending);
    game.Run(20s);
    ASSERT_THAT(times, SizeIs(4));
    EXPECT_NEAR(times[1] - times[0], 3, 0.2);
    EXPECT_NEAR(times[2] - times[1], 4.5, 0.2);
    EXPECT_NEAR(times[3] - times[2], 6.75, 0.2);
    EXPECT_THAT(game.shown, SizeIs(1));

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
  EXPECT_THAT(next.shown, SizeIs(1));
  EXPECT_EQ(Coins(), 1500);
}

TEST_F(InAppPurchaserTest, ShowsEachPurchaseOnceWhenTheStoreDoesNotHearOfIt) {
  const auto serve = road.serve;
  const auto buy_without_answer = [&](Game& game) {
    game.purchaser->Initialize();
    road.serve = [&](const HttpRequest& request) {
      game.billing->is_away = request.url.ends_with("v3/transactions");
      return serve(request);
    };
    game.Buy(Handful);
    game.Run(20s);
    EXPECT_THAT(game.shown, SizeIs(1));
    EXPECT_EQ(game.store->Book().back().state, LocalBilling::Entry::State::Owned);
    road.serve = serve;
  };
  {
    Game game(*this);
    buy_without_answer(game);
    game.billing->is_away = false;
    const auto again = game.Buy(Handful);
    game.Run(20s);
    EXPECT_EQ(again.Result().SuccessValue(), PurchaseEnd::Completed);
    EXPECT_THAT(game.shown, SizeIs(2));
    EXPECT_EQ(game.store->Book()[0].state, LocalBilling::Entry::State::Consumed);
    EXPECT_EQ(Coins(), 1500);
  }
  {
    Game game(*this, 2);
    buy_without_answer(game);
  }
  Game next(*this, 3);
  next.purchaser->Initialize();
  next.Run(20s);
  EXPECT_THAT(next.shown, IsEmpty());
  EXPECT_EQ(next.store->Book().back().state, LocalBilling::Entry::State::Consumed);
  EXPECT_EQ(Coins(), 2000);
}

TEST_F(InAppPurchaserTest, RemembersWhatWasBought) {
  Game game(*this);
  game.Buy("glintara.coins2");
  game.Run(1s);
  game.listening.End();  // so that the store still has the next one
  game.Buy(Handful);
  game.Run(1s);
  const auto history = game.purchaser->FetchTransactionHistory();
  const auto restored = game.purchaser->RestorePurchases();
  game.Run(1s);
  const std::vector<PastPurchase>& past = history.Result().SuccessValue();
  ASSERT_THAT(past, SizeIs(2));
  EXPECT_EQ(past[0].Time, clock.UtcNow());
  ASSERT_THAT(restored.Result().SuccessValue(), SizeIs(1));
  EXPECT_EQ(restored.Result().SuccessValue()[0].ProductId, Handful);
}

TEST_F(InAppPurchaserTest, AsksNobodyAfterItsEnd) {
  int requests = 0;
  road.serve = [&](const HttpRequest&) -> HttpResponse {
    ++requests;
    return {.status = 500};
  };
  road.delay = [] { return 1s; };
  Game game(*this);
  game.purchaser->Initialize();
  game.purchaser->FetchProducts();
  const auto bought = game.Buy(Handful);
  game.Run(6s);
  EXPECT_THAT(steps.back(), StartsWith("purchase validation_started"));
  game.purchaser->Dispose();
  game.Run(10s);  // what is under way
  EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Pending);
  EXPECT_GT(std::exchange(requests, 0), 2);
  game.purchaser->FetchProducts();
  game.Run(600s);
  EXPECT_EQ(requests, 0);
}

TEST_F(InAppPurchaserTest, TellsWhoeverListensLater) {
  Game game(*this);
  game.listening.End();
  game.Buy(Handful);
  game.Run(1s);
  std::vector<std::string> heard;
  const auto listen = [&](const CompletedPurchase& purchase) {
    heard.push_back(purchase.ProductId);
    throw std::runtime_error("A listener's own trouble");
  };
  const auto one = game.purchaser->OnPurchaseCompleted(listen);
  const auto other = game.purchaser->OnPurchaseCompleted(listen);
  EXPECT_THAT(heard, IsEmpty());
  game.Run(0.1s);
  EXPECT_THAT(heard, ElementsAre(Handful, Handful));
}

TEST_F(InAppPurchaserTest, SellsAgainOnceTheStoreIsBack) {
  Game game(*this);
  game.billing->is_away = true;
  game.purchaser->Initialize();
  const auto refused = game.Buy(Handful);
  game.Run(20s);
  ASSERT_TRUE(refused.IsDone());
  EXPECT_EQ(refused.Result().ErrorValue(), PurchaseError::NotInitialized);

  game.billing->is_away = false;
  const auto bought = game.Buy(Handful);
  game.Run(1s);
  ASSERT_TRUE(bought.IsDone());
  EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Completed);
}

TEST_F(InAppPurchaserTest, NobodyWaitsForEverForASilentStore) {
  {
    Game game(*this);
    player = [&game] {
      game.billing->is_away = true;
      return LocalBilling::Answer::Pay;
    };
    const auto bought = game.Buy(Handful);
    game.Run(601s);
    ASSERT_TRUE(bought.IsDone());
    EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Pending);
  }
  Game next(*this, 2);
  next.purchaser->Initialize();
  next.billing->is_away = true;  // before it can tell what the player owns
  next.Run(20s);
  next.billing->is_away = false;
  next.Run(20s);
  EXPECT_THAT(next.shown, SizeIs(1));
  EXPECT_EQ(Coins(), 1000);
}

TEST_F(InAppPurchaserTest, ThePlayerPaysOnceAndGetsItOnceWheneverTheGameIsKilled) {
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

  constexpr int Launches = 1000;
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
  for (const auto& entry : game.store->Book()) {
    EXPECT_EQ(entry.state, LocalBilling::Entry::State::Consumed);
    paid += coins.at(entry.product);
  }
  EXPECT_EQ(Coins(), paid);
  EXPECT_GT(game.store->Book().size(), Launches / 10);
}

}  // namespace
}  // namespace Qorvel::Payments
