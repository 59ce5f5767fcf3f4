/*
 * Runs the purchaser in tests against local stores and services. PurchaserFixture holds what stays
 * between launches; each Game is built from it, signs a player in, and is dropped to end the
 * launch. Requests to the services and calls to the store go along a Road, where a test can add
 * delays. Time doesn't pass by itself: Game::Run advances the Game's clock and runs its frames.
 * What a Game reads while it is built, such as the kind of store, has to be set before.
 */
#pragma once

#include <functional>
#include <gmock/gmock.h>
#include <memory>
#include <re2/re2.h>
#include <set>
#include <string>
#include <vector>

#include "backend/services/web_services.h"
#include "backend/settings/client_settings.h"
#include "core/json/json.h"
#include "core/values/signatures.h"
#include "core/web/engine_web_client.h"
#include "engine/device/local_amazon_billing.h"
#include "engine/device/local_billing.h"
#include "engine/runtime/frame_loop.h"
#include "engine/runtime/waits.h"
#include "engine/runtime/workers.h"
#include "engine/storage/files.h"
#include "engine/storage/temporary_folder.h"
#include "engine/storage/text_resource.h"
#include "purchases/in_app_purchaser.h"
#include "purchases/local_apple_billing_fixture.h"
#include "purchases/stores/amazon_store.h"
#include "purchases/stores/apple_store.h"
#include "purchases/stores/google_play_store.h"
#include "purchases/stores/simulation_store.h"
#include "testing/console_texts.h"
#include "testing/fake_http.h"

namespace Qorvel::Payments {

using namespace std::chrono_literals;
using Core::JsonUtil::JsonObject;
using Engine::HttpRequest;
using Engine::HttpResponse;
using Engine::LocalBilling;
using Engine::LocalStoreBook;
using Engine::Task;
using Glintara::Servers::ClientSettings::CatalogKey;
namespace Common = Qdk::Services::Common;

constexpr std::string_view Address = "https://localhost:8443/";
constexpr auto Handful = "glintara.coins1";
/// The first player. The next ones follow.
constexpr int Buyer = 1000;

/// The way between the game and everything that it talks to.
struct Road {
  /// How long it takes each time.
  std::function<Engine::Seconds()> delay = [] { return 0s; };
  // PurchaserFixture sets this to its own services. A test may replace it to refuse or change
  // answers, and the next request already meets the new one.
  std::function<HttpResponse(const HttpRequest&)> serve;

  Task<> Travel() const {
    const auto time = delay();
    // Without a delay nothing is awaited, so the road itself costs no frame.
    if (time > 0s) co_await Engine::Delay(time);
  }
};

/// A store, at the end of that road.
class DistantStore final : public Store {
 public:
  DistantStore(const Road& road, std::shared_ptr<Store> store)
      : _road(road), _store(std::move(store)) {}

  Task<Core::Util::Result<>> Connect() override {
    // The lambdas copy their arguments, because the store is asked only after the first way, when
    // the caller's own may be gone.
    return Send([=, this] { return _store->Connect(); });
  }
  Products FetchProducts(std::vector<std::string> ids) override {
    return Send([=, this] { return _store->FetchProducts(ids); });
  }
  Task<Sale> Buy(PurchaseRequest request) override {
    // Called when the game asks, before the road, so a test hears of the attempt even if the store
    // is away.
    if (on_buy) on_buy(request.ProductId);
    return Send([=, this] { return _store->Buy(request); });
  }
  Task<std::vector<Sale>> FetchOwned() override {
    return Send([=, this] { return _store->FetchOwned(); });
  }
  Task<Core::Util::Result<>> Finish(StorePurchase purchase, std::string type) override {
    if (on_finish) on_finish(purchase);
    return Send([=, this] { return _store->Finish(purchase, type); });
  }
  Answer<std::vector<StorePurchase>> FetchReceipts() override {
    return Send([=, this] { return _store->FetchReceipts(); });
  }
  Answer<StoreCountry> FetchCountry() override {
    return Send([=, this] { return _store->FetchCountry(); });
  }
  Engine::Handle OnSale(std::function<void(const Sale&)> listener) override {
    // What the store tells by itself doesn't take the road: neither the delay nor `is_away` holds
    // it up.
    return _store->OnSale(std::move(listener));
  }

  Engine::Handle OnStep(std::function<void(const Taxonomy& step)> listener) override {
    return _store->OnStep(std::move(listener));
  }

