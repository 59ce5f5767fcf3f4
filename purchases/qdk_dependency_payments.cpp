#include "purchases/qdk_dependency_payments.h"

#include <system_error>

#include "core/values/signatures.h"
#include "engine/device/local_billing.h"
#include "engine/storage/configuration.h"
#include "engine/storage/files.h"
#include "engine/storage/text_resource.h"
#include "purchases/in_app_purchaser.h"
#include "purchases/stores/google_play_store.h"
#include "telemetry/batched_track_service.h"

namespace Qorvel::Payments {

using Core::Platform::DeviceInfoBase;
using Engine::LocalBilling;
using Qdk::Services::Common::ServiceClient;
using Qdk::Services::Track::BatchedTrackService;

namespace {

/// What signs the receipts of the local store; null when this machine isn't to have one.
LocalBilling::Sign ReceiptSigner() {
  const auto file = Engine::Configuration::Current().Get("shop.receipt-key");
  std::error_code error;
  const std::string key = file ? Engine::ReadFile(*file, error) : "";
  if (key.empty()) return {};
  return [key](std::string_view receipt) { return Core::Util::Signatures::Sign(receipt, key); };
}

}  // namespace

void QdkDependencyPayments::Init(Core::Qdk::Builder& builder) {
  builder.Set<LocalBilling::AskPlayer>(LocalBilling::AskPlayer([](const Engine::Billing::Product&) {
    return Engine::Task<LocalBilling::Answer>::Done(LocalBilling::Answer::Pay);
  }));
  builder.SetFactory<Engine::Billing>([](Core::Qdk::Initializer& services) {
    return std::make_shared<LocalBilling>(LocalBilling::Settings{
        .price_list = Engine::TextResource("LocalStore").value_or(""),
        .book = std::filesystem::path(services.Get<DeviceInfoBase>()->PersistentDataPath()) /
                "local-store",
        .sign = ReceiptSigner(),
        .ask_player = *services.Get<LocalBilling::AskPlayer>()});
  });
  builder.SetFactory<PurchaseSettings>([](Core::Qdk::Initializer& services) {
    const auto& configuration = Engine::Configuration::Current();
    const auto app = services.Get<Core::QdkSettings>();
    return PurchaseSettings{.AppId = app->AppId,
                            .GameVersion = app->AppVersion,
                            .CatalogHost = configuration.Get("shop.catalog-host").value_or(""),
                            .ClientSharedKey = configuration.Get("shop.catalog-key").value_or(""),
                            .StoreKey = configuration.Get("shop.store-key").value_or("")};
  });
  builder.SetFactory<InAppPurchaser>([](Core::Qdk::Initializer& services) {
    const auto settings = *services.Get<PurchaseSettings>();
    const auto device = services.Get<DeviceInfoBase>();
    const auto telemetry = services.Get<BatchedTrackService>();
    return std::make_shared<InAppPurchaser>(
        InAppPurchaser::Parts{.Store = std::make_shared<GooglePlayStore>(
                                  services.Get<Engine::Billing>(), settings.StoreKey),
                              .Payments = std::make_shared<PaymentsService>(
                                  services.Get<ServiceClient>(), settings, device),
                              .Catalog = std::make_shared<CatalogService>(
                                  services.Get<Core::Net::WebClientBase>(), settings),
                              .Folder = device->PersistentDataPath(),
                              .Count =
                                  [telemetry](const Taxonomy& step, const std::string& attribute,
                                              std::int64_t value) {
                                    telemetry->LogCount("inAppPurchase", value, step, attribute);
                                  }},
        settings);
  });
}

}  // namespace Qorvel::Payments
