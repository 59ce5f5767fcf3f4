/*
 * Plays a week of visits to a game and compares, day by day, the events that the partner was told
 * of. Every opening builds a new tracker around the same local library and connects it to the
 * client, the analytics and the lifecycle. The names are gathered under the day on which each
 * event ended.
 */
#include <utility>

#include "analytics/acquisition/ua_tracker.h"
#include "analytics/week_fixture.h"
#include "engine/device/local_attribution.h"

namespace Qorvel::Metrics::UserAcquisition {
namespace {

/// The week in a game with an attribution partner, which the player has switched off on Tuesday.
class PartnersWeekTest : public Analytics::WeekFixture {
 protected:
  void OnOpened(const std::string& version) override {
    const auto saved = std::make_shared<Core::Util::Preferences>(*stores.back());
    const UATrackerSettings settings{
        .DevKey = "s3cret", .GameID = "5000001", .GameBundleVersion = version};
    tracker = std::make_shared<UATracker>(
        UATracker::Parts{
            .Partner = std::make_shared<Partner>(
                Partner::Parts{
                    .Library = partner, .Telemetry = service, .Client = client, .Device = phone},
                settings),
            .Experiments = std::make_shared<Qdk::Services::KVQ::KVQService>(client, phone),
            .Preferences = saved},
        settings);
    // The callbacks look up `tracker` when they run, so those of an earlier opening would report
    // to the new tracker as well, and events would come twice.
    listening.Clear();
    listening += client->OnReady([this] {
      tracker->StartTrackingSession();
      if (today == "Tuesday") {
        tracker->Disable();
      } else {
        tracker->Enable();
      }
    });
    listening += analytics->Hooks().On<Analytics::UserAuthenticated>(
        [this](const auto&) { tracker->TrackLogin(); });
    listening += lifecycle->OnPaused([this](bool is_paused) {
      if (!is_paused) tracker->OnApplicationResumed();
    });
    // The event that has just ended is the last one the library recorded. "start" isn't announced
    // this way, so it is missing from the expected lists.
    listening += tracker->OnTrackEventEnded(
        [this](const auto&) { heard[today].push_back(partner->Events().back().name); });
  }

  const std::shared_ptr<Engine::LocalAttribution> partner =
      std::make_shared<Engine::LocalAttribution>();
  std::shared_ptr<UATracker> tracker;
  Engine::Lifetime listening;
  std::map<std::string, std::vector<std::string>> heard;
};

TEST_F(PartnersWeekTest, IsToldButForTheDayWhenItWasOff) {
  PlayAWeek();
  const std::vector<std::string> visit{"af_login", "af_dau", "appsflyer_device_tracking",
                                       "af_app_open"};
  // A day consists of two visits with `between` in the middle: for Monday a return to the paused
  // game, for Wednesday the update that follows the first opening. The second visit that day has
  // no update, since the version has been saved by then.
  const auto visits = [&](std::initializer_list<std::string> between) {
    std::vector<std::string> all = visit;
    all.insert(all.end(), between);
    all.insert(all.end(), visit.begin(), visit.end());
    return all;
  };
  EXPECT_EQ(heard["Monday"], visits({"af_app_open"}));
  EXPECT_THAT(heard["Tuesday"], testing::IsEmpty());
  EXPECT_EQ(heard["Wednesday"], visits({"af_update"}));
  EXPECT_EQ(heard["Thursday"], visits({}));
  EXPECT_EQ(heard["Sunday"], visits({}));
}

}  // namespace
}  // namespace Qorvel::Metrics::UserAcquisition