  const char* TimeoutText() const override { return _store->TimeoutText(); }
  std::optional<std::set<std::string>> ProductsInFlight() const override {
    // A set that a test has put here wins, even an empty one. Without it the real store answers.
    return in_flight ? in_flight : _store->ProductsInFlight();
  }

  /// It hears nothing, and says nothing.
  bool is_away = false;
  std::optional<std::set<std::string>> in_flight;
  std::function<void(const std::string& product)> on_buy;
  std::function<void(const StorePurchase& purchase)> on_finish;

 private:
  template <class Ask>
  std::invoke_result_t<Ask> Send(Ask ask) {
    // Both ways are travelled apart. If the store goes away between them, it has done what it was
    // asked, but the game doesn't hear of it: a player may have paid while the answer is lost.
    co_await Travel();
    auto answer = co_await ask();
    co_await Travel();
    co_return answer;
  }
  Task<> Travel() const {
    co_await _road.Travel();
    // Looked at after the delay, at the end of each way. Nothing completes `_silence`, so a call
    // that has come here stays unanswered even when `is_away` is false again.
    if (is_away) co_await _silence.Task();
  }

  // Only a reference: the road has to outlive the store. It is the fixture's, which outlives each
  // Game.
  const Road& _road;
  const std::shared_ptr<Store> _store;
  const Engine::TaskCompletionSource<> _silence;
};

/// What outlives each launch of the game: the services, the phone, and the player who decides.
class PurchaserFixture : public testing::Test {
 protected:
  struct Game;

  PurchaserFixture() {
    road.serve = [this](HttpRequest request) {
      request.url.erase(0, Address.size() - 1);
      return services.Answer(request);
    };
    // The services get the key with which Sign signs receipts. A test that changes `store_key`
    // later doesn't change this row.
    world.database.Run("INSERT INTO key VALUES ('store', ?)", store_key);
    AddPlayer();
  }

  // Runs after each test, so that each one also checks that nothing secret was logged or counted.
  void TearDown() override {
    // None of these may be logged: the store's tokens, its signatures, and the player's own token.
    const re2::RE2 secret(R"(\b[0-9a-f]{32}\b|[\w+/]{100}|purchaseToken)");
    steps.insert(steps.end(), logged.begin(), logged.end());
    for (const std::string& text : steps) {
      ASSERT_FALSE(re2::RE2::PartialMatch(text, secret)) << text;
      for (const std::string& token : tokens) {
        ASSERT_THAT(text, testing::Not(testing::HasSubstr(token)));
      }
    }
  }

  int AddPlayer() {
    const auto answer = services.Answer({.method = "POST",
                                         .url = "/qis/v2/app/5000001/account/create",
                                         .body = R"({"locale":"en_US","custom_attributes":{}})"});
    const auto json = Core::JsonUtil::Json::Deserialize(answer.body);
    const JsonObject& account = json.As<JsonObject>()->GetDictionary("data");
    tokens.push_back(account.GetDictionary("qis_token").GetString("token"));
    // The number is worked out, not read from the answer: the first player is 1000, the second
    // 1001. This counts on the services numbering accounts in the order in which they are made
    // here.
    return Buyer + static_cast<int>(tokens.size()) - 1;
  }
  /// Whether the payments service is asked to book what somebody has paid.
  static bool IsReceipt(const HttpRequest& request) {
    // The end of the text is part of the pattern, so a longer path counts only if it goes on with
    // "/for/".
    return re2::RE2::PartialMatch(request.url, "v3/transactions(/for/.*)?$");
  }
  int Coins(int who = Buyer) { return world.players.Get(who).Coins; }
  /// Stores sign all that they have sold whenever they tell of it.
  const std::string& Sign(std::string_view receipt) {
    // Kept by key and receipt, so the same receipt has the same signature each time, and a new key
    // gives another. The reference stays valid when more are added, as a map doesn't move its
    // elements.
    std::string& signature = signatures[{store_key, std::string(receipt)}];
    if (signature.empty()) signature = Core::Util::Signatures::Sign(receipt, store_key);
    return signature;
  }
  std::string Pending() const {
    std::error_code error;
    return Engine::ReadFile(phone.Path() / "passthrough_data_repository.json", error);
  }

