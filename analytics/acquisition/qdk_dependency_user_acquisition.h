#pragma once

#include "analytics/qdk_dependency_metrics_analytics.h"
#include "purchases/qdk_dependency_payments.h"
#include "services/accounts/qdk_dependency_authentication.h"
#include "services/experiments/qdk_dependency_services_kvq.h"

namespace Qorvel::Metrics::UserAcquisition {

/// Registers the `UATracker`, and lets it hear of what other packages do. Without a key for the
/// attribution partner in the configuration, there is none; games that call `Tracker` needn't care.
struct QdkDependencyUserAcquisition
    : Core::Qdk::Dependency<
          Authentication::QdkDependencyAuthentication,  // counts nothing by itself
          Qdk::Services::KVQ::QdkDependencyServicesKvq, Analytics::QdkDependencyMetricsAnalytics,
          Payments::QdkDependencyPayments> {
  static void Init(Core::Qdk::Builder& builder);
};

}  // namespace Qorvel::Metrics::UserAcquisition
