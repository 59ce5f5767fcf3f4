#pragma once

#include "core/container/qdk_builder.h"

namespace Qorvel::Core {

/// Dispatcher, heartbeat and lifecycle for a program without frames, and preferences that last as
/// long as it runs.
struct QdkDependencyCoreUtil : Qdk::Dependency<> {
  static void Init(Qdk::Builder& builder);
};

/// The same, but the dispatcher and its heartbeat follow the main thread's frames, and preferences
/// last between launches.
struct QdkDependencyCoreUtilEngine : Qdk::Dependency<QdkDependencyCoreUtil> {
  static void Init(Qdk::Builder& builder);
};

/// Delays that name no dispatcher end on the thread of the container's dispatcher.
struct QdkDependencyCoreTasks : Qdk::Dependency<QdkDependencyCoreUtil> {
  static void Init(Qdk::Builder& builder);
};

}  // namespace Qorvel::Core
