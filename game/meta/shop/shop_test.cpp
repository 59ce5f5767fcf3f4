/*
 * Drives the shop with taps and checks what the player sees, what the server has booked and what
 * is tracked. The fixture signs in, fetches the catalogue and opens the popup before each test. A
 * tap on a card then leads through the purchaser to a local store, which waits for a while before
 * it takes the answer that the test has chosen. Requests to the web go straight to services in the
 * same process. Tests move time on with main.Run, so their seconds have to outlast the delays they
 * wait for.
 */
#include <gmock/gmock.h>

#include "backend/services/web_services.h"
#include "backend/settings/client_settings.h"
#include "core/json/json.h"
#include "core/signals/signal_bus.h"
#include "core/values/signatures.h"
#include "core/web/engine_web_client.h"
#include "engine/device/local_billing.h"
#include "engine/runtime/waits.h"
#include "engine/stage/touch/pages.h"
#include "engine/storage/temporary_folder.h"
#include "engine/storage/text_resource.h"
#include "framework/adapters/tracked_events_fixture.h"
#include "framework/log/qtr_logger.h"
#include "game/boosters/booster_coin_buy.h"
#include "game/match3/moves/booster_type.h"
#include "game/meta/shop/shop_item_view.h"
#include "game/meta/shop/store_system.h"
#include "game/protocol/messages/player_responses.h"
#include "game/shell/info_popup.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/shop_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/popup_fixture.h"
#include "game/shell/signals/connection_signals.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/player_signals.h"
#include "game/systems/user_ui_system.h"
#include "purchases/stores/google_play_store.h"
#include "testing/fake_http.h"

namespace Glintara::Views::Shop {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using namespace Qorvel::Payments;
using Data::BoosterClass;
using Data::EBoosterType;
using Pennoro::Core::Signals::SignalBus;
using Servers::ClientSettings::CatalogKey;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;
using testing::StartsWith;
namespace Common = Qorvel::Qdk::Services::Common;

constexpr std::string_view Address = "https://localhost:8443/";

/// The shop in a lobby that has nothing else, with the services and the store behind it.
class ShopTest : public PopupTest {
 protected:
  ShopTest() {
    // The line bomb comes with episode 1, so it is still locked when a test begins. The tests of
    // bundles unlock it by updating the user to that episode.
    boosters.SetBoostersResponse(
        {.Boosters = {
             {.Id = EBoosterType::Ice, .Type = BoosterClass::Attack, .IsDefault = true},
             {.Id = EBoosterType::Lightning, .Type = BoosterClass::Score},
             {.Id = EBoosterType::LineBomb, .Type = BoosterClass::Score, .EpisodeIndex = 1}}});
    // The session has to be there before the purchaser starts. Without one its first fetch fails,
    // which is what WhoOpensItGetsTodaysPrices makes use of.
    SignIn();
    purchaser->Initialize();
    purchaser->FetchProducts();
    main.Run(1s);
    popups.ShowPopup<Qtr::Popups::PopupBase>("Popup - Shop");
    main.Run(1s);
    shop = popups.CurrentPopup()->Owner();
  }

  // Each call creates an account and replaces the client's session. Only the token comes from the
  // answer; the ids in the session are the same each time.
  void SignIn() {
    const auto account = services.Answer({.method = "POST",
                                          .url = "/qis/v2/app/5000001/account/create",
                                          .body = R"({"locale":"en_US","custom_attributes":{}})"});
    const auto json = Qorvel::Core::JsonUtil::Json::Deserialize(account.body);
    client->SetSession(std::make_shared<Common::ServiceSession>(
        Common::ServiceSession{.Qid = Common::Qid(3001000),
                               .PlayerId = Common::Pid(3001000),
                               .Token = json.As<Qorvel::Core::JsonUtil::JsonObject>()
                                            ->GetDictionary("data")
                                            .GetDictionary("qis_token")
                                            .GetString("token")}));
  }

