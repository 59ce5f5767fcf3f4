/*
 * Checks that settings are read from text, refused when they make no sense, and obeyed by the
 * running analytics. The first tests need only a configuration, or a struct with its own Members.
 * The others change `measured` of the fixture before Open(), play through a few events and compare
 * what telemetry and the hooks have heard.
 */
#include "analytics/analytics_settings.h"

#include "analytics/analytics_fixture.h"
#include "analytics/read_settings.h"

namespace Qorvel::Metrics::Analytics {
namespace {

using namespace std::chrono_literals;
using Engine::Configuration;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;
using testing::UnorderedElementsAre;

class AnalyticsSettingsTest : public AnalyticsFixture {
 protected:
  /// What telemetry hears of the first sign-in.
  std::vector<std::string> ToldOfPlayer() {
    Open();
    SignIn();
    return Told();
  }
};

TEST_F(AnalyticsSettingsTest, ComeFromTheConfiguration) {
  const auto read = [](const char* line) {
    return AnalyticsSettings::Read(Configuration(line), {"5000001", "1.2"});
  };
  EXPECT_EQ(read("").AppVersion, "1.2");
  EXPECT_EQ(read("").BetweenVisitLogTimeSpan, 12h);
  // Times are read as seconds and may have a fraction, so 0.5 becomes 500 ms.
  EXPECT_EQ(read("analytics.BetweenVisitLogTimeSpan = 0.5").BetweenVisitLogTimeSpan, 500ms);
  EXPECT_EQ(read("analytics.MaxFrameTimeStored = 100").MaxFrameTimeStored, 100);
  EXPECT_FALSE(read("analytics.TrackNonCritical = false").TrackNonCritical);
  // The texts of the enum are in lower case, so this also shows that case doesn't matter.
  EXPECT_EQ(read("analytics.Environment = Sandbox").Environment,
            AnalyticsSettings::EEnvironment::Sandbox);
  for (const char* line : {"analytics.MaxFrameTimeStored = many", "analytics.Environment = home"}) {
    EXPECT_THROW(read(line), std::invalid_argument) << line;
  }
}

// Has one member for each kind of value. The defaults differ from what the test reads, so a member
// that is skipped shows in the comparison.
struct Everything {
  std::string Text;
  bool IsOn = false;
  int Number = 0;
  double Factor = 0;
  Engine::Seconds Time{};
  AnalyticsSettings::EEnvironment Place{};

