#include "services/services_settings.h"

#include "engine/storage/configuration.h"

namespace Qorvel::Qdk::Services::Common {

std::string ServiceUrl(QorvelServicesEnvironment environment) {
  const auto name = environment == QorvelServicesEnvironment::Production ? "services.address"
                    : environment == QorvelServicesEnvironment::Staging
                        ? "services.staging-address"
                        : "services.internal-address";
  return Engine::Configuration::Current().Get(name).value_or("");
}

}  // namespace Qorvel::Qdk::Services::Common
