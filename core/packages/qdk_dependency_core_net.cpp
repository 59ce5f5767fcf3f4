/*
 * Tells the container how to make the network services. The basic module sets a web client that
 * sends nothing, and the engine module, which depends on it, sets another factory for the same
 * WebClientBase. Whatever asks for WebClientBase, such as NetStatus and NetPackage, therefore gets
 * the real client without a change of its own.
 */
#include "core/packages/qdk_dependency_core_net.h"

#include "core/web/engine_web_client.h"
#include "core/web/tcp_transport.h"
#include "core/web/web_client_no_op.h"
#include "engine/network/http_client.h"
#include "engine/storage/configuration.h"

namespace Qorvel::Core::Net {

using Engine::Configuration;

void QdkDependencyCoreNet::Init(Qdk::Builder& builder) {
  builder.SetFactory<WebClientBase>(
      [](Qdk::Initializer&) { return std::make_shared<WebClientNoOp>(); });
  builder.SetFactory<NetSettings>([](Qdk::Initializer&) {
    // Read when the factory runs, not when the module is registered. A setting that is absent
    // becomes an empty text instead of an error.
    return NetSettings{.ActiveCheckUrl =
                           Configuration::Current().Get("network.check-host").value_or("")};
  });
  builder.SetFactory<NetPackage>([](Qdk::Initializer& services) {
    // Holds the container's own shared objects, so net->WebClient is the same client that
    // Get<WebClientBase>() returns.
    return NetPackage{.WebClient = services.Get<WebClientBase>(),
                      .Settings = services.Get<NetSettings>(),
                      .NetStatus = services.Get<NetStatus>(),
                      .TransportFactory = services.Get<TransportFactoryBase>()};
  });
  builder.SetFactory<NetStatus>([](Qdk::Initializer& services) {
    return std::make_shared<NetStatus>(services.Get<WebClientBase>(), *services.Get<NetSettings>());
  });
  builder.SetFactory<TransportFactoryBase>(
      [](Qdk::Initializer&) { return std::make_shared<TcpTransportFactory>(); });
}

void QdkDependencyCoreNetEngine::Init(Qdk::Builder& builder) {
  builder.SetFactory<Engine::Http>([](Qdk::Initializer&) {
    return std::make_shared<Engine::HttpClient>(
        Configuration::Current().Get("network.trusted-certificate").value_or(""));
  });
  builder.SetFactory<WebClientBase>([](Qdk::Initializer& services) {
    return std::make_shared<EngineWebClient>(*services.Get<NetSettings>(),
                                             services.Get<Engine::Http>());
  });
}

}  // namespace Qorvel::Core::Net