  static void Members(auto& r, auto&& member) {
    member("Text", r.Text);
    member("IsOn", r.IsOn);
    member("Number", r.Number);
    member("Factor", r.Factor);
    member("Time", r.Time);
    member("Place", r.Place);
  }
  bool operator==(const Everything&) const = default;
};

TEST(ReadSettings, TakesEveryKindOfValue) {
  Everything read;
  ReadSettings(Configuration("a.Text = id 7\na.IsOn = true\na.Number = 3\na.Factor = 0.5\n"
                             "a.Time = 1.5\na.Place = sandbox"),
               "a", read);
  EXPECT_EQ(read,
            (Everything{"id 7", true, 3, 0.5, 1500ms, AnalyticsSettings::EEnvironment::Sandbox}));
}

TEST_F(AnalyticsSettingsTest, AreRefusedWithEveryValueThatMakesNoSense) {
  EXPECT_TRUE(measured.Check());
  measured.MaxFrameTimeStored = 0;
  EXPECT_TRUE(measured.Check());
  // All three values lie exactly on the border that Check excludes. They are wrong together, so a
  // check that stopped at the first failure would leave two texts missing below.
  measured.FrameRateLimiterMultiplier = 0;
  measured.RecordedEventTimePowerBase = 1;
  measured.TelemetryHeartBeatPeriod = 0s;
  const std::string text = measured.Check().ErrorMessage.value_or("");
  for (const char* wrong : {"FrameRateLimiterMultiplier > 0", "RecordedEventTimePowerBase > 1",
                            "TelemetryHeartBeatPeriod > TimeSpan.Zero"}) {
    EXPECT_THAT(text, HasSubstr(wrong));
  }
  // Open() refuses the same settings by throwing, where Check() only returns the message.
  EXPECT_THROW(Open(), std::invalid_argument);
}

TEST_F(AnalyticsSettingsTest, SayWhatTelemetryHearsOfPlayers) {
  EXPECT_THAT(ToldOfPlayer(), Contains(StartsWith("install")));
  Quit();
  // Keys of the preferences end in the AppId, so this game doesn't find what the first one stored
  // under its own.
  measured.AppId = "5000002";
  measured.WasAlreadyInstalled = true;
  measured.Environment = AnalyticsSettings::EEnvironment::Production;
  measured.EngineVersion = "SDL 2.26.5";
  measured.Demographic.Country = "FI";
  Open();
  SignIn();
  Run(6s);
  // The values are joined in the order of the keys, each with a blank behind it. "FI " followed by
  // the locale thus matches only where one event has both.
  std::string known;
  for (const auto& event : events) {
    EXPECT_NE(event.GetString("qtrackEvent"), "install");
    for (const char* key : {"class", "country", "locale", "family"}) {
      known += event.GetString(key) + ' ';
    }
  }
  EXPECT_THAT(known, HasSubstr("Production "));
  EXPECT_THAT(known, HasSubstr("FI " + phone->LocaleCode()));
}

TEST_F(AnalyticsSettingsTest, SayWhetherTelemetryHearsOfWhatNobodyDecides) {
  measured.TrackNonCritical = false;
  Open();
  SignIn();
  // Takes what the sign-in has caused, so that the last Told() is about the events logged here.
  Told();
  int heard = 0;
  Engine::Lifetime listening;
  listening += analytics->Hooks().On<LevelUp>([&](const auto&) { ++heard; });
  // `is_told` comes in as TrackNonCritical, here false, and the hook raises it for level 5 alone.
  listening += analytics->Hooks().OnAsked<LevelUp>(
      [](const LevelUp& up, bool& is_told) { is_told |= up.Level == "5"; });
  for (const char* level : {"4", "5"}) EXPECT_TRUE(analytics->Log(LevelUp{level}));
  EXPECT_TRUE(analytics->Log(FtueCompleted{}));
  EXPECT_TRUE(analytics->Log(UserRegistered{.Snid = Core::Util::Snid::Facebook}));
  // Level 4 was voted down and nobody decides about FtueCompleted, so both are missing. The
  // registration is told although no hook asks for it.
  EXPECT_THAT(Told(), UnorderedElementsAre("level", "count game_actions 1 Facebook"));
  // Hooks added with On hear both levels, also the one that telemetry isn't told of.
  EXPECT_EQ(heard, 2);
}

TEST_F(AnalyticsSettingsTest, SayWhichTimesAreMeasured) {
  measured.ColdStartLoadTime = 7s;
  measured.MaxFrameTimeStored = 0;
  Open();
  SignIn();
  int frames = 0;
  const auto listening = analytics->Hooks().On<FrameTime>([&](const auto&) { ++frames; });
  main.clock.Advance(60s);
  // The call still succeeds with the measurement off; it just reaches neither the hook nor
  // telemetry.
  EXPECT_TRUE(analytics->TrackFrameTime(16));
  EXPECT_EQ(frames, 0);
  analytics->OnStartInteractive();
  const auto told = Told();
  // The 7 s that players had waited before the start are added to the 60 s on the clock, which
  // makes 67.
  EXPECT_THAT(told, Contains(StartsWith("count performance 67 load_time")));
  EXPECT_THAT(told, Not(Contains(HasSubstr("fps"))));
}

TEST_F(AnalyticsSettingsTest, SayHowOftenForgottenActivitiesAreLookedFor) {
  measured.TelemetryHeartBeatPeriod = 10min;
  Open();
  int forgotten = 0;
  const auto listening = analytics->Hooks().On<RecordedEvent>(
      [&](const RecordedEvent& event) { forgotten += event.IsDiscarded; });
  main.Frame();
  analytics->GetActivities().BeginEvent("load");
  main.clock.Advance(6min);
  main.Frame();
  // The activity is over its limit of 5 minutes after 6, but the next look comes only after 10.
  EXPECT_EQ(forgotten, 0);
  main.clock.Advance(5min);
  main.Frame();
  // 11 minutes have passed now, so the look was due and found it.
  EXPECT_EQ(forgotten, 1);
}

}  // namespace
}  // namespace Qorvel::Metrics::Analytics
