/*
 * Builds the systems from the registered services and the configuration, and turns on crash
 * reports at the end if there is a key for them. Systems without an entry in the list below are
 * made by the initializers in the class.
 */
#include "app/systems_provider.h"

#include "app/environment.h"
#include "core/device/device_info_base.h"
#include "core/text/text.h"
#include "engine/storage/configuration.h"

namespace Glintara {

using Engine::Configuration;
using Qorvel::Core::Platform::DeviceInfoBase;

// Members are made in the order of their declaration, whatever the order here. A missing address
// or portal becomes an empty text, but log.address is handed on as an optional. The device info
// and the purchaser are dereferenced, so they must be registered before this runs.
SystemsProvider::SystemsProvider(const Qorvel::Core::Qdk& services,
                                 const Qtr::Build::GameVersion& version)
    : frame_rates(services.Get<Qorvel::Metrics::Analytics::AnalyticsService>(),
                  services.Get<DeviceInfoBase>(), performance),
      web_service({.BaseUrl = Configuration::Current().Get("game.address").value_or(""),
                   .Version = version.BuildNumber(),
                   .ClientId = Qorvel::Core::ToText(
                       static_cast<int>(services.Get<DeviceInfoBase>()->ClientId()))},
                  services.Get<Qorvel::Core::Net::WebClientBase>()),
      legal({.PinAddress = Configuration::Current().Get("legal.pin-address").value_or(""),
             .Portal = Configuration::Current().Get("legal.portal").value_or(""),
             .AppId = AppId(EnvironmentType::Production)},
            services.Get<Qorvel::Core::Net::WebClientBase>()),
      login_log(Configuration::Current().Get("log.address"), services.Get<DeviceInfoBase>()),
      sockets(services.Get<Qorvel::Core::Net::TransportFactoryBase>()),
      store(*services.Get<Qorvel::Payments::InAppPurchaser>()),
      att(std::make_shared<Engine::LocalTrackingConsent>(),
          services.Get<DeviceInfoBase>()->OperatingSystemVersion()) {
  // Without a key, Init is never called and the game starts all the same.
  if (const auto key = Configuration::Current().Get("crash-reports.key")) {
    crash_reporter.Init({.ApiKey = *key,
                         .Version = version.BuildVersion(),
                         .BuildNumber = version.BuildNumber(),
                         .IapEnvironment = "production"},
                        *services.Get<DeviceInfoBase>());
  }
}

}  // namespace Glintara
