/*
 * Checks the static `Tracker` without any tracker, with one that it has made, and with one that
 * belongs to somebody else. Behind it stands a real `Partner` with a local attribution library, so
 * the tests can read what the partner was told and in which order.
 */
#include "analytics/acquisition/tracker.h"

#include "engine/device/local_attribution.h"
#include "telemetry/track_fixture.h"

namespace Qorvel::Metrics::UserAcquisition {
namespace {

using testing::ElementsAre;

class TrackerTest : public Qdk::Services::Track::TrackFixture {
 protected:
  TrackerTest() { Launch(); }
  // The tracker outlives the fixture otherwise, and `Initialize` in the next test would be
  // refused.
  ~TrackerTest() override { Tracker::TearDown(); }

  // Each call makes a new `Partner` that hasn't started, but all of them tell the same library.
  // Without the key, `Start` would do nothing.
  UATracker::Parts Parts() {
    return {.Partner = std::make_shared<Partner>(
                Partner::Parts{
                    .Library = partner, .Telemetry = service, .Client = client, .Device = phone},
                UATrackerSettings{.DevKey = "s3cret"})};
  }

  const SessionStartSettings session{
      .QID = "30000000007", .GameID = "77", .GameBundleVersion = "2.0"};
  const std::shared_ptr<Engine::LocalAttribution> partner =
      std::make_shared<Engine::LocalAttribution>();
};

TEST_F(TrackerTest, IsMadeOnceAndOnlyWhenSomebodyAsks) {
  EXPECT_FALSE(Tracker::Enable());
  EXPECT_FALSE(Tracker::OnLeveledUp(5));
  EXPECT_FALSE(Tracker::HasEventDefinition("swap"));
  EXPECT_FALSE(Tracker::TearDown());
  // An empty session doesn't pass `Check`, so no tracker is made, as the next line confirms.
  EXPECT_FALSE(Tracker::Initialize({}, Parts()));
  EXPECT_FALSE(Tracker::IsInitialized());

  EXPECT_TRUE(Tracker::Initialize(session, Parts()));
  EXPECT_FALSE(Tracker::Initialize(session));
  // Taken before `Enable` and held until then, which is why it follows "start" in the list below.
  EXPECT_TRUE(Tracker::OnLeveledUp(5));
  EXPECT_TRUE(Tracker::Enable());
  // What was held comes before the news of the device, since `Partner::Start` empties its queue
  // first.
  EXPECT_THAT(partner->Names(), ElementsAre("start", "af_level_achieved", "af_dau",
                                            "appsflyer_device_tracking", "af_app_open"));
  EXPECT_TRUE(Tracker::TearDown());
  EXPECT_FALSE(Tracker::OnFTUECompleted());

  // Made without parts, so it has no partner, yet events still count as taken.
  EXPECT_TRUE(Tracker::Initialize(session)) << "nobody is told then";
  EXPECT_TRUE(Tracker::Enable());
  EXPECT_TRUE(Tracker::TrackCustomEvent("swap"));
}

TEST_F(TrackerTest, CanBeMadeAnewWhileTheOldOneWaitsForItsExperiment) {
  // No request gets an answer, so the experiment is still pending when the tracker is torn down.
  answered_requests = 0;
  UATracker::Parts parts = Parts();
  parts.Experiments = std::make_shared<Qdk::Services::KVQ::KVQService>(client, phone);
  SignIn();
  Tracker::Initialize(session, parts);
  Tracker::Enable();
  EXPECT_TRUE(Tracker::TearDown());
  // Even if the pending work still holds the old tracker, it must no longer be the current one, or
  // the next `Initialize` would return false.
  EXPECT_FALSE(Tracker::IsInitialized());
  EXPECT_TRUE(Tracker::Initialize(session));
}

TEST_F(TrackerTest, IsThatOfTheContainerWhenThereIsOne) {
  // Plays the container's part: a tracker made directly becomes the current one, so `Initialize`
  // is refused and `Disable` reaches it. `TearDown` returns false because `own_tracker` is empty.
  const auto other = std::make_shared<UATracker>(Parts(), UATrackerSettings{});
  EXPECT_FALSE(Tracker::Initialize(session));
  EXPECT_TRUE(Tracker::Disable());
  EXPECT_FALSE(other->HasEventDefinition("swap"));
  EXPECT_FALSE(Tracker::TearDown());
  EXPECT_TRUE(Tracker::IsInitialized());
}

TEST_F(TrackerTest, PassesEverythingOnAsWhatItIs) {
  Tracker::Initialize(session, Parts());
  Tracker::Enable();
  // Writes the latest event as its name followed by " key=value" for each value. The call under
  // test is the argument, so it has already run when the library's last event is read.
  const auto told = [this](bool is_taken) {
    EXPECT_TRUE(is_taken);
    std::string text = partner->Events().back().name;
    for (const auto& [key, value] : partner->Events().back().values) {
      text += ' ' + key + '=' + value.value_or("");
    }
    return text;
  };
  EXPECT_EQ(told(Tracker::OnGameUpdated()), "af_update");
  EXPECT_EQ(told(Tracker::OnFTUECompleted()), "af_ftue_complete");
  EXPECT_EQ(told(Tracker::OnTutorialCompleted("duel")),
            "af_tutorial_completion af_tutorial_id=duel");
  EXPECT_EQ(told(Tracker::OnLeveledUp(5)), "af_level_achieved af_level=5");
  // No transaction is given, so "af_receipt_id" must be missing from the text.
  EXPECT_EQ(told(Tracker::TrackPurchase({.Currency = "EUR", .Revenue = 1.09})),
            "af_purchase af_currency=EUR af_revenue=1.09");
  EXPECT_EQ(told(Tracker::TrackCustomEvent("swap", {{"key0", "row"}})), "swap key0=row");
  EXPECT_EQ(told(Tracker::OnApplicationResumed()), "af_app_open UASDKVersion=7.0.1");
}

TEST_F(TrackerTest, KnowsNetworksByTheirNames) {
  Tracker::Initialize(session, Parts());
  Tracker::Enable();
  // "Facebook" isn't among the older names, so `Snid::Find` has to know it, while "GameCenter" is
  // one of them. Both must arrive under the name given here.
  for (const char* network : {"Facebook", "GameCenter"}) {
    EXPECT_TRUE(Tracker::OnRegistration(network));
    EXPECT_EQ(partner->Events().back().name, "af_complete_registration");
    EXPECT_EQ(partner->Events().back().values.at("af_registration_method"), network);
  }
  // Names that neither `Snid::Find` nor the list of older ones knows are refused.
  EXPECT_FALSE(Tracker::OnRegistration("Post"));
  EXPECT_FALSE(Tracker::OnRegistration(""));
}

}  // namespace
}  // namespace Qorvel::Metrics::UserAcquisition
