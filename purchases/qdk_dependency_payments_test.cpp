/*
 * Checks that a purchaser taken from the built services follows the lifecycle of the application
 * and the settings of the game. Each test hands the web client, store and payments client of a
 * game to a builder and asks the result for its purchaser. While the fixture lives, its own
 * key-value store is the current one.
 */
#include "purchases/qdk_dependency_payments.h"

#include "core/dispatchers/application_lifecycle.h"
#include "core/packages/qdk_dependency_core_util.h"
#include "engine/storage/key_value_store.h"
#include "purchases/purchaser_fixture.h"

namespace Qorvel::Payments {
namespace {

class QdkDependencyPaymentsTest : public PurchaserFixture {
 protected:
  /// The services of the game, with its road to the store and to the web.
  Core::Qdk Build(const Game& game, const PurchaseSettings& settings) const {
    Core::Qdk::Builder builder({"5000001", "1.0"});
    builder.Register<Core::QdkDependencyCoreUtilEngine>();
    builder.Register<QdkDependencyPayments>();
    builder.Set<Core::Net::WebClientBase>(game.web);
    builder.Set<PurchaseSettings>(settings);
    builder.Set<PaymentsService>(std::make_shared<PaymentsService>(game.client, settings, device));
    builder.Set<Store>(game.store);
    return builder.Build();
  }

  // Stands before `current_values`, which refers to it, and so is destroyed after it.
  Engine::KeyValueStore values;
  const Engine::MakeCurrent<Engine::KeyValueStore> current_values{values};
  const Engine::TemporaryDataFolder data_folder;
};

TEST_F(QdkDependencyPaymentsTest, PurchasesGoOnWhenThePlayerComesBackToTheGame) {
  Game game(*this);
  const Core::Qdk services = Build(game, game.settings);
  game.purchaser = services.Get<InAppPurchaser>();
  player = [&game] {
    game.store->is_away = true;  // so is the player, and its answer is lost
    return LocalBilling::Answer::Pay;
  };
  game.Buy(Handful);
  game.Run(5s);
  game.store->is_away = false;
  auto& lifecycle = *services.Get<Core::Util::ApplicationLifecycle>();
  lifecycle.Pause(true);
  // Going to the background fetches nothing, so the coins stay at 500. Only the way back makes the
  // purchaser look for the lost sale, and 500 + 500 gives 1000.
  game.Run(1s);
  EXPECT_EQ(Coins(), 500);
  lifecycle.Pause(false);
  game.Run(1s);
  EXPECT_EQ(Coins(), 1000);
}

TEST_F(QdkDependencyPaymentsTest, TheSettingsSayWhetherItBeginsByItself) {
  const Game game(*this);
  PurchaseSettings settings = game.settings;
  for (const bool begins : {true, false}) {
    settings.InitializesAtOnce = begins;
    const Core::Qdk services = Build(game, settings);
    const auto fetching = services.Get<InAppPurchaser>()->FetchProducts();
    // No time has run yet. A purchaser that begins by itself still has the request open, while the
    // other has refused it already.
    EXPECT_EQ(fetching.IsCompleted(), !begins) << "it refuses at once";
  }
}

}  // namespace
}  // namespace Qorvel::Payments
