/*
 * Compares what telemetry hears at a sign-in with full lists, first with nothing stored by the
 * profile and then with marks from earlier. `KnownPhone` gives fixed answers, so that the texts
 * can be written out. `SignedIn` makes a new profile on the same preferences each time, as a new
 * launch would: what differs between two calls comes from the stored values.
 */
#include "analytics/player_profile.h"

#include "analytics/analytics_fixture.h"
#include "core/dispatchers/time_util.h"

namespace Qorvel::Metrics::Analytics {
namespace {

using namespace std::chrono_literals;
using testing::Contains;
using testing::SizeIs;
using testing::UnorderedElementsAre;

/// A phone of which everything is known.
class KnownPhone final : public Core::Platform::DeviceInfoBase {
 public:
  std::string DeviceModel() const override { return "P7"; }
  std::string DeviceName() const override { return "Mira's phone"; }
  std::string OperatingSystem() const override { return "Android 14"; }
  std::string LocaleCode() const override { return "fi_FI"; }
  std::string CarrierName() const override { return "Elisa"; }
  std::string ConnectionType() const override { return "wifi"; }
  // The two notification answers differ, so that mixing them up would show in "enabled hidden".
  Core::Platform::TriState AreRemoteNotificationsEnabled() const override {
    return Core::Platform::TriState::True;
  }
  Core::Platform::TriState AreNotificationsDisplayed() const override {
    return Core::Platform::TriState::False;
  }
  // Appears as "false" in the expected ids, since the profile sends the opposite.
  Core::Platform::TriState IsAdTrackingEnabled() const override {
    return Core::Platform::TriState::True;
  }
  std::string AndroidId() const override { return "android 1"; }
  Core::Platform::Size MainDisplaySize() const override { return {1080, 2400}; }
  float MainDisplayDpi() const override { return 420; }
  std::string GoogleAdvertisingId() const override { return "advertising 1"; }
};

class PlayerProfileTest : public AnalyticsFixture {
 protected:
  PlayerProfileTest() {
    Launch();
    SignIn();
    service->InitializeAppLoadId("test", false);
    Run(6s);
    // Drops what the fixture's own launch and sign-in have sent, or it would be counted with the
    // calls of the profile under test.
    events.clear();
  }

  /// What telemetry hears when the player signs in.
  std::vector<std::string> SignedIn() {
    PlayerProfile profile(service, preferences, std::make_shared<KnownPhone>(), measured);
    // Comes first because `TellOfInstall` reads the time that is noted here.
    profile.NoteInstall();
    profile.TellOfInstall(Core::Util::Snid::Facebook);
    profile.TellOfPlayer("session");
    return ToldInFull();
  }
  void Receive(const JsonObject& event) override {
    AnalyticsFixture::Receive(event);
    // "install Facebook" carries no time, so the timestamp is picked from the event itself.
    if (event.GetString("qtrackEvent") == "install") install_time = event.GetLong("clientDeviceTs");
  }

  std::int64_t install_time = 0;
};

TEST_F(PlayerProfileTest, HasAllThatIsKnown) {
  measured.AppVersion = "1.2";
  EXPECT_THAT(
      SignedIn(),
      UnorderedElementsAre(
          "install Facebook", "language fi_FI False os_locale", "demographic 0 unknown fi_FI",
          "count sku 1 session 1.2 Android 14 P7 Elisa wifi",
          "count notification 1 session game push_notif all enabled hidden",
          "associate unique_device_identifier android 1 false 6.0.2 Development Android_id Client",
          "associate unique_device_identifier advertising 1 false 6.0.2 Development Google_aid "
          "Client",
          "associate screen_details 1080*2400 420", "count device_name 1 session Mira's phone"));
}

/// An update must not tell everything again.
TEST_F(PlayerProfileTest, KnowsWhatEarlierVersionsHaveTold) {
  // The key is spelled out instead of taken from the settings, so that a change to its format
  // fails here.
  const auto store = [&](const std::string& name, std::int64_t value) {
    preferences->SetInt("Qorvel_Metrics_Analytics_" + name + "_5000001",
                        static_cast<std::int32_t>(value));
  };
  const std::int64_t now = Core::Util::TimeUtil::CurrentTimestamp();
  // Lies 1000 seconds back, so that it can't be mistaken for the time of this sign-in.
  store("installed_utc_timestamp", now - 1000);
  for (const char* name : {"language_utc_timestamp", "demographic", "notification"}) {
    store(name, now);
  }
  const auto told = SignedIn();
  // Of the nine calls above, the three with a fresh time are missing: language, demographic and
  // notification.
  EXPECT_THAT(told, SizeIs(6));
  EXPECT_THAT(told, Contains("install Facebook"));
  EXPECT_EQ(install_time, now - 1000);
  store("installed", 1);
  // Now the installation is missing too. The five left are the two ids, "sku", the screen and the
  // device's name, which have no period.
  EXPECT_THAT(SignedIn(), SizeIs(5));
}

}  // namespace
}  // namespace Qorvel::Metrics::Analytics
