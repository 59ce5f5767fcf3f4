#pragma once

#include "telemetry/qdk_dependency_services_track.h"

namespace Qorvel::Metrics::Analytics {

/// Registers the `AnalyticsService`.
struct QdkDependencyMetricsAnalytics
    : Core::Qdk::Dependency<Qdk::Services::Track::QdkDependencyServicesTrack> {
  static void Init(Core::Qdk::Builder& builder);
};

}  // namespace Qorvel::Metrics::Analytics
