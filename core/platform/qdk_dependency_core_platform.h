#pragma once

#include "core/errors/qdk_builder.h"

namespace Qorvel::Core::Platform {

/// Registers the `DeviceInfoBase`, which is everybody's from then on. It asks the container for the
/// `Preferences`.
struct QdkDependencyCorePlatform : Qdk::Dependency<> {
  static void Init(Qdk::Builder& builder);
};

}  // namespace Qorvel::Core::Platform
