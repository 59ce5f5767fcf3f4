#pragma once

#include <string>

#include "core/device/device_facts.h"
#include "core/tasks/retry_helper.h"
#include "engine/runtime/clock.h"

namespace Qorvel::Payments {

inline constexpr auto PackageVersion = "11.0.0";

/// Which of the maker's catalogues and payments services are used.
enum class Environment { Production, Staging, Smoke, Smoke2, Smoke3, Smoke4, Local, Dev };

/// The names by which the payments service knows the stores.
namespace StoreKind {
inline constexpr auto Apple = "apple";
inline constexpr auto AppleMac = "apple_mac";
inline constexpr auto GooglePlay = "google_play";
inline constexpr auto Amazon = "amazon";
inline constexpr auto Facebook = "facebook";
inline constexpr auto Microsoft = "microsoft";
inline constexpr auto Simulator = "simulator";
inline constexpr auto DirectPay = "direct_pay";
inline constexpr auto Steam = "steam";
inline constexpr auto MicrosoftStore = "microsoft_store";
}  // namespace StoreKind

/// The store that comes with the platform.
std::string StoreOf(Core::Platform::Platform platform);

/// The player's own, for pages of the web: a phone's store knows them itself.
struct WebPlace {
  std::string Currency = "USD";
  std::string Locale = "en_US";
  std::string Country = "US";
};

/// Addresses and keys, and how long and how often each step is tried.
struct PurchaseSettings {
  Payments::Environment Environment = Environment::Production;
  /// Which of the development services.
  int DevEnvironmentSlice = 1;
  /// Where the services of the local environment are.
  std::string LocalEnvironmentIp = "127.0.0.1";

  /// One of `StoreKind`, or a name of its own.
  std::string Store = StoreKind::GooglePlay;
  std::string AppId;
  std::string GameVersion;
  /// Tells editions of the game apart that sell different things.
  std::string GameSkuLabel;
  std::string CatalogHost;
  /// The key with which the publisher signs the catalogue.
  std::string ClientSharedKey;
  /// The public key for the signatures on the store's receipts, in Base64. Without it, only the
  /// payments service checks receipts.
  std::string StoreKey;

  /// Where the maker sells on the web: "shop.example.org".
  std::string WebShopHost;
  WebPlace InitialWeb;
  /// Gives the store an id that tells players apart without naming them.
  bool DetectIrregularActivity = true;
  /// Whether `MakePurchaser` calls `Initialize`. Else, the game does when players have signed in.
  bool InitializesAtOnce = true;

  Engine::Seconds StoreInitTimeout{15};
  Engine::Seconds StoreFetchProductsTimeout{10};
  /// The time that players have to find their card and decide. What they pay later isn't lost.
  Engine::Seconds PurchaseTimeout{600};
  Engine::Seconds CatalogTimeout{10};
  /// From one look at the catalogue to the next.
  Engine::Seconds RefreshCatalogDelay{300};

  using Retry = Core::Tasks::RetrySettings;
  Retry Catalog{3, Engine::Seconds{1}, 2, Engine::Seconds{1}};
  Retry StoreCatalog{3, Engine::Seconds{5}, 2, Engine::Seconds{60}};
  Retry StoreInit{Retry::Unlimited, Engine::Seconds{1}, 2, Engine::Seconds{300}};
  /// While the payments service can't say yet whether a receipt is good.
  Retry Validation{100, Engine::Seconds{60}, 2, Engine::Seconds{300}};
  Retry Reclaim{5, Engine::Seconds{3}, 1.5, Engine::Seconds{15}};
  Retry IntroductoryPricing{2, Engine::Seconds{5}, 2, Engine::Seconds{10}};

  /// Without these two there is no catalogue, and telemetry can't tell versions apart.
  bool IsValid() const { return !GameVersion.empty() && !ClientSharedKey.empty(); }
  /// Whether the store is a phone's own, which shows the player a window to pay in. The others are
  /// web pages.
  bool IsStoreMobile() const;
  /// Whether the payments service takes the money itself, so that there is no receipt to check.
  bool IsPaidDirectly() const { return Store == StoreKind::DirectPay; }
  /// Whether the metadata of a purchase is sent only before it begins, because the payments service
  /// remembers it.
  bool SendsMetadataOnlyAtFirst() const;
  /// "GOOGLE_PLAY", with the label behind it if there is one.
  std::string GameSku() const;
  std::string CatalogUrl() const;
  /// The payments service in this environment: "iap-staging".
  std::string ServiceName() const;
};

}  // namespace Qorvel::Payments