  const Engine::Workers no_threads{0};
  const Testing::ConsoleTexts logged;
  // The services live by this clock, and a Game only takes its start from it. Game::Run doesn't
  // move it, so a test has to advance it for time to pass at the services or before the next
  // launch.
  Engine::SteppedClock clock{Engine::UtcTime(std::chrono::seconds(1798027200))};
  Engine::Random random{7};
  Glintara::Servers::World world{clock, random, {}};
  Glintara::Servers::WebServices services{world};
  /// With which the players are signed in.
  std::vector<std::string> tokens;
  // Each launch uses this folder, so what one has saved, and what the local store has sold, is
  // there for the next.
  const Engine::TemporaryFolder phone;
  Road road;
  std::string store = StoreKind::GooglePlay;
  /// With which the stores sign. To make a key takes longer than most tests.
  std::string store_key = [] {
    // Made once for the whole program. Each test gets a copy, which it may replace.
    static const std::string key = Core::Util::Signatures::NewPrivateKey();
    return key;
  }();
  std::map<std::pair<std::string, std::string>, std::string> signatures;
  /// What the simulated store makes of purchases.
  std::function<SimulatorPurchaseConfig()> simulation = [] { return SimulatorPurchaseConfig(); };
  std::function<LocalBilling::Answer()> player = [] { return LocalBilling::Answer::Pay; };
  std::shared_ptr<Core::Platform::DeviceInfoBase> device =
      std::make_shared<Core::Platform::DeviceInfoBase>();
  std::optional<std::string> built_in_catalog;
  std::string price_list = Engine::TextResource("LocalStore").value_or("");
  /// What telemetry was told.
  std::vector<std::string> steps;
};

/// A launch of the game, with a shop that finishes what was bought. Its end is sudden.
struct PurchaserFixture::Game {
  explicit Game(PurchaserFixture& its_town, std::uint64_t seed = 1, int who = Buyer)
      : town(its_town), random(seed) {
    // Comes after all members are built, since the client has to be there.
    SignIn(who);
  }

  void SignIn(int who, bool is_guest = false) {
    // Player 1000 gets the id 3001000 and the first token. For a player whom AddPlayer hasn't
    // made, `at` throws.
    client->SetSession(std::make_shared<Common::ServiceSession>(
        Common::ServiceSession{.Qid = Common::Qid(3000000 + who),
                               .PlayerId = Common::Pid(3000000 + who),
                               .Token = town.tokens.at(who - Buyer),
                               .IsGuest = is_guest}));
  }
  void Run(Engine::Seconds time) {
    // Goes in whole steps of 50 ms: 120 ms take three frames and end at 150 ms. The clock moves
    // before each frame, so the frame sees the new time.
    for (const auto end = clock.RealTime() + time; clock.RealTime() < end;) {
      clock.Advance(50ms);
      loop.RunFrame();
    }
  }
  Task<PurchaseResult> Buy(const std::string& product) {
    PurchasableItem item;
    item.ProductCode = item.ProductId = product;
    purchaser->Initialize();
    // This only starts the purchase. The test has to call Run until the task has ended.
    return purchaser->Purchase(PurchaseRequest(item));
  }