  /// "12,000 €21.99", "STARTER PACK €2.29 +3 +500".
  std::vector<std::string> Shelf(const char* name) const {
    // One text per card, in the order of the children. Cards of coins have no "Contents", so their
    // text ends with the price, while a bundle's goes on with the count of each part.
    std::vector<std::string> texts;
    for (const Object* item : shop->Child(name)->Children()) {
      const auto read = [](const Object& in, const char* part) {
        return in.Child(part)->Get<Text>()->GetText();
      };
      std::string& text = texts.emplace_back(read(*item, "Title") + ' ' + read(*item, "Price"));
      const Object* contents = item->Child("Contents");
      if (!contents) continue;
      for (const Object* content : contents->Children()) text += ' ' + read(*content, "Count");
    }
    return texts;
  }

  /// Buys the largest pack of coins. Returns the text of the message that follows, and closes it.
  std::string MessageAfter(LocalBilling::Answer given) {
    // The store reads the answer only when its delay is over, and the answer stays set for later
    // purchases. The half second in Buy and the 4 s here outlast the usual 2 s of thinking. When
    // the shop itself is in front again, there was no message and the result is empty.
    answer = given;
    Buy("Content", 0);
    main.Run(4s);
    const Object& box = popups.CurrentPopup()->Owner();
    if (&box == &*shop) return "";
    const std::string message = box.Child("Message")->Get<Text>()->GetText();
    Testing::Tap(*box.Child("Close"));
    main.Run(1s);
    return message;
  }

  /// With a tap on the picture: all of a card is its button.
  void Buy(const char* shelf, std::size_t index) {
    Testing::Tap(*shop->Child(shelf)->Children()[index]->Child("Picture"));
    main.Run(0.5s);
  }

  // Members are made in this order and destroyed in the reverse one, and later ones use earlier
  // ones: the services need the world, the web client needs the services, and the purchaser needs
  // nearly all of them. Moving one up could hand out something that doesn't exist yet.
  Servers::World world{main.clock, main.random, {}};
  Servers::WebServices services{world};
  const TemporaryFolder phone;

  const std::shared_ptr<Qorvel::Core::Platform::DeviceInfoBase> device =
      std::make_shared<Qorvel::Core::Platform::DeviceInfoBase>();
  const std::shared_ptr<Qorvel::Core::Net::WebClientBase> web =
      std::make_shared<Qorvel::Core::Net::EngineWebClient>(
          Qorvel::Core::Net::NetSettings{},
          std::make_shared<Testing::FakeHttp>([this](HttpRequest request) {
            // Cuts off the scheme and the host but leaves the slash. The address has 23
            // characters, so 22 go, and the services get a path that starts with "/", like the one
            // in SignIn.
            request.url.erase(0, Address.size() - 1);
            return Task<HttpResponse>::Done(services.Answer(request));
          }));
  const std::shared_ptr<Common::ServiceClient> client = std::make_shared<Common::ServiceClient>(
      web,
      Common::ServicesSettings{.QorvelAppId = "5000001", .QorvelServiceUrl = std::string(Address)},
      device);
  /// What the player says to the price, after a moment.
  LocalBilling::Answer answer = LocalBilling::Answer::Pay;
  Seconds thinking_time = 2s;
  const PurchaseSettings settings{
      .AppId = "5000001", .CatalogHost = "localhost:8443", .ClientSharedKey = CatalogKey};
  // The folder decides which phone this is: the same folder again stands for the next launch on
  // that phone, and a new one for a first start. The store's book is kept in it too.
  std::shared_ptr<InAppPurchaser> MakePurchaser(const std::filesystem::path& folder) {
    const auto book =
        std::make_shared<LocalStoreBook>(TextResource("LocalStore").value_or(""), folder / "book",
                                         [this](const auto&) -> Task<LocalBilling::Answer> {
                                           // Both fields are read through the fixture, not copied:
                                           // the time when the store asks, and the answer only
                                           // after the delay. A test must therefore set the time
                                           // before it buys.
                                           co_await Delay(thinking_time);
                                           co_return answer;
                                         });
    // The key comes from the same world that the services are built on, so receipts are signed
    // with a key that belongs to this server.
    const auto sign = [this](std::string_view receipt) {
      return Qorvel::Core::Util::Signatures::Sign(receipt, world.keys.StoreKey());
    };
    return std::make_shared<InAppPurchaser>(
        InAppPurchaser::Parts{
            .Store = std::make_shared<Qorvel::Payments::GooglePlayStore>(
                std::make_shared<LocalBilling>(book, sign), ""),
            .Payments = std::make_shared<PaymentsService>(client, settings, device),
            .Catalog = std::make_shared<CatalogService>(web, settings),
            .Folder = folder,
            .Count = [](auto&&...) {}},
        settings);
  }
  const std::shared_ptr<InAppPurchaser> purchaser = MakePurchaser(phone.Path());

