#pragma once

#include "services/qdk_dependency_services_common.h"

namespace Qorvel::Qdk::Services::Messaging {

struct QdkDependencyServicesMessaging : Core::Qdk::Dependency<Common::QdkDependencyServicesCommon> {
  static void Init(Core::Qdk::Builder& builder);
};

}  // namespace Qorvel::Qdk::Services::Messaging
