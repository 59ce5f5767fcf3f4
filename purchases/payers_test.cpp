/*
 * Checks who gets the goods when accounts take turns on one device while requests, the store or
 * the clock let them down. Games run one after another with rising launch numbers; the end of a
 * block ends a launch, while the fixture's phone, clock and accounts carry over to the next.
 * Outcomes are read from `shown`, the purchases a game has been handed, and from the balances: an
 * account starts at 500 coins and a Handful adds 500. `is_broken` starts as true, so tests that
 * need receipts to be accepted must clear it.
 */
#include "purchases/purchaser_fixture.h"

namespace Qorvel::Payments {
namespace {

using testing::IsEmpty;
using testing::SizeIs;

/// Several accounts on one device, and a payments service that doesn't work at first.
class PayersTest : public PurchaserFixture {
 protected:
  PayersTest() {
    // The capture copies the old handler before the assignment replaces it. `is_broken` is read at
    // each request, so a test can mend the service in the middle of a game; requests other than
    // receipts get through all the time.
    road.serve = [this, serve = road.serve](const HttpRequest& request) -> HttpResponse {
      return IsReceipt(request) && is_broken ? HttpResponse{.status = 500} : serve(request);
    };
  }

  bool is_broken = true;
  const int other = AddPlayer();
};

TEST_F(PayersTest, WhatAPlayerHasPaidIsTheirsAndKeepsNobodyFromBuyingTheSame) {
  {
    Game game(*this);
    const auto bought = game.Buy(Handful);
    game.Run(5s);
    EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Pending);
    game.SignIn(other);
    game.Run(30min);  // the game has given up meanwhile
    const auto refused = game.Buy(Handful);
    game.Run(0.1s);
    EXPECT_EQ(refused.Result().ErrorValue(), PurchaseError::PurchaseError)
        << "nothing is on its way to this player";

    // By the end of this game both accounts have 1000 coins: the receipt held back so far is
    // booked for Buyer, though `other` is signed in, and the second attempt buys a Handful for
    // `other`. Only the latter is shown here.
    is_broken = false;
    game.Buy(Handful);
    game.Run(0.1s);
    const auto sold = game.Buy(Handful);
    game.Run(1s);
    EXPECT_EQ(sold.Result().SuccessValue(), PurchaseEnd::Completed);
    EXPECT_THAT(game.shown, SizeIs(1));
    EXPECT_EQ(Coins(other), 1000);
    EXPECT_EQ(Coins(), 1000);
  }
  Game next(*this, 2, other);
  next.purchaser->Initialize();
  next.Run(60s);
  EXPECT_THAT(next.shown, IsEmpty());
  next.SignIn(Buyer);
  next.Run(1s);
  ASSERT_THAT(next.shown, SizeIs(1));
  // The first entry in the book is the order that Buyer paid for in the first launch, so it has
  // waited for its owner through the session of `other`.
  EXPECT_EQ(next.shown[0].TransactionId, next.book->Entries()[0].order);
  EXPECT_EQ(next.shown[0].Item->ProductId, Handful);
  Game last(*this, 3);
  last.purchaser->Initialize();
  // A purchase is shown once: the launch after the one that showed it must stay silent.
  last.Run(1s);
  EXPECT_THAT(last.shown, IsEmpty());
}

TEST_F(PayersTest, BuyersReturnWhenTheServiceDoes) {
  is_broken = false;
  {
    Game game(*this);
    game.listening.End();  // so that the store still has it
    game.Buy(Handful);
    game.Run(1s);
  }
  // Without this file the second launch has no record on the phone of who has paid, and depends on
  // the service for it.
  std::filesystem::remove(phone.Path() / "passthrough_data_repository.json");
  is_broken = true;
  Game game(*this, 2, other);
  game.purchaser->Initialize();
  game.Run(300s);
  is_broken = false;
  game.SignIn(Buyer);
  // A tenth of a second after 300 seconds of failures: the purchase has to arrive promptly after
  // the sign-in, not at some later retry.
  game.Run(0.1s);
  EXPECT_THAT(game.shown, SizeIs(1));
}

TEST_F(PayersTest, ALongFailureOfTheServiceCostsNobodyTheirPurchase) {
  Game game(*this);
  game.Buy(Handful);
  game.Run(30min);
  // The game is told of a failure after half an hour, but the receipt must outlive that news:
  // resuming the game gets it booked.
  EXPECT_EQ(game.news.back(), "Failed glintara.coins1");
  is_broken = false;
  game.purchaser->OnResume();
  game.Run(1s);
  EXPECT_EQ(Coins(), 1000);
}

TEST_F(PayersTest, NobodyPaysBeforeSomebodyIsSignedIn) {
  is_broken = false;
  Game game(*this);
  game.client->SetSession(nullptr);
  // This task stays open while nobody is signed in and succeeds once `other` comes, whereas Buy is
  // refused instead of waiting.
  const auto fetched = game.purchaser->Initialize();
  game.purchaser->FetchProducts();
  const auto refused = game.Buy(Handful);
  game.Run(20s);
  EXPECT_EQ(refused.Result().ErrorValue(), PurchaseError::NotInitialized);
  EXPECT_FALSE(game.purchaser->GetDiagnosticInfo().IsStoreInitialized);
  game.SignIn(other);
  game.Run(1s);
  EXPECT_TRUE(fetched.Result().IsSuccessful());
  // Still 500, so the refused purchase isn't made up for after the sign-in.
  EXPECT_EQ(Coins(other), 500);

  game.client->SetSession(nullptr);  // the store stays open
  const auto again = game.Buy(Handful);
  game.Run(1s);
  EXPECT_EQ(again.Result().ErrorValue(), PurchaseError::NotInitialized);
}

TEST_F(PayersTest, NobodyIsAskedToPayForWhatTheLastPlayerWanted) {
  is_broken = false;
  Game game(*this);
  game.purchaser->Initialize();
  game.Run(1s);
  // Slow answers keep Buyer's purchase from reaching the store's window before `other` signs in.
  // The switch must cancel it at once, so the single window counted below belongs to `other`.
  road.delay = [] { return 1s; };
  int windows = 0;
  game.store->on_buy = [&](const std::string&) { ++windows; };
  const auto wanted = game.Buy(Handful);
  game.Run(1s);
  game.SignIn(other);
  EXPECT_EQ(wanted.Result().SuccessValue(), PurchaseEnd::Cancelled);
  const auto bought = game.Buy(Handful);
  game.Run(10min);
  EXPECT_EQ(windows, 1) << "only for the one who is here";
  EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Completed);
  EXPECT_EQ(Coins(), 500);
  EXPECT_EQ(Coins(other), 1000);
}

