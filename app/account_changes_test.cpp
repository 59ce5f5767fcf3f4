/*
 * Checks who gets the goods when a purchase is paid but not booked before the account changes. The
 * test runs the whole game against a served backend, buys while the payments service fails, signs
 * in as somebody else, and then counts purchases in the backend's database. Its end returns to the
 * first buyer, to see that the coins of both purchases are shown.
 */
#include <gtest/gtest.h>
#include <optional>

#include "app/buy_fixture.h"
#include "app/game.h"
#include "app/served_game_fixture.h"
#include "core/files/preferences.h"
#include "core/signals/signal_bus.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/touch/tap.h"
#include "framework/adapters/qis_authentication.h"
#include "game/flights/flight_target.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/signals/login_signals.h"
#include "game/shell/signals/player_signals.h"
#include "game/start/login_controller.h"

namespace Glintara {
namespace {

using namespace Engine;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Systems::Authentication::AuthenticationMethod;
using Qtr::Systems::Authentication::QisAuthentication;

/// Players who change their account while the payments service is out of order.
class AccountChangesTest : public testing::Test, protected ServedGame {
 protected:
  void Start() {
    game.emplace(main.loop, screen);
    game->drawing.SetWatched(false);
    WaitFor([] { return QisAuthentication::Current().Account().has_value(); }, "an account");
  }
  /// Signs out, and in again: as a guest, or with the social network.
  int ChangeAccount(AuthenticationMethod method) {
    // The logout has to be complete before the login begins. The result is the number of the new
    // player, which tests compare with that of the one before.
    auto& authentication = QisAuthentication::Current();
    const auto gone = authentication.Logout();
    WaitFor([&] { return gone.IsCompleted(); }, "the end of the account");
    const auto login = authentication.Login(method);
    WaitFor([&] { return login.IsCompleted(); }, "the next account");
    return Player();
  }
  // The database numbers its players without these three million, so the result fits `user_uid` in
  // `Purchases`.
  static int Player() { return std::stoi(QisAuthentication::Current().PlayerId()) - 3000000; }
  /// How many purchases the player has got.
  int Purchases(int player) {
    return *backend.Shared().database.Get<int>("SELECT count(*) FROM purchase WHERE user_uid = ?",
                                               player);
  }

  /// The money has gone, and the answer to the receipt doesn't come.
  void BuyInTrouble() {
    backend.Steer("answer /iap/v3/transactions 500 {}");
    Buy(*this, "glintara.coins1", "Pay");
  }

  Screen screen = Screen::InMemory(1080, 1920);
  std::optional<Game> game;
};

TEST_F(AccountChangesTest, GoodsFollowGuestsAndAreTheirBuyersWhoeverIsThere) {
  Start();
  Reach("TutorialLobbyScene");
  const int guest = Player();
  BuyInTrouble();
  // The guest's purchase goes along to the account of the social network, which gets it as its
  // first.
  const int robin = ChangeAccount(AuthenticationMethod::Facebook);
  ASSERT_NE(robin, guest);
  WaitFor([&] { return Purchases(robin) == 1; }, "what the guest has paid");

  BuyInTrouble();
  const int other = ChangeAccount(AuthenticationMethod::LegacyAnon);
  // The game is closed and started anew with the other guest signed in. The open purchase must
  // survive that, and still go to Robin, who has paid.
  game.reset();
  Start();
  Reach("TutorialLobbyScene");
  EXPECT_EQ(Player(), other);
  WaitFor([&] { return Purchases(robin) == 2; }, "what Robin has paid");
  EXPECT_EQ(Purchases(other), 0);

  // Leads to the login scene: the account is gone, the first steps count as done and the flag is
  // stored before the signal goes out.
  const auto gone = QisAuthentication::Current().Logout();
  WaitFor([&] { return gone.IsCompleted(); }, "the end of the account");
  FirstTimeConfig::CompleteAllForNext();
  Qorvel::Core::Util::Preferences().SetBool(Views::Login::LoginController::LoggedOutKey, true);
  SignalBus::Get<Config::PostAttachAccountSignal>().Emit();
  Reach("LoginScene");
  int flights = 0;
  // Listening begins before the tap, so that no flight is missed while the lobby opens. Flights
  // without a target don't count.
  const auto listening = SignalBus::Get<Config::PlayCurrencyAnimationSignal>().AddListener(
      [&](auto effect, auto) { flights += Views::FlightTarget::NewestOf(effect) != nullptr; });
  Testing::Tap(*Stage::Current().ActiveScene().Child("Facebook"));
  Reach("LobbyScene");
  EXPECT_EQ(Player(), robin);
  WaitFor([&] { return flights == 2; }, "the coins of both in the lobby");
}

}  // namespace
}  // namespace Glintara
