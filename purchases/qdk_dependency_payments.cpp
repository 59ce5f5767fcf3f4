/*
 * Registers what a purchase needs with the builder, from the billing of each store up to the
 * purchaser that the game uses. Init itself makes just the ready values; the rest are factories,
 * which look up their parts in the Initializer when they are called. So the purchaser draws on the
 * store and the payments service, and the latter on the settings. The device info, the app
 * settings, the web and service clients, the tracking and the lifecycle aren't registered here and
 * have to come from elsewhere.
 */
#include "purchases/qdk_dependency_payments.h"

#include <system_error>

#include "core/dispatchers/application_lifecycle.h"
#include "core/values/signatures.h"
#include "engine/device/apple_billing.h"
#include "engine/device/local_amazon_billing.h"
#include "engine/device/local_billing.h"
#include "engine/storage/configuration.h"
#include "engine/storage/files.h"
#include "engine/storage/text_resource.h"
#include "purchases/make_purchaser.h"
#include "purchases/make_store.h"
#include "purchases/stores/simulation_store.h"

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
  // No setting and an empty key file end alike: with an empty Sign, not with one that signs with
  // an empty key.
  if (key.empty()) return {};
  // The key is captured by value, as the signer outlives this call.
  return [key](std::string_view receipt) { return Core::Util::Signatures::Sign(receipt, key); };
}

std::shared_ptr<Engine::LocalStoreBook> BookOf(const char* store,
                                               Core::Qdk::Initializer& services) {
  // Both stores read the same "LocalStore" text, but each has its own path under the persistent
  // data, so that what is bought in one doesn't turn up in the other.
  return std::make_shared<Engine::LocalStoreBook>(
      Engine::TextResource("LocalStore").value_or(""),
      std::filesystem::path(services.Get<DeviceInfoBase>()->PersistentDataPath()) / store,
      *services.Get<LocalBilling::AskPlayer>());
}

}  // namespace

void QdkDependencyPayments::Init(Core::Qdk::Builder& builder) {
  // Nobody is really asked: the task is already done and says Pay, whatever the product.
  builder.Set<LocalBilling::AskPlayer>(LocalBilling::AskPlayer([](const Engine::Billing::Product&) {
    return Engine::Task<LocalBilling::Answer>::Done(LocalBilling::Answer::Pay);
  }));
  builder.SetFactory<Engine::Billing>([](Core::Qdk::Initializer& services) {
    return std::make_shared<LocalBilling>(BookOf("local-store", services), ReceiptSigner());
  });
  builder.SetFactory<Engine::AmazonBilling>([](Core::Qdk::Initializer& services) {
    return std::make_shared<Engine::LocalAmazonBilling>(BookOf("local-amazon-store", services),
                                                        ReceiptSigner());
  });
  builder.Set<Engine::AppleBilling>(std::make_shared<Engine::SilentAppleBilling>());
  builder.Set<SimulatorStoreController>(SimulatorStoreController());
  builder.SetFactory<Store>(MakeStore);
  builder.SetFactory<PurchaseSettings>([](Core::Qdk::Initializer& services) {
    const auto& configuration = Engine::Configuration::Current();
    const auto app = services.Get<Core::QdkSettings>();
    return PurchaseSettings{
        .Store = configuration.Get("shop.store")
                     .value_or(StoreOf(services.Get<DeviceInfoBase>()->Platform())),
        .AppId = app->AppId,
        .GameVersion = app->AppVersion,
        .CatalogHost = configuration.Get("shop.catalog-host").value_or(""),
        .ClientSharedKey = configuration.Get("shop.catalog-key").value_or(""),
        .StoreKey = configuration.Get("shop.store-key").value_or(""),
        .WebShopHost = configuration.Get("shop.web-host").value_or(""),
        .InitializesAtOnce = false};
  });
  builder.SetFactory<PaymentsService>([](Core::Qdk::Initializer& services) {
    // The settings are dereferenced, so they must be registered whenever this is called.
    return std::make_shared<PaymentsService>(services.Get<ServiceClient>(),
                                             *services.Get<PurchaseSettings>(),
                                             services.Get<DeviceInfoBase>());
  });
  builder.SetFactory<InAppPurchaser>([](Core::Qdk::Initializer& services) {
    const auto purchaser = MakePurchaser({.Store = services.Get<Store>(),
                                          .Payments = services.Get<PaymentsService>(),
                                          .Web = services.Get<Core::Net::WebClientBase>(),
                                          .Device = services.Get<DeviceInfoBase>(),
                                          .Telemetry = services.Get<BatchedTrackService>()});
    services.Get<Core::Util::ApplicationLifecycle>()
        ->OnPaused([weak = std::weak_ptr(purchaser)](bool is_paused) {
          const auto self = is_paused ? nullptr : weak.lock();
          if (self) self->OnResume();
        })
        .Release();  // it goes with the lifecycle
    return purchaser;
  });
}

}  // namespace Qorvel::Payments
