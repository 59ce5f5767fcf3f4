#include "purchases/make_store.h"

#include <gmock/gmock.h>
#include <typeinfo>

#include "core/packages/qdk_dependency_core_util.h"
#include "engine/storage/key_value_store.h"
#include "purchases/catalog/purchase_settings.h"
#include "purchases/qdk_dependency_payments.h"
#include "purchases/stores/amazon_store.h"
#include "purchases/stores/apple_store.h"
#include "purchases/stores/google_play_store.h"
#include "purchases/stores/simulation_store.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Payments {
namespace {

TEST(MakeStore, FollowsTheSettingOrTheDevice) {
  using Core::Platform::Platform;
  const struct {
    const char* setting;
    Platform platform;
    const std::type_info& store;
  } cases[] = {{"", Platform::Android, typeid(GooglePlayStore)},
               {"", Platform::Amazon, typeid(AmazonStore)},
               {"google_play", Platform::Amazon, typeid(GooglePlayStore)},
               {"amazon", Platform::Android, typeid(AmazonStore)},
               {"apple", Platform::Android, typeid(AppleStore)},
               {"simulator", Platform::Android, typeid(SimulationStore)},
               {"steam", Platform::Android, typeid(SimulationStore)}};
  const Testing::SteppedLoop main;
  Engine::KeyValueStore values;
  const Engine::MakeCurrent<Engine::KeyValueStore> current(values);
  for (const auto& [setting, platform, expected] : cases) {
    Core::Qdk::Builder builder({"5000001", "1.0"});
    builder.Register<Core::QdkDependencyCoreUtilEngine>();
    builder.Register<QdkDependencyPayments>();
    builder.Set<PurchaseSettings>(PurchaseSettings{.Store = ChooseStore(setting, platform)});
    const Core::Qdk services = builder.Build();
    const Store& store = *services.Get<Store>();
    EXPECT_EQ(typeid(store), expected) << setting;
  }
}

}  // namespace
}  // namespace Qorvel::Payments