  // The order of the members matters. Each is built from those above it: the store needs the book
  // and the payments service, and the purchaser needs the store. They go in reverse, so the
  // listeners are removed before the lists that they write to, and the loop outlives all that runs
  // on it.
  PurchaserFixture& town;
  Engine::SteppedClock clock{town.clock.UtcNow()};
  Engine::Random random;
  Engine::FrameLoop loop{clock, random};
  const std::shared_ptr<Core::Net::WebClientBase> web =
      std::make_shared<Core::Net::EngineWebClient>(
          Core::Net::NetSettings{},
          std::make_shared<Testing::FakeHttp>(
              [this](const HttpRequest& request) { return Ask(town.road, request); }));
  const std::shared_ptr<Common::ServiceClient> client = std::make_shared<Common::ServiceClient>(
      web,
      Common::ServicesSettings{.QorvelAppId = "5000001", .QorvelServiceUrl = std::string(Address)},
      town.device);
  const std::shared_ptr<LocalStoreBook> book = std::make_shared<LocalStoreBook>(
      town.price_list, town.phone.Path() / "book",
      [this](const auto&) { return AskPlayer(town.road, town.player); });
  // The catalogue has the same host as Address, so its requests fit what the fixture's `serve`
  // cuts off.
  const PurchaseSettings settings{.Store = town.store,
                                  .AppId = "5000001",
                                  .CatalogHost = "localhost:8443",
                                  .ClientSharedKey = CatalogKey,
                                  .WebShopHost = "shop.example",
                                  .Validation = {100, 3s, 1.5, 15s}};
  const std::shared_ptr<PaymentsService> payments =
      std::make_shared<PaymentsService>(client, settings, town.device);
  const std::shared_ptr<DistantStore> store =
      std::make_shared<DistantStore>(town.road, MakeStore());
  std::shared_ptr<InAppPurchaser> purchaser = std::make_shared<InAppPurchaser>(
      InAppPurchaser::Parts{
          .Store = store,
          .Payments = payments,
          .Catalog = std::make_shared<CatalogService>(web, settings),
          .Folder = town.phone.Path(),
          .BuiltInCatalog = town.built_in_catalog,
          .Count =
              [this](const Taxonomy& step, const std::string& attribute, std::int64_t value) {
                // An absent level leaves its place empty between the spaces. A count without
                // family and genus has three spaces between the product and the attribute, so a
                // test that compares whole lines has to write them.
                town.steps.push_back(step.Kingdom.value_or("") + ' ' + step.Phylum.value_or("") +
                                     ' ' + step.Class.value_or("") + ' ' +
                                     step.Family.value_or("") + ' ' + step.Genus.value_or("") +
                                     ' ' + attribute + ' ' + std::to_string(value));
              }},
      settings);
  std::vector<CompletedPurchase> shown;
  std::vector<std::string> news;
  Engine::Handle listening =
      purchaser->OnPurchaseCompleted([this](const CompletedPurchase& purchase) {
        // Noted before it is finished, and each time, so goods that are shown twice are in the
        // list twice.
        shown.push_back(purchase);
        purchaser->FinishTransaction(purchase.TransactionId);
      });
  Engine::Handle hearing = purchaser->OnPurchaseNews([this](const PurchaseNews& one) {
    // The state and the product, then " ?" when nobody knows the request, and " soon" when the
    // purchase will end by itself.
    news.push_back(Core::ToText(one.State) + ' ' + one.ProductId + (one.Request ? "" : " ?") +
                   (one.WillComplete ? " soon" : ""));
  });

 private:
  std::shared_ptr<Store> MakeStore() {
    const auto sign = [this](std::string_view receipt) { return town.Sign(receipt); };
    if (town.store == StoreKind::Amazon) {
      return std::make_shared<AmazonStore>(
          std::make_shared<Engine::LocalAmazonBilling>(book, sign));
    }
    if (town.store == StoreKind::GooglePlay) {
      return std::make_shared<GooglePlayStore>(std::make_shared<LocalBilling>(book, sign), "");
    }
    if (town.store == StoreKind::Apple) {
      return std::make_shared<AppleStore>(std::make_shared<LocalAppleBilling>(book, sign));
    }
    // Any other name ends here. This store has its products from the web shop, through the same
    // client as the payments, so that fetching them takes the road too.
    return std::make_shared<SimulationStore>(
        [shop = WebShop(payments->Client())](auto ids) {
          return shop.FetchProducts(std::move(ids));
        },
        SimulatorStoreController{.OnPurchase =
                                     [this](const PurchaseRequest&) {
                                       // Asked at each purchase, so a test can change the outcome
                                       // while the Game runs.
                                       return Task<SimulatorPurchaseConfig>::Done(
                                           town.simulation());
                                     }},
        KeptText::InFile(town.phone.Path() / "simulated-purchases.json"));
  }
  // Static, and with a request of its own, so that a call still on the road when the Game ends
  // needs nothing of it but the fixture's road.
  static Task<HttpResponse> Ask(const Road& road, HttpRequest request) {
    co_await road.Travel();
    // With a delay of 2 s the services act after 2 s and the game hears of it after 4 s. A launch
    // that ends in between leaves a payment booked that the game doesn't know of.
    const auto response = road.serve(request);
    co_await road.Travel();
    co_return response;
  }
  // The player's function is copied when the question is put, so a change made while it is on its
  // way counts only for the next one.
  static Task<LocalBilling::Answer> AskPlayer(const Road& road,
                                              std::function<LocalBilling::Answer()> player) {
    co_await road.Travel();
    co_return player();
  }
};

}  // namespace Qorvel::Payments
