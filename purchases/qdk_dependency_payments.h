#pragma once

#include "telemetry/qdk_dependency_services_track.h"

namespace Qorvel::Payments {

/// Registers the `InAppPurchaser`, with what the configuration says about the shop, and a store on
/// this machine as its `Engine::Billing`. The game sets its `LocalBilling::AskPlayer`; without
/// that, players pay whatever they are asked for.
struct QdkDependencyPayments
    : Core::Qdk::Dependency<Core::Net::QdkDependencyCoreNet,
                            Core::Platform::QdkDependencyCorePlatform,
                            Qdk::Services::Track::QdkDependencyServicesTrack> {
  static void Init(Core::Qdk::Builder& builder);
};

}  // namespace Qorvel::Payments
