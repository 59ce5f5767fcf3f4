/*
 * Builds a container from the network and platform modules and checks that their services fit
 * together, with a fake Http that answers 200 in place of a connection.
 */
#include <gtest/gtest.h>

#include "core/data/preferences.h"
#include "core/platform/device_info.h"
#include "core/platform/engine_web_client.h"
#include "core/platform/qdk_dependency_core_net.h"
#include "core/platform/qdk_dependency_core_platform.h"
#include "engine/runtime/http.h"
#include "testing/fake_http.h"

namespace Qorvel::Core {
namespace {

TEST(QdkDependencies, GiveTheContainerItsNetworkAndDevice) {
  Qdk::Builder builder({.AppId = "1", .AppVersion = "1.2"});
  builder.Register<Net::QdkDependencyCoreNetEngine>();
  builder.Register<Platform::QdkDependencyCorePlatform>();
  // The platform module depends on no other module and asks the container for Preferences, so they
  // are supplied here.
  builder.Set<Util::Preferences>(Util::Preferences());
  const auto http = std::make_shared<Testing::FakeHttp>(Engine::HttpResponse{.status = 200});
  builder.Set<Engine::Http>(http);
  const Qdk qdk = builder.Build();

  const auto net = qdk.Get<Net::NetPackage>();
  EXPECT_EQ(net->WebClient, qdk.Get<Net::WebClientBase>());
  EXPECT_TRUE(net->TransportFactory->CreateTransport());
  net->WebClient->CreateRequest(Net::WebMethod::Get, "https://a.b/")->Send();
  // Exactly one request, the one sent above: creating the net status along with the package has
  // sent none.
  EXPECT_EQ(http->Requests().size(), 1u);
  EXPECT_TRUE(net->NetStatus->IsOnline());

  const auto device = qdk.Get<Platform::DeviceInfoBase>();
  EXPECT_EQ(device, Platform::DeviceInfo::Instance());
  EXPECT_TRUE(device->UserAgent().starts_with("Glintara/1.2 @Android"));
  // The instance is static and would otherwise still be set for tests that run later in the same
  // process.
  Platform::DeviceInfo::Reset();
}

}  // namespace
}  // namespace Qorvel::Core
