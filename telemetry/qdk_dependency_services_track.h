#pragma once

#include "services/qdk_dependency_services_common.h"

namespace Qorvel::Qdk::Services::Track {

/// Registers telemetry: the `BatchedTrackService`, and `LogCount` for packages that only count.
struct QdkDependencyServicesTrack : Core::Qdk::Dependency<Common::QdkDependencyServicesCommon> {
  static void Init(Core::Qdk::Builder& builder);
};

}  // namespace Qorvel::Qdk::Services::Track
