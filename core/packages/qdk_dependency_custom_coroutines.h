#pragma once

#include "core/packages/qdk_dependency_core_util.h"
#include "core/routines/coroutines.h"

namespace Qorvel::Core::CustomCoroutines {

/// Registers `Coroutines` for the main thread's frames.
struct QdkDependencyCustomCoroutines : Qdk::Dependency<QdkDependencyCoreUtilEngine> {
  static void Init(Qdk::Builder& builder);
};

}  // namespace Qorvel::Core::CustomCoroutines
