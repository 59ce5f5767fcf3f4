/*
 * Builds a whole container for each store name and compares the class of the store that comes out
 * with the expected one. Steam stands for the names without a class of their own, which must end
 * up simulated.
 */
#include "purchases/make_store.h"

#include <gmock/gmock.h>
#include <typeinfo>

#include "core/packages/qdk_dependency_core_util.h"
#include "engine/storage/key_value_store.h"
#include "engine/storage/temporary_folder.h"
#include "purchases/catalog/purchase_settings.h"
#include "purchases/qdk_dependency_payments.h"
#include "purchases/stores/amazon_store.h"
#include "purchases/stores/apple_store.h"
#include "purchases/stores/google_play_store.h"
#include "purchases/stores/simulation_store.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Payments {
namespace {

TEST(MakeStore, FollowsTheSettings) {
  using Core::Platform::Platform;
  const struct {
    std::string store;
    const std::type_info& type;
  } cases[] = {{StoreOf(Platform::Android), typeid(GooglePlayStore)},
               {StoreOf(Platform::Amazon), typeid(AmazonStore)},
               {StoreKind::Apple, typeid(AppleStore)},
               {StoreKind::AppleMac, typeid(AppleStore)},
               {StoreKind::Simulator, typeid(SimulationStore)},
               {StoreKind::Steam, typeid(SimulationStore)}};
  const Testing::SteppedLoop main;
  const Engine::TemporaryDataFolder data_folder;
  Engine::KeyValueStore values;
  // Made current before any container is built, and declared after `values`, so that it goes first
  // at the end.
  const Engine::MakeCurrent<Engine::KeyValueStore> current(values);
  for (const auto& [store, type] : cases) {
    // Each case gets a new container, so no store or setting is carried over from the case before.
    Core::Qdk::Builder builder({"5000001", "1.0"});
    builder.Register<Core::QdkDependencyCoreUtilEngine>();
    builder.Register<QdkDependencyPayments>();
    builder.Set<PurchaseSettings>(PurchaseSettings{.Store = store});
    const Core::Qdk services = builder.Build();
    // A reference to the object, because typeid of a pointer would give the pointer's type and not
    // the class of the store.
    const Store& made = *services.Get<Store>();
    EXPECT_EQ(typeid(made), type) << store;
  }
}

}  // namespace
}  // namespace Qorvel::Payments
