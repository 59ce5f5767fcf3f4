/*
 * Builds the container that the game uses and tries it against servers that the tests start
 * themselves. Each test takes its services from Build(), which registers the modules of
 * DependencyCore and sets a default timeout of 30 seconds, and results are awaited with
 * Testing::Wait on the fixture's loop. DeviceInfo keeps its instance outside the container, so the
 * fixture clears it after each test.
 */
#include <asio/read_until.hpp>
#include <gtest/gtest.h>

#include "core/device/device_info.h"
#include "core/packages/qdk_dependency_core_net.h"
#include "core/packages/qdk_dependency_core_platform.h"
#include "engine/server/http_server.h"
#include "engine/storage/configuration.h"
#include "engine/storage/temporary_folder.h"
#include "testing/certificate.h"
#include "testing/stepped_loop.h"
#include "testing/tcp_peer.h"
#include "testing/wait.h"

namespace Qorvel::Core {
namespace {

using namespace std::chrono_literals;

/// The modules that the game asks for, in its order.
struct DependencyCore : Qdk::Dependency<Net::QdkDependencyCoreNetEngine, Net::QdkDependencyCoreNet,
                                        Platform::QdkDependencyCorePlatform,
                                        QdkDependencyCoreUtilEngine, QdkDependencyCoreUtil> {
  static void Init(Qdk::Builder&) {}
};

class QdkDependenciesTest : public testing::Test {
 protected:
  // Runs before the members are destroyed, so the device information is dropped while the data
  // folder and the loop still exist.
  ~QdkDependenciesTest() override { Platform::DeviceInfo::Reset(); }

  static Qdk Build() {
    Qdk::Builder builder({.AppId = "1", .AppVersion = "1.2"});
    // Added before the module that sets the factory for NetSettings, and it still applies: the web
    // client is built from the decorated settings, which is why its requests show 30 seconds.
    builder.AddDecorator<Net::NetSettings>([](auto&, auto settings) {
      settings->DefaultTimeoutTimeSpan = 30s;
      return settings;
    });
    builder.Register<DependencyCore>();
    return builder.Build();
  }

  const Engine::TemporaryDataFolder data_folder;
  Testing::SteppedLoop main;
};

TEST_F(QdkDependenciesTest, TheGamesContainerFindsTheNetwork) {
  const Testing::Certificate certificate;
  const Engine::HttpServer server(
      [](const Engine::HttpRequest&) { return Engine::HttpResponse{.status = 200}; },
      {.certificate = certificate});
  const std::string host = server.Url().substr(server.Url().rfind('/') + 1);
  Engine::Configuration configuration(
      "network.check-host = " + host +
      "\nnetwork.trusted-certificate = " + certificate.CertificateFile().string());
  // The network factories read Configuration::Current() when they run, so this has to be in place
  // before the container is built and stay until it has gone.
  const Engine::MakeCurrent<Engine::Configuration> current(configuration);

  const Qdk services = Build();
  const auto net = services.Get<Net::NetPackage>();
  net->NetStatus->StartPeriodicCheck();
  EXPECT_TRUE(Testing::Wait(net->NetStatus->WaitUntilOnline(), main.loop));
  EXPECT_EQ(net->WebClient, services.Get<Net::WebClientBase>());
  EXPECT_EQ(net->WebClient->CreateRequest(Net::WebMethod::Get, "u")->TimeoutTimeSpan(), 30s);
  EXPECT_FALSE(net->TransportFactory->CreateTransport()->Connected());
}

TEST_F(QdkDependenciesTest, TheDeviceIsKnownToEverybodyAndStaysTheSame) {
  // Each call builds a container and drops it again, so two equal identifiers show that the value
  // outlasts the container that first gave it.
  const auto identifier = [] {
    const Qdk services = Build();
    const auto device = services.Get<Platform::DeviceInfoBase>();
    EXPECT_EQ(device, Platform::DeviceInfo::Instance());
    EXPECT_TRUE(device->UserAgent().starts_with("Glintara/1.2 @Android"));
    return device->DeviceUniqueIdentifier();
  };
  EXPECT_EQ(identifier(), identifier());
}

TEST_F(QdkDependenciesTest, NobodyWaitsForAContainerThatHasGone) {
  const Testing::TcpPeer silent([](asio::ip::tcp::socket& socket) {
    // The peer reads but sends no reply, so requests to it stay pending. The loop ends when
    // read_until throws, for instance because the other side has closed the connection.
    std::string request;
    while (true) asio::read_until(socket, asio::dynamic_buffer(request), "never");
  });
  std::vector<Engine::Task<Net::WebResult>> sending;
  std::shared_ptr<Net::WebClientBase> client;
  {
    // This scope destroys the container while 20 requests are pending; the client lives on through
    // the pointer outside.
    const Qdk services = Build();
    client = services.Get<Net::WebClientBase>();
    for (int i = 0; i < 20; ++i) {
      sending.push_back(client->CreateRequest(Net::WebMethod::Get, silent.Url())->Send());
    }
  }
  // A client that outlives its container gives out no more requests: the result is null.
  EXPECT_FALSE(client->CreateRequest(Net::WebMethod::Get, silent.Url()));
  // Lets go of the last pointer held here before waiting, so the tasks must end without the caller
  // keeping the client alive.
  client.reset();
  for (const auto& task : sending) {
    EXPECT_EQ(Testing::Wait(task, main.loop).ErrorValue().ErrorType, Net::WebError::Canceled);
  }
}

}  // namespace
}  // namespace Qorvel::Core
