/*
 * Registers a factory that makes the MessagingService from the service client and the device
 * information, both of which the Initializer must be able to provide when it runs.
 */
#include "services/messaging/qdk_dependency_services_messaging.h"

#include "services/messaging/messaging_service.h"

namespace Qorvel::Qdk::Services::Messaging {

void QdkDependencyServicesMessaging::Init(Core::Qdk::Builder& builder) {
  builder.SetFactory<MessagingService>([](Core::Qdk::Initializer& services) {
    return std::make_shared<MessagingService>(services.Get<Common::ServiceClient>(),
                                              services.Get<Core::Platform::DeviceInfoBase>());
  });
}

}  // namespace Qorvel::Qdk::Services::Messaging
