/*
 * Drives Activities through a whole AnalyticsService with a clock that is moved by hand, and
 * checks both what telemetry receives and what the hooks hear. Advance lets time pass, and Told
 * lets six more seconds pass before it hands over what has arrived, so reports that fall due on a
 * heartbeat can still turn up in it. Each call of Told uses up all that has arrived, whichever
 * counter it asks for.
 */
#include "analytics/activities.h"

#include <stdexcept>

#include "analytics/analytics_fixture.h"
#include "services/log/log_service.h"

namespace Qorvel::Metrics::Analytics {
namespace {

using namespace std::chrono_literals;
using Core::Util::Fail;
using Engine::Task;
using testing::ElementsAre;
using testing::IsEmpty;

class ActivitiesTest : public AnalyticsFixture {
 protected:
  // Starts each test with a signed-in player. Told throws away what the launch itself has sent,
  // and the place set afterwards is the "InLoading" in the expected texts.
  ActivitiesTest() {
    Open();
    SignIn();
    Told();
    analytics->SetPlace({GamePhase::InLoading, ""});
  }
  // Keeps the texts of one counter. This overload hides the one of the fixture, which is why that
  // is brought back with a using declaration below.
  std::vector<std::string> Told(const char* counter) {
    auto told = AnalyticsFixture::Told();
    std::erase_if(told, [&](const auto& text) {
      // The space at the end keeps out counters whose names merely begin alike.
      return !text.starts_with(std::string("count ") + counter + ' ');
    });
    return told;
  }
  using AnalyticsFixture::Told;

