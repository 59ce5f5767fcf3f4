/*
 * Drives the application's life by hand and checks which events the package sends. `Arrived` lets
 * time pass, reduces the received events to short texts and empties the list, so each expectation
 * covers only what came since the one before.
 */
#include "telemetry/q_track_package.h"

#include "telemetry/track_fixture.h"

namespace Qorvel::Metrics::QTrack {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

class QTrackPackageTest : public Qdk::Services::Track::TrackFixture {
 protected:
  QTrackPackageTest() { Launch(); }

  std::unique_ptr<QTrackPackage> Start() {
    return std::make_unique<QTrackPackage>(service, client, phone, preferences, lifecycle);
  }
  /// What has arrived of visits, installs and reasons for new ids.
  std::vector<std::string> Arrived() {
    // Gives what was logged the time to be sent.
    Run(6s);
    std::vector<std::string> texts;
    for (const auto& event : std::exchange(events, {})) {
      const std::string name = event.GetString("qtrackEvent");
      if (name.starts_with("visit")) {
        texts.push_back("visit " + event.GetString("SNUid") + ' ' + event.GetString("isActive"));
      } else if (name.starts_with("install")) {
        texts.push_back("install " + event.GetString("channel") + ' ' +
                        event.GetString("clientId"));
      } else if (name.find("_app_load_id.") != std::string::npos) {
        // Here the kingdom is the action that was given as the reason for the new id. Events of
        // other names are skipped.
        texts.push_back(event.GetString("kingdom"));
      }
    }
    return texts;
  }

  Core::Util::ApplicationLifecycle lifecycle;
};

TEST_F(QTrackPackageTest, FollowsTheApplication) {
  auto package = Start();
  // Nobody has signed in yet, so this start brings a new id but no visit.
  lifecycle.Start();
  SignIn();
  lifecycle.Pause(true);
  package->OnStartInteractive();
  // The resume logs the first visit, as there is a session by now. It is "True" because
  // `OnStartInteractive` came before.
  lifecycle.Pause(false);
  lifecycle.Stop();
  // The stop has closed the gate, so the event is refused.
  EXPECT_FALSE(package->LogEvent(QTrackTermsOfServiceAction{.Action = "view"}));
  EXPECT_THAT(Arrived(), ElementsAre("QTrackCore.OnAppStarted", "install QisGameAccount 3",
                                     "QTrackCore.OnAppPaused", "QTrackCore.OnStartInteractive",
                                     "QTrackCore.OnAppResumed", "visit QisGameAccount True",
                                     "QTrackCore.OnAppShutdown"));

  package.reset();
  package = Start();
  // The session is still there, so this start logs a visit at once. It is "False", as a new
  // package isn't interactive.
  lifecycle.Start();
  SignIn();
  // No second install: the preferences still hold its key from the first package.
  EXPECT_THAT(Arrived(), ElementsAre("visit QisGameAccount False"));
}

TEST_F(QTrackPackageTest, TakesNothingBeforeTheApplicationHasStarted) {
  const auto package = Start();
  SignIn();
  // Neither a pause nor a resume sets `_has_started`, so no id is refreshed and no visit is
  // logged.
  lifecycle.Pause(true);
  lifecycle.Pause(false);
  EXPECT_FALSE(package->LogEvent(QTrackPlayerGiftAction()));
  EXPECT_THAT(Arrived(), IsEmpty());
}

TEST_F(QTrackPackageTest, TellsOfAnotherLanguageUntilItIsDisposed) {
  const auto package = Start();
  lifecycle.Start();
  SignIn();
  EXPECT_TRUE(package->OnAppLocaleUpdate(QTrackGameLocaleEvent::LocaleTypeGameUiLang, "pt_BR"));
  Run(6s);
  // The locale is sent as the kingdom and its type as the phylum, the reverse of the arguments'
  // order.
  EXPECT_THAT(last_body, testing::HasSubstr(R"("kingdom":"pt_BR","phylum":"game_ui_lang",)"));
  EXPECT_EQ(package->GetPrefsKey("seen"), "Qorvel_Metrics_QTrack_seen_5000001");
  EXPECT_EQ(QTrackPackage::DateTimeToTimestampUtc(Engine::UtcTime(5s)), 5);
  EXPECT_EQ(QTrackPackage::DateTimeToTimestampUtc(Core::Util::TimeUtil::EarliestDate), 0);

  package->Dispose();
  // `Dispose` has cleared the listeners, so this start no longer reaches the package, and the gate
  // stays closed.
  lifecycle.Start();
  EXPECT_FALSE(package->OnAppLocaleUpdate(QTrackGameLocaleEvent::LocaleTypeGameUiLang, "en_US"));
}

TEST_F(QTrackPackageTest, PlayersAreDescribedInTheNameOfThisApp) {
  const auto package = Start();
  lifecycle.Start();
  QTrackPlayerDemographicsData player{.SourceAppId = "abc", .SourceLocation = "external"};
  // Refused, as `HasSource` isn't satisfied until the surface is set too.
  EXPECT_FALSE(package->LogEvent(player));
  player.SurfaceLocation = "shop";
  // Taken although nobody has signed in; it is sent after the sign-in below.
  EXPECT_TRUE(package->LogEvent(player));
  SignIn();
  Run(6s);
  // The channel joins app, surface and location, with "abc" replaced by the id of this app.
  EXPECT_THAT(last_body, testing::HasSubstr(R"("age":0,"channel":"5000001_shop_external",)"
                                            R"("clientDeviceTs":)"));
}

}  // namespace
}  // namespace Qorvel::Metrics::QTrack
