/*
 * Builds the services from the real packages, with HTTP replaced by a fake, and follows a
 * measurement to the remote log. The configuration has to be current before the services are
 * built, as the analytics settings are read from it. The hook listens before the app starts, so
 * that no call is missed.
 */
#include "analytics/qdk_dependency_metrics_analytics.h"

#include <gmock/gmock.h>

#include "analytics/analytics_service.h"
#include "core/packages/qdk_dependency_core_util.h"
#include "core/web/engine_web_client.h"
#include "engine/storage/configuration.h"
#include "engine/storage/temporary_folder.h"
#include "testing/fake_http.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Metrics::Analytics {
namespace {

using namespace std::chrono_literals;

TEST(QdkDependencyMetricsLogTest, TakesWhatIsMeasuredToTheRemoteLog) {
  const Engine::TemporaryDataFolder data_folder;
  Engine::Configuration configuration("services.address = https://services.test/");
  const Engine::MakeCurrent<Engine::Configuration> current_configuration(configuration);
  Testing::SteppedLoop main;
  std::vector<std::string> requests;
  Core::Qdk::Builder builder({"5000001", "1.0"});
  builder.Register<Core::QdkDependencyCoreUtilEngine>();
  builder.Register<QdkDependencyMetricsLog>();
  builder.Set<Core::Net::WebClientBase>(std::make_shared<Core::Net::EngineWebClient>(
      Core::Net::NetSettings(), std::make_shared<Testing::FakeHttp>([&](const auto& request) {
        // The address is noted before the answer is given. Each request fails with 500, which is
        // enough here: the test asks where metrics are sent, not whether they arrive.
        requests.push_back(request.url);
        return Engine::Task<Engine::HttpResponse>::Done({.status = 500});
      })));
  const Core::Qdk services = builder.Build();

  auto& analytics = *services.Get<AnalyticsService>();
  std::vector<std::string> calls;
  const auto listening = analytics.Hooks().On<CodeFlow>(
      [&](const CodeFlow& flow) { calls.push_back(flow.What.Name); });
  analytics.OnAppStarted();
  // Sets a session directly, in place of a real sign-in.
  services.Get<Qdk::Services::Common::ServiceClient>()->SetSession(
      std::make_shared<Qdk::Services::Common::ServiceSession>(
          Qdk::Services::Common::ServiceSession{.Token = "s3cret"}));
  analytics.OnStartInteractive();
  // Metrics aren't expected at once: the loop gets eight seconds to run what is due by then.
  main.Run(8s);
  EXPECT_THAT(requests, testing::Contains(testing::EndsWith("/metrics")));
  // This is the log's own call, heard through the hook for code flows. It shows that the log is
  // measured itself, besides carrying measurements.
  EXPECT_THAT(calls, testing::Contains("LogService.LogPerformance(metrics)"));
}

}  // namespace
}  // namespace Qorvel::Metrics::Analytics
