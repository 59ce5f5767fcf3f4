#pragma once

#include "core/packages/qdk_dependency_core_util.h"

namespace Qorvel::Core::Platform {

/// Registers the `DeviceInfoBase`, which `DeviceInfo` returns from then on.
struct QdkDependencyCorePlatform : Qdk::Dependency<QdkDependencyCoreUtil> {
  static void Init(Qdk::Builder& builder);
};

}  // namespace Qorvel::Core::Platform
