/*
 * Builds a container with the whole package and checks that what is logged to analytics reaches
 * the local attribution library in the partner's words. Some events are logged before the client
 * has a session and some after, so both the held and the direct way are covered.
 */
#include "analytics/acquisition/qdk_dependency_user_acquisition.h"

#include <gmock/gmock.h>

#include "analytics/acquisition/tracker.h"
#include "analytics/analytics_service.h"
#include "core/packages/qdk_dependency_core_util.h"
#include "core/web/engine_web_client.h"
#include "engine/device/local_attribution.h"
#include "engine/storage/configuration.h"
#include "engine/storage/temporary_folder.h"
#include "testing/fake_http.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Metrics::UserAcquisition {
namespace {

using namespace Analytics;
using namespace std::chrono_literals;
using testing::ElementsAre;

TEST(UserAcquisitionTest, ThePartnerHearsWhatAnalyticsHears) {
  const Engine::TemporaryDataFolder data_folder;
  // Has to be current before the package is registered, as `Init` registers nothing without the
  // key.
  Engine::Configuration configuration(
      "attribution.key = s3cret\nattribution.Environment = production");
  const Engine::MakeCurrent<Engine::Configuration> current_configuration(configuration);
  Testing::SteppedLoop main;
  Core::Qdk::Builder builder({"5000001", "1.0"});
  builder.Register<Core::QdkDependencyCoreUtilEngine>();
  builder.Register<QdkDependencyUserAcquisition>();
  // Each web request is answered with status 500, so the partner must get its events without the
  // help of any experiment.
  builder.Set<Core::Net::WebClientBase>(std::make_shared<Core::Net::EngineWebClient>(
      Core::Net::NetSettings(), std::make_shared<Testing::FakeHttp>([](const auto&) {
        return Engine::Task<Engine::HttpResponse>::Done({.status = 500});
      })));
  const SessionStartSettings session{
      .QID = "30000000007", .GameID = "5000001", .GameBundleVersion = "1.0"};
  // Made before the container on purpose: `Build` replaces it, so `TearDown` below finds nothing
  // left to end.
  EXPECT_TRUE(Tracker::Initialize(session));
  const Core::Qdk services = builder.Build();
  EXPECT_FALSE(Tracker::TearDown()) << "there is one tracker, the container's";

  auto& analytics = *services.Get<AnalyticsService>();
  analytics.OnAppStarted();
  services.Get<UATracker>()->Enable();
  // There is no session yet, so this event and the next wait, and are told right after "start" in
  // the same order.
  analytics.Log(LevelUp{"5"});
  analytics.Log(FtueCompleted());
  services.Get<Qdk::Services::Common::ServiceClient>()->SetSession(
      std::make_shared<Qdk::Services::Common::ServiceSession>(
          Qdk::Services::Common::ServiceSession{.Token = "s3cret"}));
  main.Run(8s);
  // The partner has started by now, so these two are passed on directly and come last.
  analytics.Log(TutorialCompleted{"duel"});
  analytics.Log(GameAction{.Action = "swap", .Parameters = {"row", "blue"}});

  const auto& partner = *Engine::current<Engine::LocalAttribution>;
  EXPECT_THAT(partner.Names(), ElementsAre("start", "af_level_achieved", "af_ftue_complete",
                                           "af_login", "af_dau", "appsflyer_device_tracking",
                                           "af_app_open", "af_tutorial_completion", "swap"));
  // "start" has index 0, which makes 1 the level, and 7 and 8 the two events logged after the
  // wait.
  EXPECT_EQ(partner.Events()[1].values, (UATracker::Values{{"af_level", "5"}}));
  EXPECT_EQ(partner.Events()[1].details.at("environment"), "Production");
  EXPECT_EQ(partner.Events()[7].values, (UATracker::Values{{"af_tutorial_id", "duel"}}));
  EXPECT_EQ(partner.Events()[8].values, (UATracker::Values{{"key0", "row"}, {"key1", "blue"}}));
}

}  // namespace
}  // namespace Qorvel::Metrics::UserAcquisition
