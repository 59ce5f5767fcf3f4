#pragma once

#include "core/container/qdk_builder.h"
#include "core/packages/qdk_dependency_core_net.h"
#include "core/packages/qdk_dependency_core_platform.h"

namespace Qorvel::Qdk::Services::Common {

/// The way to the maker's online services. A game changes `ServicesSettings` with a decorator,
/// and sets another `QorvelServicesEnvironment` to be tested.
struct QdkDependencyServicesCommon
    : Core::Qdk::Dependency<Core::Net::QdkDependencyCoreNet,
                            Core::Platform::QdkDependencyCorePlatform> {
  static void Init(Core::Qdk::Builder& builder);
};

}  // namespace Qorvel::Qdk::Services::Common
