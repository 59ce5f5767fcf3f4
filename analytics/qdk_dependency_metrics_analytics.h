#pragma once

#include "services/log/qdk_dependency_services_log.h"
#include "telemetry/qdk_dependency_services_track.h"

namespace Qorvel::Metrics::Analytics {

/// Registers the `AnalyticsService`. Games also register `QdkDependencyCoreUtilEngine`: without it,
/// each launch would be told as an installation.
struct QdkDependencyMetricsAnalytics
    : Core::Qdk::Dependency<Qdk::Services::Track::QdkDependencyServicesTrack> {
  static void Init(Core::Qdk::Builder& builder);
};

/// For games with the remote log: what is measured goes there, and the log is measured itself.
struct QdkDependencyMetricsLog
    : Core::Qdk::Dependency<QdkDependencyMetricsAnalytics,
                            Qdk::Services::Log::QdkDependencyServicesLog> {
  static void Init(Core::Qdk::Builder& builder);
};

}  // namespace Qorvel::Metrics::Analytics
