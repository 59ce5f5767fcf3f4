/*
 * Assembles a purchaser from the game's services, with the settings of the payments client, and
 * starts it if they ask for that.
 */
#include "purchases/make_purchaser.h"

namespace Qorvel::Payments {

std::shared_ptr<InAppPurchaser> MakePurchaser(const PurchaserServices& services) {
  const PurchaseSettings& settings = services.Payments->Client()->Settings();
  const auto purchaser = std::make_shared<InAppPurchaser>(
      InAppPurchaser::Parts{
          .Store = services.Store,
          .Payments = services.Payments,
          .Catalog = std::make_shared<CatalogService>(services.Web, settings),
          .Folder = services.Device->PersistentDataPath(),
          .Count =
              [telemetry = services.Telemetry](const Taxonomy& step, const std::string& attribute,
                                               std::int64_t value) {
                // The callback owns a share of the telemetry service, so it can still count when
                // `services` itself is gone.
                telemetry->LogCount("inAppPurchase", value, step, attribute);
              }},
      settings);
  if (settings.InitializesAtOnce) purchaser->Initialize();
  return purchaser;
}

}  // namespace Qorvel::Payments
