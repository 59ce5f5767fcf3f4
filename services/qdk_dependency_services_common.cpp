#include "services/qdk_dependency_services_common.h"

#include "engine/storage/configuration.h"
#include "services/service_client.h"

namespace Qorvel::Qdk::Services::Common {

using Core::Qdk;

void QdkDependencyServicesCommon::Init(Qdk::Builder& builder) {
  builder.SetFactory<ServicesSettings>([](Qdk::Initializer& services) {
    return ServicesSettings{
        .QorvelAppId = services.Get<Core::QdkSettings>()->AppId,
        .QorvelServiceUrl = Engine::Configuration::Current().Get("services.address").value_or(""),
        .ThreadDispatcher = services.Get<Core::Util::ThreadDispatcherBase>()};
  });
  builder.SetFactory<ServiceClient>([](Qdk::Initializer& services) {
    return std::make_shared<ServiceClient>(services.Get<Core::Net::WebClientBase>(),
                                           *services.Get<ServicesSettings>(),
                                           services.Get<Core::Platform::DeviceInfoBase>());
  });
}

}  // namespace Qorvel::Qdk::Services::Common
