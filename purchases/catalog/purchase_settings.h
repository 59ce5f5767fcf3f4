#pragma once

#include <string>

#include "core/tasks/retry_helper.h"
#include "engine/runtime/clock.h"

namespace Qorvel::Payments {

inline constexpr auto PackageVersion = "11.0.0";

/// Which of the maker's catalogues and payments services are used.
enum class Environment { Production, Staging, Smoke, Smoke2, Smoke3, Smoke4, Local, Dev };
enum class StoreKind {
  Apple,
  AppleMac,
  GooglePlay,
  Amazon,
  Facebook,
  Microsoft,
  Simulator,
  DirectPay,
  Steam,
  MicrosoftStore
};

/// Addresses, keys, and how patient each step is.
struct PurchaseSettings {
  Payments::Environment Environment = Environment::Production;
  /// Which of the development services.
  int DevEnvironmentSlice = 1;
  /// Where the services of the local environment are.
  std::string LocalEnvironmentIp;

  StoreKind Store = StoreKind::GooglePlay;
  std::string AppId;
  std::string GameVersion;
  /// Tells editions of the game apart that sell different things.
  std::string GameSkuLabel;
  std::string CatalogHost;
  /// The publisher of the catalogue proves with it who he is.
  std::string ClientSharedKey;
  /// With which the store of the phone signs its receipts: the public part, in Base64. Without it,
  /// the payments service alone checks them.
  std::string StoreKey;

  Engine::Seconds StoreInitTimeout{15};
  Engine::Seconds StoreFetchProductsTimeout{10};
  /// In which players find their card, and decide. What they pay later isn't lost.
  Engine::Seconds PurchaseTimeout{600};
  Engine::Seconds CatalogTimeout{10};
  /// From one look at the catalogue to the next.
  Engine::Seconds RefreshCatalogDelay{300};

  using Retry = Core::Tasks::RetrySettings;
  Retry Catalog{3, Engine::Seconds{1}, 2, Engine::Seconds{1}};
  Retry StoreCatalog{3, Engine::Seconds{5}, 2, Engine::Seconds{60}};
  Retry StoreInit{Retry::Unlimited, Engine::Seconds{1}, 2, Engine::Seconds{300}};
  /// While the payments service can't say yet whether a receipt is good.
  Retry Validation{100, Engine::Seconds{3}, 1.5, Engine::Seconds{15}};
  Retry Reclaim{5, Engine::Seconds{3}, 1.5, Engine::Seconds{15}};
  Retry IntroductoryPricing{2, Engine::Seconds{5}, 2, Engine::Seconds{10}};

  /// "google_play"
  std::string StoreName() const;
  /// "GOOGLE_PLAY", with the label behind it if there is one.
  std::string GameSku() const;
  std::string CatalogUrl() const;
  /// The payments service in this environment: "iap-staging".
  std::string ServiceName() const;
};

}  // namespace Qorvel::Payments