/// Somebody opens the store's window, and the game ends there. Later, another account buys the
/// same, and the store's answer is lost.
TEST_F(PayersTest, WhoPaysGetsItWhateverTheClockSays) {
  is_broken = false;
  int launch = 0;
  int coins = 500;
  // `ahead` is how far the phone's clock is wrong in the second launch, `returns` whether that
  // launch gets the store back. With 600s the launch begins at now + 1h 10min and the payment is
  // made at about now + 1h. With -86400s it begins at now - 23h, which is before Buyer's own
  // attempt.
  const auto buy = [&](Engine::UtcTime::duration ahead, bool returns) {
    const auto now = clock.UtcNow();
    road.delay = [] { return 1s; };
    {
      Game game(*this, ++launch);
      game.purchaser->Initialize();
      game.Run(5s);
      game.Buy(Handful);
      game.Run(2.9s);
    }
    {
      clock.SetUtcNow(now + 1h + ahead);
      Game game(*this, ++launch, other);
      game.purchaser->Initialize();
      game.Run(5s);
      // The store goes away in the moment of payment, so the money is taken but the game doesn't
      // hear of it. This also ends the waiting loop below.
      player = [&] {
        game.clock.SetUtcNow(game.clock.UtcNow() - ahead);  // the store's clock is right
        game.store->is_away = true;
        return LocalBilling::Answer::Pay;
      };
      game.Buy(Handful);
      while (!game.store->is_away) game.Run(50ms);
      if (returns) {
        game.Run(2s);
        game.store->is_away = false;
        game.purchaser->OnResume();
        game.Run(10s);
      }
    }
    clock.SetUtcNow(now + 2h);
    road.delay = [] { return 0s; };
    Game game(*this, ++launch);
    game.purchaser->Initialize();
    game.Run(10s);
    EXPECT_EQ(Coins(), 500) << ahead / 1s << ' ' << returns;
    // The expectation itself raises the sum, by 500 for each call. Ten calls take `other` from 500
    // to 5500, while Buyer, who never paid, stays at 500 although the last launch is theirs.
    EXPECT_EQ(Coins(other), coins += 500) << ahead / 1s << ' ' << returns;
  };
  for (const auto ahead : {0s, 5s, 600s, 86400s, -86400s}) {
    buy(ahead, false);
    buy(ahead, true);
  }
}