  Data::UserDataModel user;
  Data::BoostersModel boosters;
  Data::ShopModel shop_model;
  Systems::UserUISystem shown;
  Systems::Store::StoreSystem store{*purchaser};
  Qtr::Tracking::TrackedEvents telemetry;
  Ref<Object> shop;
};

TEST_F(ShopTest, ShowsWhatThePlayersEpisodeOffers) {
  // Bundles keep the store's order, the cheapest first, while the packs of coins are turned round.
  // The bundle for the next episode is missing here.
  EXPECT_THAT(Shelf("Bundles"),
              ElementsAre("STARTER PACK €2.29 +3 +500", "LAGOON CHEST €5.49 +5 +1,500 30 min"));
  EXPECT_THAT(Shelf("Content"), ElementsAre("45,000 €54.99", "16,000 €21.99", "7,000 €10.99",
                                            "3,000 €5.49", "500 €1.09"));
  EXPECT_FALSE(shop->Child("SaleAwning")->IsShown());

  popups.ClearAndDismiss();
  main.Run(1s);
  // Set while no shop is open, so it is the next popup that has to show it. The field for the shop
  // still means the first popup, which is why the new one is looked up below.
  shop_model.HasSale = true;
  popups.ShowPopup<Qtr::Popups::PopupBase>("Popup - Shop");
  main.Run(1s);
  EXPECT_TRUE(popups.CurrentPopup()->Owner().Child("SaleAwning")->IsShown());
}

TEST_F(ShopTest, TheFirstStartShowsWhatTheGameBringsAlong) {
  const auto offer = [](const InAppPurchaser& one) {
    std::vector<
        std::tuple<std::string, std::vector<std::string>, std::map<std::string, std::int64_t>>>
        items;
    for (const PurchasableItem& item : one.PurchasableItems()) {
      items.emplace_back(item.ProductCode, item.Tags, item.Adjustments);
    }
    return items;
  };
  const TemporaryFolder new_phone;
  const auto first_start = MakePurchaser(new_phone.Path());
  // Nothing is fetched and no time passes after this, so the offer can't come from the web. It is
  // compared with the fetched one by codes, tags and adjustments, but not by prices.
  first_start->Initialize();
  EXPECT_EQ(offer(*first_start), offer(*purchaser)) << "scripts/make_catalog brings it up to date";
}

TEST_F(ShopTest, WhoseLoginHasExpiredLogsInAnewBeforeTheyPay) {
  int logins = 0;
  const auto listening =
      SignalBus::Get<Config::ReconnectAfterTimeLapseSignal>().AddListener([&] { ++logins; });
  // After 31 days the session from the constructor is too old. The purchase fails, but since the
  // store system asks for a new login it ends the sale without a message, so the text is empty.
  world.ahead = std::chrono::days(31);
  EXPECT_EQ(MessageAfter(LocalBilling::Answer::Pay), "");
  EXPECT_EQ(logins, 1);
  EXPECT_FALSE(std::filesystem::exists(phone.Path() / "book")) << "the store has sold nothing";
  SignIn();
  EXPECT_EQ(MessageAfter(LocalBilling::Answer::Pay), "");
  EXPECT_EQ(logins, 1);
  // The second SignIn has made another account, 1001. It starts with 500 coins and gets the 45,000
  // of the largest pack once, although the player has tapped twice.
  EXPECT_EQ(world.players.Get(1001).Coins, 45'500);
}

TEST_F(ShopTest, AnUpdateTakesNoButtonFromUnderAFinger) {
  const auto button = Testing::PixelOf(shop->Child("Content/CoinPack/Buy")->Position());
  touches.Begin(0, button);
  // The new catalogue arrives between touch and release. The release has to count as a tap all the
  // same, so the card under the finger must outlive the update.
  purchaser->FetchProducts();
  main.Run(0.1s);
  touches.End(0, button);
  main.Run(0.5s);
  EXPECT_NE(popups.CurrentPopup()->Owner().Name(), shop->Name()) << "a box asks for patience";
  // Lets the purchase come to its end before the offer changes again.
  main.Run(5s);

  Network::Socket::Response::UserInfoChangeResponse change;
  change.EpisodeIndex = 1;
  // Offer reads the episode whenever it is called and now looks for the tag "ep1". The fetch after
  // this gives the listeners of OnOfferChange a reason to call it again.
  user.Update(change);
  purchaser->FetchProducts();
  main.Run(0.1s);
  EXPECT_THAT(Shelf("Bundles"), SizeIs(3)) << "the new episode brings another one";
}

TEST_F(ShopTest, WhoOpensItGetsTodaysPrices) {
  using enum PurchasableItemsStatus;
  popups.ClearAndDismiss();
  main.Run(1s);
  const auto next_launch = MakePurchaser(phone.Path());
  // Takes the place of the fixture's store as the current one, so the popup below asks this one
  // for prices.
  const Systems::Store::StoreSystem next_store{*next_launch};
  client->SetSession(nullptr);
  next_launch->Initialize();
  main.Run(20s);
  SignIn();
  main.Run(1s);
  // Signing in alone hasn't brought the prices within a second. So the success below is due to the
  // opening of the shop, which calls CatchUpOnPrices.
  EXPECT_NE(next_launch->Items().Status(), Successful) << "the store was closed";
  popups.ShowPopup<Qtr::Popups::PopupBase>("Popup - Shop");
  main.Run(1s);
  EXPECT_EQ(next_launch->Items().Status(), Successful);
}

TEST_F(ShopTest, TheDearestPackIsTheLargestPile) {
  auto packs = store.GetPurchasableCoinProducts();
  // Keeps the four cheapest, from 500 to 16,000 coins, and makes the last the largest by far. The
  // first card gets the picture coins_6 however few packs there are, and the others count down
  // from coins_4. Five billion doesn't fit in 32 bits, so the title also shows that the amount
  // isn't cut.
  packs.resize(4);
  packs.back().Adjustments = {{"Coins", 5'000'000'000}};
  std::vector<std::string> piles;
  for (const ShopItem& pack : ShowCoins(packs)) piles.push_back(pack.Picture);
  EXPECT_THAT(piles, ElementsAre("coins_6", "coins_4", "coins_3", "coins_2"));
  EXPECT_EQ(ShowCoins(packs).front().Title, "5,000,000,000");
}

TEST_F(ShopTest, ADotTurnsToItsBundle) {
  const Ref<Pages> bundles = shop->Child("Bundles")->Get<Pages>();
  Testing::Tap(*shop->Child("Dots")->Children()[1]);
  main.Run(0.5s);
  // Position counts in bundles: 0 is the first and 1 the second. Half a second after the tap the
  // page is past the middle but still moving, and then it has to stop at exactly 1.
  EXPECT_GT(bundles->Position(), 0.5f);
  EXPECT_LT(bundles->Position(), 1);
  main.Run(0.5s);
  EXPECT_EQ(bundles->Position(), 1);
}

TEST_F(ShopTest, ShowsNoBundleWithBoostersThatAreLocked) {
  PurchasableItem bundle;
  bundle.Name = "Two (Offer)";
  // Booster_14 is the line bomb, which keeps the bundle away until episode 1. "Booster_?" has no
  // number; it adds no part and doesn't hold the bundle back.
  bundle.Adjustments = {{"Booster_14", 1}, {"Booster_?", 1}, {"Coins", 5'000'000'000}};
  EXPECT_THAT(ShowBundles({bundle}), IsEmpty());
  Network::Socket::Response::UserInfoChangeResponse change;
  change.EpisodeIndex = 1;
  user.Update(change);
  const auto shown_now = ShowBundles({bundle});
  ASSERT_EQ(shown_now.size(), 1);
  // The name is cut at the bracket and put in capitals; the space before the bracket stays.
  EXPECT_EQ(shown_now[0].Title, "TWO ");
  EXPECT_THAT(shown_now[0].Contents, ElementsAre(ShopItem::Content{"booster_linebomb", "+1"},
                                                 ShopItem::Content{"icon_coin", "+5,000,000,000"}));
}

TEST_F(ShopTest, WhatIsBoughtFliesToThePlayersOthers) {
  std::vector<std::string> seen;
  const auto coins = SignalBus::Get<Config::PlayCurrencyAnimationSignal>().AddListener(
      [&](EEffectType, Vector2) { seen.push_back("coins"); });
  const auto booster = SignalBus::Get<Config::PlayBoosterAnimationSignal>().AddListener(
      [&](const std::string& picture, Vector2) { seen.push_back(picture); });
  const auto page = SignalBus::Get<Config::LobbyPageChangeStartSignal>().AddListener(
      [&](Config::LobbyPage) { seen.push_back("page"); });

  Buy("Bundles", 0);
  EXPECT_NE(popups.CurrentPopup()->Owner().Name(), shop->Name()) << "a box asks for patience";
  // The box lies over the shop now, so this tap must not buy a second bundle. The coins below
  // prove it: 500 at the start and 500 from one Starter Pack make 1,000.
  Buy("Bundles", 0);
  EXPECT_THAT(seen, IsEmpty());
  main.Run(5s);
  // The order matters: coins first, then the booster, and the lobby turns its page last.
  EXPECT_THAT(seen, ElementsAre("coins", "booster_lightning", "page"));
  EXPECT_EQ(world.players.Get(1000).Coins, 1000);
  EXPECT_THAT(telemetry.Texts(),
              ElementsAre(StartsWith("purchase Shop store not_enough_popup coins:Starter Pack")));
}

TEST_F(ShopTest, WhoBuysInVainReadsWhy) {
  using enum LocalBilling::Answer;
  using Qtr::Systems::Logging::QtrLogger;
  // The log is read only for the first two answers, so it is closed again before the purchases
  // that stay pending.
  QtrLogger::Initialize({});
  EXPECT_EQ(MessageAfter(Cancel), "") << "they know";
  EXPECT_THAT(QtrLogger::ReadLogs().value(), Not(HasSubstr("ERROR")));
  EXPECT_THAT(MessageAfter(Decline), StartsWith("The payment didn't go through."));
  EXPECT_THAT(QtrLogger::ReadLogs().value(),
              HasSubstr("ERROR | [StoreController]::IAP try failed GooglePlay reported an error."));
  QtrLogger::Terminate();
  EXPECT_THAT(MessageAfter(Ask), StartsWith("Your purchase isn't confirmed yet."));
  // The store system has the same text for a purchase that has become pending and for one that is
  // already in progress, so the second attempt reads like the first.
  EXPECT_THAT(MessageAfter(Pay), StartsWith("Your purchase isn't confirmed yet."))
      << "it is the same one";
  EXPECT_THAT(telemetry.Texts(), IsEmpty());

  int flights = 0;
  const auto coins = SignalBus::Get<Config::PlayCurrencyAnimationSignal>().AddListener(
      [&](EEffectType, Vector2) { ++flights; });
  main.Run(30s);
  // Nobody waits for the purchase any more, so the store system tracks it and lets the coins fly.
  // That is why the event says "store" here, and not "not_enough_popup" as for a purchase that the
  // popup has waited for. One flight means that both attempts were a single purchase.
  EXPECT_EQ(flights, 1) << "by now somebody has approved the last one";
  EXPECT_THAT(telemetry.Texts(), ElementsAre(StartsWith("purchase Shop store store coins:")));
}

TEST_F(ShopTest, TheMessageGoesWhenTheCoinsCome) {
  answer = LocalBilling::Answer::Ask;
  Buy("Content", 0);
  main.Run(4s);
  EXPECT_NE(popups.CurrentPopup()->Owner().Name(), shop->Name()) << "the purchase isn't confirmed";
  main.Run(30s);
  // No tap has closed the message; the approval of the purchase did.
  EXPECT_EQ(popups.CurrentPopup()->Owner().Name(), shop->Name());
}

TEST_F(ShopTest, NobodyHasToWaitForASilentStore) {
  thinking_time = 60s;
  Buy("Content", 0);
  main.Run(10s);
  const Object& box = popups.CurrentPopup()->Owner();
  EXPECT_EQ(box.Child("Title")->Get<Text>()->GetText(), "Purchase");
  // Players can't leave at once: Close is still inactive after 10 s and has to work by 25 s.
  EXPECT_FALSE(box.Child("Close")->IsActive());
  main.Run(15s);
  // This tap ends the wait with an empty sale, though the store is still thinking. Its answer
  // comes after 60 s, within the last run, and finds nobody waiting, so the coins fly as for a
  // purchase approved late.
  Testing::Tap(*box.Child("Close"));
  main.Run(1s);
  EXPECT_EQ(popups.CurrentPopup()->Owner().Name(), shop->Name());

  int flights = 0;
  const auto coins = SignalBus::Get<Config::PlayCurrencyAnimationSignal>().AddListener(
      [&](EEffectType, Vector2) { ++flights; });
  main.Run(60s);
  EXPECT_EQ(flights, 1) << "the store has answered after all";
}

TEST_F(ShopTest, WhoLosesTheConnectionMeanwhileStillReadsHowThePurchaseEnded) {
  thinking_time = 10s;
  answer = LocalBilling::Answer::Decline;
  Buy("Content", 0);
  main.Run(1s);
  // Takes the place of the waiting box after 1 s, while the store needs 10. This must not count as
  // the player's leaving, because that would end the sale without a message.
  Popup::ShowInfo({.Title = "Connection lost"}, Qtr::Popups::Replacing);
  main.Run(15s);
  const Object& box = popups.CurrentPopup()->Owner();
  EXPECT_THAT(box.Child("Message")->Get<Text>()->GetText(),
              StartsWith("The payment didn't go through."));
}

TEST_F(ShopTest, SellsCoinsToThoseWhoCannotPayForABooster) {
  popups.ClearAndDismiss();
  main.Run(1s);
  popups.ShowPopup<Popup::BoosterCoinBuy>(
      "Popup - Booster Coin Buy", Data::Booster{.Id = EBoosterType::Lightning, .CoinPrice = 25});
  main.Run(1s);
  Testing::Tap(*popups.CurrentPopup()->Owner().Child("One/Buy"));
  main.Run(1s);
  // The shop is recognized by its shelf of bundles, which the popup for the booster is not
  // expected to have.
  EXPECT_TRUE(popups.CurrentPopup()->Owner().Child("Bundles"));
}

}  // namespace
}  // namespace Glintara::Views::Shop
