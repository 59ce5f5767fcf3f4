/*
 * Registers how the experiment service is made: the factory takes the service client and the
 * device info from the initializer and shares them with it.
 */
#include "services/experiments/qdk_dependency_services_kvq.h"

#include "services/experiments/kvq_service.h"

namespace Qorvel::Qdk::Services::KVQ {

void QdkDependencyServicesKvq::Init(Core::Qdk::Builder& builder) {
  builder.SetFactory<KVQService>([](Core::Qdk::Initializer& services) {
    return std::make_shared<KVQService>(services.Get<Common::ServiceClient>(),
                                        services.Get<Core::Platform::DeviceInfoBase>());
  });
}

}  // namespace Qorvel::Qdk::Services::KVQ