TEST_F(PayersTest, NobodyGetsWhatSomebodyElseHasPaidJustBefore) {
  is_broken = false;
  int launch = 0;
  int coins = 500;
  for (const auto time_to_pay : {0min, 20min}) {
    road.delay = [] { return 1s; };
    {
      Game game(*this, ++launch);
      player = [&] {
        // The payment comes either at once or 20 minutes after the window has opened, so the time
        // between the two can't be what decides whose it is.
        game.clock.Advance(time_to_pay);
        game.store->is_away = true;
        return LocalBilling::Answer::Pay;
      };
      game.Buy(Handful);
      while (!game.store->is_away) game.Run(50ms);
      // Moves the fixture's clock past all that this game has lived through, so that the next
      // launch begins after the payment.
      clock.Advance(game.clock.RealTime() + 1s);
    }
    {
      Game game(*this, ++launch, other);
      game.store->on_buy = [&](const auto&) { game.store->is_away = true; };
      game.Buy(Handful);  // before the game hears what is paid
      game.Run(20s);
    }
    road.delay = [] { return 0s; };
    Game game(*this, ++launch, other);
    game.purchaser->Initialize();
    game.Run(10s);
    // Buyer has 1000 after the first round and 1500 after the second, although `other` is the one
    // signed in when the receipts are booked.
    EXPECT_EQ(Coins(), coins += 500) << time_to_pay;
    EXPECT_EQ(Coins(other), 500) << time_to_pay;
  }
}

TEST_F(PayersTest, ANewInstallationFindsOutWhoHasPaid) {
  const int guest = AddPlayer();
  is_broken = false;
  int launch = 0;
  for (const char* kind : {StoreKind::GooglePlay, StoreKind::Amazon, StoreKind::Apple}) {
    store = kind;
    {
      Game game(*this, ++launch);
      game.listening.End();  // so that the store still has it
      game.purchaser->Initialize();
      game.purchaser->Purchase(PurchaseRequest(Handful, {{"place", "lobby"}}));
      game.Run(1s);
    }
    std::filesystem::remove(phone.Path() / "passthrough_data_repository.json");
    {
      Game game(*this, ++launch, other);
      game.purchaser->Initialize();
      game.Run(1s);
      game.SignIn(guest, true);
      game.Run(1s);
      // Neither another account nor a guest may be handed a purchase whose owner the phone no
      // longer knows.
      EXPECT_THAT(game.news, IsEmpty()) << kind;
      road.delay = [] { return 1s; };
      game.SignIn(Buyer);
      game.Run(2.5s);  // the store doesn't hear that it is shown
      ASSERT_THAT(game.shown, SizeIs(1)) << kind;
      EXPECT_TRUE(game.shown[0].Item) << "the payments service knows it";
      // The phone's file is gone, so this value has come back from the service, which got it with
      // the request.
      EXPECT_EQ(game.shown[0].Metadata.GetString("place"), "lobby");
    }
    road.delay = [] { return 0s; };
    Game game(*this, ++launch);
    game.purchaser->Initialize();
    game.Run(1s);
    EXPECT_THAT(game.shown, IsEmpty()) << kind;
    // The purchase isn't shown again, yet the store has to be told in the end: this launch
    // finishes what the last one couldn't.
    EXPECT_EQ(game.book->Entries().back().state, LocalStoreBook::Entry::State::Consumed) << kind;
    EXPECT_EQ(Coins(other), 500);
  }
}

TEST_F(PayersTest, TheBuyerMayComeWhileTheServiceAnswersSomebodyElse) {
  is_broken = false;
  {
    Game game(*this);
    game.listening.End();  // so that the store still has it
    game.Buy(Handful);
    game.Run(1s);
  }
  std::filesystem::remove(phone.Path() / "passthrough_data_repository.json");
  Game game(*this, 2, other);
  bool is_asked = false;
  road.serve = [&, serve = road.serve](const HttpRequest& request) {
    // Matches the plain receipt request but not "transactions/initialize", so the loop below ends
    // when a receipt is under way for `other`. The answer takes another second, and Buyer signs in
    // before it comes.
    is_asked |= request.url.ends_with("v3/transactions");
    return serve(request);
  };
  road.delay = [] { return 1s; };
  game.purchaser->Initialize();
  while (!is_asked) game.Run(50ms);
  game.SignIn(Buyer);
  game.Run(10s);
  EXPECT_THAT(game.shown, SizeIs(1));
}

