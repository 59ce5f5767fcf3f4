#pragma once

#include "core/container/qdk_builder.h"

namespace Qorvel::Core {

/// Dispatcher, heartbeat, lifecycle and preferences for a program without frames.
struct QdkDependencyCoreUtil : Qdk::Dependency<> {
  static void Init(Qdk::Builder& builder);
};

/// The same on the main thread, with preferences that last.
struct QdkDependencyCoreUtilEngine : Qdk::Dependency<QdkDependencyCoreUtil> {
  static void Init(Qdk::Builder& builder);
};

/// Lets delays that name no dispatcher end on the container's.
struct QdkDependencyCoreTasks : Qdk::Dependency<QdkDependencyCoreUtil> {
  static void Init(Qdk::Builder& builder);
};

}  // namespace Qorvel::Core
