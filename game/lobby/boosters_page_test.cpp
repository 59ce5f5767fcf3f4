/*
 * Tests the popup for choosing boosters, the sale that a card opens, and the lobby page that can
 * fetch the boosters again. The fixture fills the models and then opens the selection popup, so
 * tests begin with five known boosters. They act as the player by tapping, or as the server by
 * changing a model and then emitting the user info signal, upon which open views read the models
 * again. Two tests put a fake HTTP client behind the web service to control its answers.
 */
#include <gmock/gmock.h>

#include "core/signals/signal_bus.h"
#include "core/web/engine_web_client.h"
#include "framework/web/web_service.h"
#include "game/boosters/booster_coin_buy.h"
#include "game/boosters/booster_selection.h"
#include "game/boosters/booster_view.h"
#include "game/match3/moves/booster_type.h"
#include "game/protocol/messages/player_responses.h"
#include "game/shell/models/boosters_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/popup_fixture.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/player_signals.h"
#include "game/systems/user_ui_system.h"
#include "testing/fake_http.h"

namespace Glintara::Views {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using Data::BoosterClass;
using Data::EBoosterType;
using testing::ElementsAre;

class BoostersPageTest : public PopupTest {
 protected:
  BoostersPageTest() {
    // The models are filled before the popup opens, so that its first cards are already built from
    // them.
    boosters.SetBoostersResponse(
        {.CountFactor = 5,
         .PriceFactor = 0.9f,
         .Boosters = {
             {.Id = EBoosterType::Ice, .Type = BoosterClass::Attack, .IsDefault = true},
             {.Id = EBoosterType::Hammer, .Type = BoosterClass::Score, .IsDefault = true},
             {.Id = EBoosterType::Lightning, .Type = BoosterClass::Score, .InventoryOrder = 1},
             {.Id = EBoosterType::Meteor,
              .Type = BoosterClass::Score,
              .CoinPrice = 25,
              .InventoryOrder = 2},
             {.Id = EBoosterType::SlingShot,
              .Type = BoosterClass::Score,
              .InventoryOrder = 3,
              .EpisodeIndex = 1}}});
    boosters.SetInventory({{.Boosters = {{{static_cast<int>(EBoosterType::Lightning), 3}}}}});
    popups.ShowPopup<Popup::BoosterSelection>("Popup - Booster Selection");
    main.Run(1s);
    popup = dynamic_cast<Popup::BoosterSelection*>(popups.CurrentPopup().Get());
  }

  /// The first text on the card: how many the player has, or why there are none. A "*" marks the
  /// chosen booster.
  std::string Card(EBoosterType booster) {
    const Boosters::BoosterView& card = Find(booster);
    const auto read = [&card](const char* text) {
      const Object* shown = card.Owner().Child(text);
      return shown->IsShown() ? shown->Get<Text>()->GetText() : "";
    };
    const bool is_chosen = card.Owner().Child("Check")->IsShown();
    // Hidden texts add nothing, so a card that shows two states at once gives a text that no test
    // expects. For example, "3+*" means three in stock, a button to buy more, and chosen.
    return read("Count") + read("Endless") + read("Episode") + read("SoldOut") +
           (card.Owner().Child("Buy")->IsShown() ? "+" : "") + (is_chosen ? "*" : "");
  }

  /// The words in the bubbles that are open.
  std::vector<std::string> Hints() const {
    std::vector<std::string> hints;
    for (const Object* shelf : popup->Owner().Children()) {
      for (const char* bubble : {"Tooltip", "FirstTooltip"}) {
        const Object* hint = shelf->Child(bubble);
        // Not every child of the popup has such bubbles, so a missing one is skipped like a closed
        // one.
        if (!hint || !hint->IsShown()) continue;
        const Object* text = hint->Child("Text");
        hints.push_back(text->Get<Text>()->GetText());
        // The topmost thing that takes a touch at the middle of the words must be something else
        // than the text.
        EXPECT_NE(&drawing.TouchedAt(PixelOf(text->Position()))->Owner(), text)
            << "what it covers can be tapped";
      }
    }
    return hints;
  }

  void Tap(EBoosterType booster) {
    Testing::Tap(Find(booster).Owner());
    main.Run(0.5s);
  }

