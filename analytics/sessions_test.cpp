/*
 * Plays sessions on a simulated phone and compares what telemetry was told of them. The clock
 * starts on a Monday at 08:00 and moves when the tests play or wait, so the expected times can be
 * worked out to the second. A session shows up in the lists once it has ended; the one still
 * running at the end of a test is missing there.
 */
#include "analytics/week_fixture.h"

namespace Qorvel::Metrics::Analytics {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

using SessionsTest = WeekFixture;

TEST_F(SessionsTest, OfAWeekAreThoseThatHappened) {
  PlayAWeek();
}

/// The limit is exact to the second, and an update in between makes no difference.
TEST_F(SessionsTest, GoOnWhenTheGameIsBackWithinAQuarterOfAnHour) {
  Open("1.2");
  // 900 seconds are a long break, 899 are not. The second session begins at 08:16:40, is left at
  // 08:18:20 and goes on at 08:33:19, where quitting ends it.
  for (const auto away : {900s, 899s}) {
    Play(100s);
    lifecycle->Pause(true);
    Kill();
    Wait(away);
    Open("1.3");
  }
  Quit();
  Open();
  Play(1min);
  EXPECT_THAT(Sessions("%T"), ElementsAre("Mon 08:00:00-08:01:40", "Mon 08:16:40-08:33:19"));
}

TEST_F(SessionsTest, TellHowTheyBeginAndEnd) {
  const auto told = [&] {
    auto texts = ToldInFull();
    std::erase_if(texts, [](const auto& text) { return text.find("session ") == text.npos; });
    return texts;
  };
  Open();
  Play(10s);
  analytics->OnStartInteractive();
  EXPECT_THAT(told(), ElementsAre("count session 1 started cold_start"));
  // Of the 16 seconds, ten were played, and six passed while the test collected what was told.
  LeaveFor(30s);
  EXPECT_THAT(told(), ElementsAre("count session 16 backgrounded background",
                                  "count session 30 foregrounded warm_start"));
  LeaveFor(15min);
  // From 08:00:00 to 08:00:52, and the player has waited for ten seconds of it.
  EXPECT_THAT(told(),
              ElementsAre("count session 6 backgrounded background",
                          "count session 900 foregrounded warm_start",
                          "count session 52 ended background", "count session 1 started warm_start",
                          "session 1780300800 1780300852 1780300810 online"));
  // The second session is active from its beginning, since the player had stopped waiting in the
  // first one.
  analytics->SetOfflineStatus(true);
  Quit();
  EXPECT_THAT(told(), ElementsAre("count session 6 ended cold_close",
                                  "session 1780301752 1780301758 1780301752 offline"));
}

/// An update must not end them.
TEST_F(SessionsTest, GoOnFromWhatEarlierVersionsHaveStored) {
  {
    // The block closes this file before the game opens it.
    Engine::KeyValueStore file(folder.Path() / "preferences");
    Core::Util::Preferences stored(file);
    const auto key = [](const std::string& name) {
      return "Qorvel_Metrics_Analytics_previous_" + name + "_5000001";
    };
    stored.SetString(key("session_id"), "session 1");
    stored.SetInt(key("start_utc_timestamp"), 1780300000);
    stored.SetInt(key("active_utc_timestamp"), 1780300020);
    // That is 100 seconds before the game opens, so the session goes on and ends at 1780300800.
    stored.SetInt(key("end_utc_timestamp"), 1780300700);
  }
  Open();
  Quit();
  EXPECT_THAT(ToldInFull(),
              testing::Contains("session 1780300000 1780300800 session 1 1780300020 online"));
}

/// Loading may end there, and another player may be signed in.
TEST_F(SessionsTest, EndAfterTheirBeginningWhateverHappensInTheBackground) {
  Open();
  Play(1min);
  lifecycle->Pause(true);
  Wait(1min);
  analytics->OnStartInteractive();
  Wait(20min);
  // The first session ends at 08:01, where the break began, though the player became active at
  // 08:02. The second begins at 08:22 in the background and ends there too, as 15 more minutes
  // pass.
  analytics->OnRenewSession(false);
  Wait(15min);
  lifecycle->Pause(false);
  Play(1min);
  EXPECT_THAT(Sessions(), ElementsAre("Mon 08:00-08:01", "Mon 08:22-08:22"));
}

TEST_F(SessionsTest, LastUntilTheGameCrashes) {
  Open();
  Play(90s);
  analytics->OnCrash("out of memory");
  Kill();
  Wait(15min);
  Open();
  Play(1min);
  EXPECT_THAT(Sessions("%T"), ElementsAre("Mon 08:00:00-08:01:30"));
}

TEST_F(SessionsTest, AreNotMadeUpFromDamagedPreferences) {
  // In each round, the ten minutes before the damage are lost, and the minute after it is a
  // session of its own.
  for (const std::string key :
       {"previous_start_utc_timestamp", "previous_end_utc_timestamp", "previous_session_id"}) {
    Open();
    Play(10min);
    lifecycle->Pause(true);
    Kill();
    workers.emplace();  // everything is saved by now
    Engine::KeyValueStore file(folder.Path() / "preferences");
    file.DeleteKey("Qorvel_Metrics_Analytics_" + key + "_5000001");
    file.SaveNow();
    Open();
    Play(1min);
    Quit();
  }
  Open();
  Play(1min);
  EXPECT_THAT(Sessions(), ElementsAre("Mon 08:10-08:11", "Mon 08:21-08:22", "Mon 08:32-08:33"));
}

}  // namespace
}  // namespace Qorvel::Metrics::Analytics