  // Asks the service anew each time, because Quit, Kill and Open replace it; don't keep the
  // reference across them.
  Activities& Measured() { return analytics->GetActivities(); }
};

TEST_F(ActivitiesTest, TakeAsLongAsTheGameIsSeen) {
  std::vector<RecordedEvent> heard;
  const auto listening = analytics->Hooks().On<RecordedEvent>(
      [&](const RecordedEvent& event) { heard.push_back(event); });
  const auto loading = Measured().BeginEvent("load", "board");
  main.clock.Advance(1s);
  // These ten minutes are background time, so the event takes 1 s + 2 s = 3 s.
  LeaveFor(10min);
  main.clock.Advance(2s);
  EXPECT_TRUE(Measured().EndEvent(loading));
  // The first call has taken the event out, so its id is unknown by now.
  EXPECT_FALSE(Measured().EndEvent(loading));
  EXPECT_EQ(Measured().BeginEvent(""), 0U);
  // EndEvent has already sent the report, since the wait for it was over. With a single
  // measurement of 3000 ms, the average and all the percentiles are the same.
  EXPECT_THAT(Told("event"), ElementsAre("count event 3000 load InLoading average 1 board",
                                         "count event 3000 load InLoading p50 1 board",
                                         "count event 3000 load InLoading p90 1 board",
                                         "count event 3000 load InLoading p95 1 board",
                                         "count event 3000 load InLoading p99 1 board",
                                         "count event 3000 load InLoading p100 1 board"));
  Measured().BeginEvent("forgotten");
  main.clock.Advance(5min);
  // The frame brings the heartbeat that gives up the forgotten event. Listeners hear of it, but it
  // never gets into the figures.
  main.Frame();
  ASSERT_EQ(heard.size(), 2U);
  EXPECT_EQ(heard[0].Duration, 3s);
  EXPECT_TRUE(heard[1].IsDiscarded);
}

TEST_F(ActivitiesTest, EndWellOrBadlyOrNever) {
  using enum CodeFlow::EState;
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(Measured().EndFlow(Measured().BeginFlow("buy"), Success));
  const auto refused = Measured().BeginFlow("buy");
  // A failure without a reason is refused before the flow is taken out, so the next line can still
  // end the same one.
  EXPECT_FALSE(Measured().EndFlow(refused, Failure));
  EXPECT_TRUE(Measured().EndFlow(refused, Failure, "no money"));
  // These two are never ended. After five minutes a heartbeat counts them as missing.
  Measured().BeginFlow("buy");
  Measured().BeginFlow("buy");
  main.clock.Advance(5min);
  // The last number is the total of all ends: 3 + 1 + 2 = 6. The rows follow the order of the
  // states in EState.
  EXPECT_THAT(Told("code_flow"), ElementsAre("count code_flow 3 buy InLoading Success 6",
                                             "count code_flow 1 buy InLoading Failure_no money 6",
                                             "count code_flow 2 buy InLoading Missing 6"));
}

/// Otherwise names with a number in them would fill the memory, and telemetry.
TEST_F(ActivitiesTest, AreOfFiveHundredKindsAtMost) {
  // None of these is ended, so they fill the room for running events.
  for (int i = 0; i < measured.TelemetryRecordEventLimit; ++i) {
    EXPECT_NE(Measured().BeginEvent(Core::ToText(i)), 0U);
  }
  EXPECT_EQ(Measured().BeginEvent("one more"), 0U);
  // AddEvent doesn't look at the running events, so this fills the other store, that of the
  // measured kinds.
  for (int i = 0; i < 1000; ++i) Measured().AddEvent(Core::ToText(i), "", 1s);
  main.clock.Advance(1min);
  // "0" is a known kind and the wait is over, yet nothing is reported: once the kinds have reached
  // the limit, measuring stops for the known ones too.
  Measured().AddEvent("0", "", 1s);
  EXPECT_THAT(Told("event"), IsEmpty());

  // Flows have a limit of their own, so the events still running above don't take up their room.
  for (int i = 0; i < measured.TelemetryCodeFlowLimit; ++i) {
    EXPECT_NE(Measured().BeginFlow(Core::ToText(i)), 0U);
  }
  EXPECT_EQ(Measured().BeginFlow("one more"), 0U);
}

/// The measured task is the caller's own: its result and its failure arrive as they are.
TEST_F(ActivitiesTest, CanBeTasks) {
  using LoadResult = Core::Util::Result<int, std::string>;
  std::vector<std::string> ends;
  int events = 0;
  Engine::Lifetime listening;
  listening += analytics->Hooks().On<CodeFlow>([&](const CodeFlow& flow) {
    ends.push_back(flow.What.Name + ' ' + Core::ToText(flow.State) + ' ' + flow.Info);
  });
  listening += analytics->Hooks().On<RecordedEvent>([&](const auto& event) {
    EXPECT_EQ(event.Duration, 3s);
    ++events;
  });
  // Wraps a task, lets 3 s pass and only then sets its outcome, so that each event must last
  // exactly 3 s. T can't be deduced from the arguments, hence the explicit operator() in the
  // calls.
  const auto end = [&]<class T>(const char* name, const auto& set_outcome) {
    const Engine::TaskCompletionSource<T> source;
    const auto task = Measured().WrapWithTelemetry(name, source.Task());
    main.clock.Advance(3s);
    set_outcome(source);
    return task;
  };
  end.operator()<void>("save", [](auto& source) { source.SetResult(); });
  const auto loaded =
      end.operator()<LoadResult>("load", [](auto& source) { source.SetResult(LoadResult(7)); });
  EXPECT_EQ(loaded.Result().SuccessValue(), 7);
  // The info of the flow is the error, "no disk"; the longer message doesn't appear in it.
  end.operator()<LoadResult>("load", [](auto& source) {
    source.SetResult(LoadResult(Fail("no disk", "sda1 is missing")));
  });
  end.operator()<int>("count", [](auto& source) { source.SetCancelled(); });
  const auto failed = end.operator()<int>(
      "count", [](auto& source) { source.SetError(std::runtime_error("overflow")); });
  // Measuring hasn't swallowed the exception: the caller still gets it from the task.
  EXPECT_THROW(failed.Result(), std::runtime_error);
  EXPECT_THAT(ends,
              ElementsAre("save Success success", "load Success success", "load Failure no disk",
                          "count Failure TaskCanceled", "count Failure TaskFaulted"));
  // An event is recorded for each of the five tasks, however it ended.
  EXPECT_EQ(events, 5);

  // The task outlives the service. Its continuation holds a weak pointer, finds nothing to lock
  // and leaves without touching the activities.
  const Engine::TaskCompletionSource<> late;
  Measured().WrapWithTelemetry("too late", late.Task());
  Kill();
  late.SetResult();
}

TEST_F(ActivitiesTest, AreMeasuredOnlyWhileTheGameRuns) {
  const auto running = Measured().BeginEvent("load");
  main.clock.Advance(60s);
  EXPECT_TRUE(Measured().AddEvent("load", "", 1s));
  // One kind gives six texts, one for each figure.
  EXPECT_EQ(Told("event").size(), 6U);
  // Stopping a paused game leaves the pause in place, so the start below also has to end it.
  lifecycle->Pause(true);
  lifecycle->Stop();
  // Stopping has ended the session, and without a session id nothing is measured.
  EXPECT_FALSE(Measured().EndEvent(running));
  EXPECT_EQ(Measured().BeginEvent("load"), 0U);
  EXPECT_EQ(Measured().BeginFlow("load"), 0U);
  EXPECT_FALSE(Measured().AddEvent("load", "", 1s));
  main.clock.Advance(10min);
  lifecycle->Start();
  Told();
  // The wait for a report begins anew, however long the game was closed.
  EXPECT_TRUE(Measured().AddEvent("load", "", 1s));
  EXPECT_THAT(Told("event"), IsEmpty());
  main.clock.Advance(60s);
  EXPECT_TRUE(Measured().AddEvent("load", "", 1s));
  // Both events since the start are of one kind, so there are again six texts and not twelve.
  EXPECT_EQ(Told("event").size(), 6U);
}

TEST_F(ActivitiesTest, CanBeTheCallsOfTheRemoteLog) {
  const auto remote = std::make_shared<Qdk::Services::Log::LogService>(client, phone);
  log = std::make_shared<MetricsLog>(remote, phone, Core::QdkSettings{"5000001", "1.2"});
  for (const bool is_required : {false, true}) {
    // Set before Open, because the service decides in its constructor whether to follow the calls
    // of the log.
    measured.LogServiceAnalyticsRequired = is_required;
    Quit();
    Open();
    SignIn();
    std::vector<std::string> ends;
    const auto listening = analytics->Hooks().On<CodeFlow>([&](const CodeFlow& flow) {
      ends.push_back(flow.What.Name + ' ' + Core::ToText(flow.State) + ' ' + flow.Info);
    });
    // Ends the load that began with the launch. Its time goes to the log, which makes the first
    // measured call; the direct call below is the second.
    analytics->OnStartInteractive("lobby");
    remote->Log({{"error", {{"text", "oops"}}}}, {});
    Run(1s);
    if (is_required) {
      EXPECT_THAT(ends, ElementsAre("LogService.LogPerformance(metric) Success success",
                                    "LogService.Log(entries) Failure Internal error."));
    } else {
      EXPECT_THAT(ends, IsEmpty());
    }
  }
}

/// A report is a call of the log, too.
TEST_F(ActivitiesTest, OfTheRemoteLogAreNotReportedWithoutEnd) {
  const auto remote = std::make_shared<Qdk::Services::Log::LogService>(client, phone);
  log = std::make_shared<MetricsLog>(remote, phone, Core::QdkSettings{"5000001", "1.2"});
  measured.SendCodeFlowEveryTimeSpan = 0s;
  // The service made by the constructor has no log, so a new launch is needed to pass it in.
  Quit();
  Open();
  SignIn();
  int reports = 0;
  const auto counting = remote->OnBeginLogBatch([&](const auto&) { ++reports; });
  main.clock.Advance(1s);
  // EState{} is Success and needs no info. The clock stands still during the loop, so even with a
  // span of 0 s just one of the ten ends leads to a report.
  for (int i = 0; i < 10; ++i) Measured().EndFlow(Measured().BeginFlow("buy"), CodeFlow::EState{});
  EXPECT_EQ(reports, 1);
}

}  // namespace
}  // namespace Qorvel::Metrics::Analytics
