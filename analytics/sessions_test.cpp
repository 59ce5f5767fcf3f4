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

/// Loading may end there, and another player may be signed in.
TEST_F(SessionsTest, EndAfterTheirBeginningWhateverHappensInTheBackground) {
  Open();
  Play(1min);
  lifecycle->Pause(true);
  Wait(1min);
  analytics->OnStartInteractive();
  Wait(20min);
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
