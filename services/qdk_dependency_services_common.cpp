#include "services/qdk_dependency_services_common.h"

#include <array>

#include "engine/storage/configuration.h"
#include "services/service_client.h"

namespace Qorvel::Qdk::Services::Common {

using Core::Qdk;

std::string QorvelServicesUrl(QorvelServicesEnvironment environment) {
  constexpr std::array Keys{"services.address", "services.staging", "services.internal"};
  const char* const key = Keys[static_cast<std::size_t>(environment)];
  return Engine::Configuration::Current().Get(key).value_or("");
}

void QdkDependencyServicesCommon::Init(Qdk::Builder& builder) {
  builder.Set<QorvelServicesEnvironment>(QorvelServicesEnvironment::Production);
  builder.SetFactory<ServicesSettings>([](Qdk::Initializer& services) {
    return ServicesSettings{
        .QorvelAppId = services.Get<Core::QdkSettings>()->AppId,
        .QorvelServiceUrl = QorvelServicesUrl(*services.Get<QorvelServicesEnvironment>()),
        .ThreadDispatcher = services.Get<Core::Util::ThreadDispatcherBase>()};
  });
  builder.SetFactory<ServiceClient>([](Qdk::Initializer& services) {
    return std::make_shared<ServiceClient>(services.Get<Core::Net::WebClientBase>(),
                                           *services.Get<ServicesSettings>(),
                                           services.Get<Core::Platform::DeviceInfoBase>());
  });
}

}  // namespace Qorvel::Qdk::Services::Common
