#include "analytics/analytics_fixture.h"
#include "telemetry/local_services.h"

namespace Qorvel::Metrics::Analytics {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

/// A phone on which the game is played, and the real services that hear of it.
class SessionsTest : public AnalyticsFixture {
 protected:
  SessionsTest() {
    main.clock.SetUtcNow(std::chrono::sys_days{std::chrono::June / 1 / 2026} + 8h);  // a Monday
    local.emplace(main.clock);
  }

  Engine::Task<Engine::HttpResponse> Answer(const Engine::HttpRequest& request) override {
    answer = local->Answer(request);
    return TrackFixture::Answer(request);
  }

  void Open(const std::string& version = "1.2") {
    AnalyticsFixture::Open(version);
    SignIn(local->player);
  }
  void Play(Engine::Seconds time) {
    for (const auto end = main.clock.RealTime() + time; main.clock.RealTime() < end;) {
      main.Frame(5s);
    }
  }
  void Wait(Engine::Seconds time) { main.clock.Advance(time); }
  void SetClock(Engine::Seconds change) {
    main.clock.SetUtcNow(main.clock.UtcNow() +
                         std::chrono::round<Engine::UtcTime::duration>(change));
  }

  /// The sessions that the services have heard of, by their start.
  std::vector<std::string> Sessions(const char* format = "%H:%M") const {
    std::map<std::string, std::string> sessions;
    for (const auto& event : events) {
      if (event.GetString("qtrackEvent") != "session") continue;
      const Engine::UtcTime start(std::chrono::seconds(event.GetLong("startTs")));
      const Engine::UtcTime end(std::chrono::seconds(event.GetLong("endTs")));
      EXPECT_TRUE(sessions
                      .try_emplace(event.GetString("startTs"), Engine::TimeText(start, "%a ") +
                                                                   Engine::TimeText(start, format) +
                                                                   '-' +
                                                                   Engine::TimeText(end, format))
                      .second);
    }
    std::vector<std::string> texts;
    for (const auto& [start, text] : sessions) texts.push_back(text);
    return texts;
  }

  std::optional<Qdk::Services::LocalServices> local;
};

TEST_F(SessionsTest, OfAWeekAreThoseThatHappened) {
  // The way to work, with a call in between; the phone makes room for something else.
  Open();
  Play(10min);
  LeaveFor(5min);
  Play(5min);
  lifecycle->Pause(true);
  Wait(1min);
  Kill();
  Wait(10min);
  Open();
  Play(9min);
  Quit();

  // Tuesday. Lunch takes too long.
  Wait(24h - 40min);
  Open();
  Play(20min);
  LeaveFor(15min);
  Play(3min);
  // The battery is empty, so the last minute may not have been stored.
  Kill();

  // Wednesday. The game is updated, the clock is set to summer time and back while it runs.
  Wait(24h - 38min);
  Open("1.3");
  Play(5min);
  SetClock(1h);
  Play(5min);
  SetClock(-1h);
  Play(5min);
  lifecycle->Pause(true);
  Kill();
  // The clock is set back by a day, which doesn't make the same session of it.
  SetClock(-24h);
  Wait(5min);
  Open("1.3");
  Play(2min);
  SetClock(24h);
  Quit();

  // Thursday, without a network. The clock isn't quite right after the restart, and the game is
  // closed long after it was last seen.
  Wait(24h - 22min);
  Open("1.3");
  net->SetIsOnline(false);
  Play(5min);
  lifecycle->Pause(true);
  Kill();
  Wait(5min);
  Open("1.3");
  net->SetIsOnline(false);
  SetClock(-1us);
  Play(5min);
  lifecycle->Pause(true);
  Wait(3h);
  Quit();

  // Sunday: only to let all the rest arrive.
  Wait(3 * 24h - 195min);
  Open("1.3");
  Play(1min);
  Quit();
  Open("1.3");
  Play(1min);

  EXPECT_THAT(Sessions(), ElementsAre("Mon 08:00-08:40", "Tue 08:00-08:20", "Tue 08:35-08:38",
                                      "Wed 08:00-08:15", "Wed 08:20-08:22", "Thu 08:00-08:15",
                                      "Sun 08:00-08:01"));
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
