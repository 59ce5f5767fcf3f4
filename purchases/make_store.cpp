/*
 * Picks the store's class by the name in the settings and asks the container just for what that
 * class needs. A name that matches no branch falls through to the simulation, so there is no error
 * for an unknown one.
 */
#include "purchases/make_store.h"

#include <filesystem>

#include "core/device/device_info_base.h"
#include "engine/device/apple_billing.h"
#include "engine/device/billing.h"
#include "purchases/catalog/purchase_settings.h"
#include "purchases/payments_service.h"
#include "purchases/stores/amazon_store.h"
#include "purchases/stores/apple_store.h"
#include "purchases/stores/google_play_store.h"
#include "purchases/stores/simulation_store.h"
#include "purchases/web_shop.h"

namespace Qorvel::Payments {

using Core::Platform::DeviceInfoBase;

std::shared_ptr<Store> MakeStore(Core::Qdk::Initializer& services) {
  const auto settings = services.Get<PurchaseSettings>();
  const std::string& store = settings->Store;
  if (store == StoreKind::GooglePlay) {
    return std::make_shared<GooglePlayStore>(services.Get<Engine::Billing>(), settings->StoreKey);
  }
  if (store == StoreKind::Amazon) {
    return std::make_shared<AmazonStore>(services.Get<Engine::AmazonBilling>());
  }
  if (store == StoreKind::Apple || store == StoreKind::AppleMac) {
    return std::make_shared<AppleStore>(services.Get<Engine::AppleBilling>());
  }
  return std::make_shared<SimulationStore>(
      [shop = WebShop(services.Get<PaymentsService>()->Client())](auto ids) {
        // The lambda owns its shop, so the simulated store can fetch products long after this
        // function has returned.
        return shop.FetchProducts(std::move(ids));
      },
      *services.Get<SimulatorStoreController>(),
      KeptText::InFile(std::filesystem::path(services.Get<DeviceInfoBase>()->PersistentDataPath()) /
                       "simulated-purchases.json"));
}

}  // namespace Qorvel::Payments