TEST_F(PayersTest, WhatSomebodyHasGotKeepsNobodyFromBuyingTheSame) {
  is_broken = false;
  const int guest = AddPlayer();
  int launch = 0;
  // One launch in which `who` must be able to buy a Handful to the end, whatever the launches
  // before have left behind.
  const auto buy = [&](int who) {
    Game game(*this, ++launch);
    game.SignIn(who, who == guest);
    game.purchaser->Initialize();
    game.Run(5s);
    const auto bought = game.Buy(Handful);
    game.Run(5s);
    EXPECT_EQ(bought.Result().SuccessValue(), PurchaseEnd::Completed) << "in launch " << launch;
  };
  {
    Game game(*this, ++launch);
    game.SignIn(guest, true);
    road.delay = [] { return 1s; };
    game.Buy(Handful);
    while (Coins(guest) == 500) game.Run(50ms);
    game.SignIn(other);  // before the guest's game hears of it
    game.Run(20s);
    EXPECT_THAT(game.shown, IsEmpty());
    EXPECT_EQ(Coins(other), 500);
    road.delay = [] { return 0s; };
  }
  buy(guest);
  buy(other);
  {
    Game game(*this, ++launch);
    // The store leaves when the game wants to finish the purchase, so Buyer has the goods while
    // the store may still hold the order.
    game.store->on_finish = [&](const auto&) { game.store->is_away = true; };
    game.Buy(Handful);
    game.Run(5s);
    EXPECT_THAT(game.shown, SizeIs(1));
  }
  buy(other);
  {
    Game game(*this, ++launch);
    game.listening.End();  // so that the store still has it
    game.Buy(Handful);
    game.Run(5s);
  }
  std::filesystem::remove(phone.Path() / "passthrough_data_repository.json");
  buy(other);
}

TEST_F(PayersTest, SomebodyElseDoesNotSeeWhatIsBookedAlready) {
  is_broken = false;
  {
    Game game(*this);
    game.listening.End();  // so that the store still has it
    game.Buy(Handful);
    game.Run(1s);
    game.SignIn(other);
    // Any purchase that reaches this listener fails the test, as `other` is signed in by now.
    const auto listening = game.purchaser->OnPurchaseCompleted([](const auto&) { ADD_FAILURE(); });
    game.Run(1s);
  }
  Game game(*this, 2, other);
  game.purchaser->Initialize();
  game.Run(1s);
  EXPECT_THAT(game.shown, IsEmpty());
  game.SignIn(Buyer);
  game.Run(1s);
  EXPECT_THAT(game.shown, SizeIs(1));
  EXPECT_EQ(Coins(), 1000);
}

TEST_F(PayersTest, GuestsTakeTheirPurchasesAlongToTheirNextAccount) {
  const int third = AddPlayer();
  {
    Game game(*this);
    game.SignIn(Buyer, true);
    game.purchaser->Initialize();
    game.Buy(Handful);
    game.Run(5s);
    // The first account to sign in after the guest inherits the purchase, even though the service
    // is still broken. `third` comes later and must get nothing.
    game.SignIn(other);
    game.Run(5s);
  }
  is_broken = false;
  Game game(*this, 2, third);
  game.purchaser->Initialize();
  game.Run(60s);
  EXPECT_EQ(Coins(third), 500) << "somebody else has been there before";
  game.SignIn(other);
  game.Run(1s);
  EXPECT_EQ(Coins(other), 1000);
  EXPECT_EQ(Coins(), 500);
}

TEST_F(PayersTest, GuestsWhoSecureTheirAccountKeepTheirPurchases) {
  player = [] { return LocalBilling::Answer::Ask; };
  is_broken = false;
  {
    Game game(*this);
    game.SignIn(Buyer, true);
    game.purchaser->Initialize();
    game.Buy(Handful);
    game.Run(1s);
    // The same account, no longer as a guest. If this counted as a change of player, the purchase
    // could pass to the next account, as in the test above, and `other` would get it.
    game.SignIn(Buyer);
  }
  clock.Advance(60s);
  Game game(*this, 2, other);
  game.purchaser->Initialize();
  game.Run(1s);
  EXPECT_EQ(Coins(other), 500);
  game.SignIn(Buyer);
  game.Run(1s);
  EXPECT_EQ(Coins(), 1000);
}

}  // namespace
}  // namespace Qorvel::Payments