  // Searches all shelves at each call, so that no test holds on to a card while the models change.
  // A missing card throws, which fails the test at once.
  Boosters::BoosterView& Find(EBoosterType booster) {
    for (const Object* shelf : popup->Owner().Children()) {
      const Object* cards = shelf->Child("Cards");
      if (!cards) continue;
      for (const Object* card : cards->Children()) {
        auto* view = card->Get<Boosters::BoosterView>();
        if (view->Booster().Id == booster) return *view;
      }
    }
    throw std::logic_error("There is no such card.");
  }

  Data::UserDataModel user;
  Data::BoostersModel boosters;
  Systems::UserUISystem shown;
  Ref<Popup::BoosterSelection> popup;
};

TEST_F(BoostersPageTest, ShowsWhatThePlayerHasAndTakesNothingElseAlong) {
  using enum EBoosterType;
  const auto cards = [this] {
    return std::vector{Card(Ice), Card(Hammer), Card(Lightning), Card(Meteor), Card(SlingShot)};
  };
  // One booster of each class is chosen from the start: Ice for attack and Hammer for score, both
  // default and endless. SlingShot needs episode index 1, so it names the episode instead of
  // offering a sale.
  EXPECT_THAT(cards(), ElementsAre("∞*", "∞*", "3+", "None left+", "Episode 1"));

  // Only Lightning is both unlocked and in stock. The tap on SlingShot before it and the one on
  // Meteor after it must leave the choice alone.
  for (const EBoosterType booster : {SlingShot, Lightning, Meteor}) {
    Tap(booster);
    if (booster == SlingShot) {
      EXPECT_THAT(Hints(), ElementsAre("You need to unlock episode 1\nfor this booster"));
    }
  }
  EXPECT_EQ(boosters.Selected().Score, Lightning);
  // Choosing Lightning takes the mark from Hammer, which has the same class, but not from Ice.
  EXPECT_THAT(cards(), ElementsAre("∞*", "∞", "3+*", "None left+", "Episode 1"));

  // The player has used a booster in a match, and reached the next episode.
  boosters.SetInventory({{.Boosters = {{{static_cast<int>(Lightning), 2}}}}});
  Network::Socket::Response::UserInfoChangeResponse change;
  // Index 1 unlocks SlingShot. The player has none, so its card changes from "Episode 1" to "None
  // left+".
  change.EpisodeIndex = 1;
  user.Update(change);
  Pennoro::Core::Signals::SignalBus::Get<Config::UserInfoChangeResponseSignal>().Emit(change);
  // No frame runs after the signal, so the cards must have changed while it was emitted.
  EXPECT_THAT(cards(), ElementsAre("∞*", "∞", "2+*", "None left+", "None left+"));
}

TEST_F(BoostersPageTest, NobodyBuysWhatOnlyALaterVersionKnows) {
  boosters.SetBoostersResponse(
      {.Boosters = {{.Id = EBoosterType::Ice, .Type = BoosterClass::Attack, .IsDefault = true},
                    {.Id = EBoosterType::Tornado, .Type = BoosterClass::Score}}});
  // An empty change is enough to make the open popup take up the new list, including the card for
  // Tornado.
  Pennoro::Core::Signals::SignalBus::Get<Config::UserInfoChangeResponseSignal>().Emit({});
  const Object& card = Find(EBoosterType::Tornado).Owner();
  EXPECT_FALSE(card.Child("Buy")->IsShown());
  Tap(EBoosterType::Tornado);
  // The tap must not open a sale: the selection is still the popup in front.
  EXPECT_EQ(popups.CurrentPopup(), popup);
}

TEST_F(BoostersPageTest, WhoBuysABoosterHasChosenIt) {
  Tap(EBoosterType::Meteor);
  main.Run(1s);
  // The `Ref` turns empty when the sale is destroyed, which the last check of this test relies on.
  const Ref<Popup::BoosterCoinBuy> sale =
      dynamic_cast<Popup::BoosterCoinBuy*>(popups.CurrentPopup().Get());
  ASSERT_TRUE(sale);
  const auto price = [&sale](const char* path) {
    return sale->Owner().Child(path)->Get<Text>()->GetText();
  };
  EXPECT_EQ(price("One/Buy/Text"), "25");
  // 25 times 0.9 is 22.5, which becomes 22 and not 23.
  EXPECT_EQ(price("Several/Buy/Text"), "22") << "0.9 of it, and halves go to the even price";

  // Stands for the server's answer to a purchase: one Meteor arrives, without any tap on a price.
  // This alone must choose the booster and close the sale.
  boosters.SetInventory({{.Boosters = {{{static_cast<int>(EBoosterType::Meteor), 1}}}}});
  Pennoro::Core::Signals::SignalBus::Get<Config::UserInfoChangeResponseSignal>().Emit({});
  main.Run(1s);
  EXPECT_EQ(boosters.Selected().Score, EBoosterType::Meteor);
  EXPECT_FALSE(sale);
}

TEST_F(BoostersPageTest, TheLastCoinsBuyABoosterAndARefusalCanBeTriedAgain) {
  // Every request is refused with status 500.
  const auto http = std::make_shared<Testing::FakeHttp>(Engine::HttpResponse{.status = 500});
  Qtr::Web::WebService web_service{
      {.BaseUrl = "https://game.example"},
      std::make_shared<Qorvel::Core::Net::EngineWebClient>(Qorvel::Core::Net::NetSettings(), http)};
  Network::Socket::Response::UserInfoChangeResponse change;
  // Exactly the price of one Meteor, so having just enough must count as enough.
  change.Coins = 25;
  user.Update(change);
  Tap(EBoosterType::Meteor);
  main.Run(1s);
  const Ref<Qtr::Popups::PopupBase> sale = popups.CurrentPopup();
  // The first round buys one, the second buys several. The number of requests so far equals the
  // round, which shows that each tap has sent exactly one.
  for (const int orders : {1, 2}) {
    Testing::Tap(*sale->Owner().Child(orders == 1 ? "One/Buy" : "Several/Buy"));
    main.Run(1s);
    ASSERT_EQ(std::ssize(http->Requests()), orders);
    ASSERT_NE(popups.CurrentPopup(), sale) << "a message";
    // Once the message is closed, the same sale must take the next tap, or the second round would
    // send nothing.
    Testing::Tap(*popups.CurrentPopup()->Owner().Child("Close"));
    main.Run(1s);
  }
  // The second order is for five, the `CountFactor` that the fixture has set.
  EXPECT_THAT(http->Requests().back().body, testing::HasSubstr(R"("a":5)"));
}

TEST_F(BoostersPageTest, WhoGotNoneAtTheLoginReadsSoAndGetsThemLater) {
  // Replaces the fixture's boosters by an empty list, as after a login that brought none.
  boosters.SetBoostersResponse({});
  // The fake client holds this by reference, so a new value changes what the next request gets.
  Engine::HttpResponse answer{.status = 500};
  Qtr::Web::WebService web_service{{.BaseUrl = "https://game.example"},
                                   std::make_shared<Qorvel::Core::Net::EngineWebClient>(
                                       Qorvel::Core::Net::NetSettings(),
                                       std::make_shared<Testing::FakeHttp>([&answer](const auto&) {
                                         return Engine::Task<Engine::HttpResponse>::Done(answer);
                                       }))};
  const Object& page = *stage.LoadScene("BoostersPage");
  const auto open = [&] {
    Pennoro::Core::Signals::SignalBus::Get<Config::LobbyPageChangeStartSignal>().Emit(
        Config::LobbyPage::Boosters);
    main.Run(0.1s);
  };
  open();
  EXPECT_TRUE(page.Child("Retry")->IsShown());
  // The list has one default booster, which the last check reads back as Ice.
  answer = {.status = 200, .body = R"({"error":0,"l":[{"i":2,"t":0,"d":true}]})"};
  // Opening the page again is enough to fetch; nobody taps the button.
  open();
  EXPECT_FALSE(page.Child("Retry")->IsShown());
  EXPECT_TRUE(page.Child("Cards")->IsShown());
  EXPECT_EQ(page.Child("Cards")->Children().size(), 1U);
  EXPECT_THAT(boosters.GetEpisodeBoosters(0), ElementsAre(EBoosterType::Ice));
}

}  // namespace
}  // namespace Glintara::Views
