#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "analytics/analytics_fixture.h"
#include "telemetry/local_services_fixture.h"

namespace Qorvel::Metrics::Analytics {

using namespace std::chrono_literals;

/// For tests: a phone on which the game is played for a week, and the real services that hear of
/// it.
class WeekFixture : public AnalyticsFixture {
 protected:
  WeekFixture() {
    main.clock.SetUtcNow(std::chrono::sys_days{std::chrono::June / 1 / 2026} + 8h);  // a Monday
    local.emplace(main.clock);
  }

  /// What the services have to hear is checked at the end.
  void PlayAWeek() {
    PlayMonday();
    PlayTuesday();
    PlayWednesday();
    PlayThursday();
    PlaySunday();
    EXPECT_THAT(Sessions(),
                testing::ElementsAre("Mon 08:00-08:40", "Tue 08:00-08:20", "Tue 08:35-08:38",
                                     "Wed 08:00-08:15", "Wed 08:20-08:22", "Thu 08:00-08:15",
                                     "Sun 08:00-08:01"));
  }

  Engine::Task<Engine::HttpResponse> Answer(const Engine::HttpRequest& request) override {
    answer = local->Answer(request);
    return TrackFixture::Answer(request);
  }

  void Open(const std::string& version = "1.2") {
    AnalyticsFixture::Open(version);
    OnOpened(version);
    SignIn(local->player);
  }
  /// The place for other packages that work in the game. Nobody is signed in yet.
  virtual void OnOpened(const std::string& /*version*/) {}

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
      EXPECT_LE(event.GetLong("activeTime"), event.GetLong("endTs"));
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

  std::string today;
  std::optional<Qdk::Services::LocalServices> local;

 private:
  /// The way to work, with a call in between; the phone makes room for something else.
  void PlayMonday() {
    today = "Monday";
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
    Wait(24h - 40min);
  }

  /// Lunch takes too long.
  void PlayTuesday() {
    today = "Tuesday";
    Open();
    Play(20min);
    LeaveFor(15min);
    Play(3min);
    // The battery is empty, so the last minute may not have been stored.
    Kill();
    Wait(24h - 38min);
  }

  /// The game is updated, the clock is set to summer time and back while it runs.
  void PlayWednesday() {
    today = "Wednesday";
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
    Wait(24h - 22min);
  }

  /// There is no network. The clock isn't quite right after the restart, and the game is closed
  /// long after it was last seen.
  void PlayThursday() {
    today = "Thursday";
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
    Wait(3 * 24h - 195min);
  }

  /// Only to let all the rest arrive.
  void PlaySunday() {
    today = "Sunday";
    Open("1.3");
    Play(1min);
    Quit();
    Open("1.3");
    Play(1min);
  }
};

}  // namespace Qorvel::Metrics::Analytics
