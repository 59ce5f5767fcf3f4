/*
 * Derives from the settings which store is used, where the catalogue lies and which payments
 * service answers. Nothing is stored: each call works from the current values of `Store`,
 * `Environment` and the other fields.
 */
#include "purchases/catalog/purchase_settings.h"

#include "core/text/text.h"
#include "engine/runtime/plain_text.h"

namespace Qorvel::Payments {

// Every platform except Amazon gets Google Play; another store has to be set in `Store`.
std::string StoreOf(Core::Platform::Platform platform) {
  return platform == Core::Platform::Platform::Amazon ? StoreKind::Amazon : StoreKind::GooglePlay;
}

// Lists the stores that are not a phone's, so a name that isn't in `StoreKind` counts as mobile.
bool PurchaseSettings::IsStoreMobile() const {
  return Store != StoreKind::Facebook && Store != StoreKind::DirectPay &&
         Store != StoreKind::Steam && Store != StoreKind::MicrosoftStore;
}

// Here the list names those that do, so an unknown store gets false.
bool PurchaseSettings::SendsMetadataOnlyAtFirst() const {
  return Store == StoreKind::Apple || Store == StoreKind::AppleMac ||
         Store == StoreKind::GooglePlay;
}

// Only the store is put in upper case. The label stays as written: "google_play" with "kids" gives
// "GOOGLE_PLAY-kids".
std::string PurchaseSettings::GameSku() const {
  const std::string store = Engine::InUpperCase(Store);
  return GameSkuLabel.empty() ? store : store + '-' + GameSkuLabel;
}

std::string PurchaseSettings::CatalogUrl() const {
  // Without an address, the local environment falls back to `CatalogHost` and so to the same
  // catalogue as production.
  const bool is_local = Environment == Environment::Local && !LocalEnvironmentIp.empty();
  const std::string host = is_local ? LocalEnvironmentIp + "/iap" : CatalogHost;
  const char* folder = "";
  switch (Environment) {
    case Environment::Production:
    case Environment::Local:
      break;
    case Environment::Staging:
      folder = "/staging";
      break;
    // These five share one folder, although `ServiceName` gives each its own service.
    case Environment::Smoke:
    case Environment::Smoke2:
    case Environment::Smoke3:
    case Environment::Smoke4:
    case Environment::Dev:
      folder = "/smoke";
      break;
  }
  // For staging with the app id 5000001, the path is "/staging/catalog/5000001/GOOGLE_PLAY.json".
  return Core::Format("https://{0}{1}/catalog/{2}/{3}.json", host, folder, AppId, GameSku());
}

std::string PurchaseSettings::ServiceName() const {
  switch (Environment) {
    case Environment::Production:
    case Environment::Local:
      return "iap";
    case Environment::Staging:
      return "iap-staging";
    case Environment::Smoke:
      return "iap-smoke";
    case Environment::Smoke2:
      return "iap-smoke-2";
    case Environment::Smoke3:
      return "iap-smoke-3";
    case Environment::Smoke4:
      return "iap-smoke-4";
    case Environment::Dev:
      break;
  }
  // Only `Dev` gets here. The first slice has no number in its name; slice 2 is "iap-dev-2".
  return DevEnvironmentSlice == 1 ? "iap-dev" : Core::Format("iap-dev-{0}", DevEnvironmentSlice);
}

}  // namespace Qorvel::Payments
