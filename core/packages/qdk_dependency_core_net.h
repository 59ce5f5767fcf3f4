#pragma once

#include <memory>

#include "core/packages/qdk_dependency_core_util.h"
#include "core/web/net_settings.h"
#include "core/web/net_status.h"
#include "core/web/transport_base.h"
#include "core/web/web_client_base.h"

namespace Qorvel::Core::Net {

/// The network services, all together.
struct NetPackage {
  std::shared_ptr<WebClientBase> WebClient;
  std::shared_ptr<const NetSettings> Settings;
  std::shared_ptr<Net::NetStatus> NetStatus;
  std::shared_ptr<TransportFactoryBase> TransportFactory;
};

/// Registers the network services, with a web client that sends nothing.
struct QdkDependencyCoreNet : Qdk::Dependency<QdkDependencyCoreUtil, QdkDependencyCoreTasks> {
  static void Init(Qdk::Builder& builder);
};

/// Puts the real web client in its place, and the `Engine::Http` that it sends through.
struct QdkDependencyCoreNetEngine : Qdk::Dependency<QdkDependencyCoreNet> {
  static void Init(Qdk::Builder& builder);
};

}  // namespace Qorvel::Core::Net
