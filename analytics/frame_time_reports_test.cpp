/*
 * Checks when reports of frames come and what they contain. Time is moved by hand, one frame a
 * second, so the second of each report and the number of frames in it are exact. The fixture first
 * signs in and clears the events, which leaves only those of the reports to compare.
 */
#include "analytics/frame_time_reports.h"

#include "telemetry/track_fixture.h"

namespace Qorvel::Metrics::Analytics {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

class FrameTimeReportsTest : public Qdk::Services::Track::TrackFixture {
 protected:
  FrameTimeReportsTest() {
    Launch();
    SignIn();
    service->InitializeAppLoadId("test", false);
    Run(6s);
    events.clear();
  }

  const std::string session = "session";
  const AnalyticsSettings measured{};

  /// Plays for so long, with such frames.
  void Play(FrameTimeReports& reports, Engine::Seconds time, double milliseconds) {
    // The end is fixed before the clock moves, so 60 s add 60 frames.
    for (const auto end = main.clock.RealTime() + time; main.clock.RealTime() < end;) {
      main.Frame(1s);
      reports.Add({GamePhase::InMainMenu, "77:High"}, milliseconds);
    }
  }

  /// When the reports have come, in seconds since the start.
  std::vector<int> TimesOfReports(double milliseconds) {
    FrameTimeReports reports(service, session, measured);
    std::vector<int> times;
    events.clear();
    for (int second = 1; second < 500; ++second) {
      Play(reports, 1s, milliseconds);
      // Without this, an event could wait in a batch and be counted for a later second.
      service->SendImmediately();
      if (!events.empty()) times.push_back(second);
      events.clear();
    }
    return times;
  }
};

TEST_F(FrameTimeReportsTest, ComeEachTimeAfterTwiceAsLong) {
  // The waits are 60, 120 and 240 s, and the next one of 480 s would end after the loop.
  EXPECT_THAT(TimesOfReports(16), ElementsAre(60, 180, 420));
  // 70 ms is above the limit for slow frames, so the waits start at 15 s.
  EXPECT_THAT(TimesOfReports(70), ElementsAre(15, 45, 105, 225, 465));
}

TEST_F(FrameTimeReportsTest, HaveSixFiguresForEachPhase) {
  FrameTimeReports reports(service, session, measured);
  reports.Add({GamePhase::InGame, ""}, 20.2);
  Play(reports, 60s, 16);
  Run(6s);
  std::vector<std::string> told;
  for (const auto& event : events) {
    std::string text = event.GetString("qtrackEvent");
    for (const char* key :
         {"counter", "value", "kingdom", "phylum", "class", "family", "attribute"}) {
      if (const auto part = event.GetString(key); !part.empty()) text += ' ' + part;
    }
    told.push_back(text);
  }
  // Two places with six figures each, and every figure is told as a count and as an event: 2 * 6 *
  // 2.
  ASSERT_EQ(told.size(), 24U);
  // The average comes from buckets, where 20.2 is rounded up to 21. The longest time is kept apart
  // and rounded to the nearest, hence 20 below.
  EXPECT_EQ(told[0], "count performance 21 fps InGame average 1 session");
  EXPECT_EQ(told[5], "count performance 20 fps_p100 InGame p100 1 session");
  EXPECT_EQ(told[6], "count.game_performance.1.0.0 count.game_performance average 21 InGame");
  EXPECT_EQ(told[13], "count performance 16 fps_p50 InMainMenu-77:High p50 60 session");
  EXPECT_EQ(told[23],
            "count.game_performance.1.0.0 count.game_performance p100 16 InMainMenu 77:High");
}

}  // namespace
}  // namespace Qorvel::Metrics::Analytics
