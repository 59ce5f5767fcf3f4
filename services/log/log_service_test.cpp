/*
 * Tests the remote log layer by layer: the service that builds the requests, the batching in front
 * of it, the appender that feeds it log lines, the module that connects them, and the JSON of the
 * metrics. Many tests set the answer of the fixture's HTTP double, sign a player in or not, and
 * then compare the requests with the calls that Storage has noted. Where only the entries that
 * reach the service matter, FakeLog takes its place. Batches are sent by explicit flushes, so no
 * test has to wait for an interval.
 */
#include "services/log/log_service.h"

#include <thread>

#include "core/dispatchers/engine_thread_dispatcher.h"
#include "core/json/json.h"
#include "core/logging/log_config.h"
#include "engine/runtime/workers.h"
#include "engine/storage/folders.h"
#include "engine/storage/temporary_folder.h"
#include "services/log/batched_log_service.h"
#include "services/log/log_service_appender.h"
#include "services/log/performance_metrics.h"
#include "services/log/qdk_dependency_services_log.h"
#include "services/services_fixture.h"

namespace Qorvel::Qdk::Services::Log {
namespace {

using namespace std::chrono_literals;
using Core::QLogger::LogLevel;
using Engine::HttpRequest;
using Engine::HttpResponse;
using Engine::Task;
using testing::ElementsAre;
using testing::HasSubstr;

/// Remembers what it is told, as texts.
class Storage final : public Common::JobStorage {
 public:
  // A stored job is the entry's JSON, a comma and the level. This one stands for an entry that an
  // earlier run left at place 1.
  std::vector<StoredJob> Load() override { return {{R"({"message":"old"},error)", 1}}; }
  int Store(std::string job) override {
    // Every job gets the same place 2, so tests can expect "remove 2" whichever entry has arrived.
    // A full storage answers Nowhere, but the attempt is noted all the same.
    calls.push_back("store " + job);
    return is_full ? Nowhere : 2;
  }
  void BeginBatch() override { calls.emplace_back("begin"); }
  void Remove(const std::vector<int>& places) override {
    for (const int place : places) calls.push_back("remove " + Core::ToText(place));
  }

  std::vector<std::string> calls;
  bool is_full = false;
};

class LogServiceTest : public ServicesFixture {
 protected:
  static LogEntry Entry(const char* message) {
    return {.Level = "error", .Entry = {{"message", message}}};
  }
  // Cuts off the part of the address that is the same for all calls. What remains is the path
  // after the app id, a space and the body, such as "levels" followed by the JSON.
  std::string Asked() const {
    return LastRequest().url.substr(
               std::string("https://services.example/log/v1/app/5000001/").size()) +
           ' ' + LastRequest().body;
  }
  std::string Asked(std::size_t index) const { return http->Requests().at(index).body; }

  const std::shared_ptr<Storage> storage = std::make_shared<Storage>();
  const std::shared_ptr<LogService> service = std::make_shared<LogService>(client, phone, storage);
};

TEST_F(LogServiceTest, HoldsEntriesBackUntilAPlayerIsSignedIn) {
  answer.body = R"({"data":[{"status_code":0}]})";
  // An entry without fields is refused by the checks and takes none of the 256 places.
  EXPECT_FALSE(service->Log({.Level = "info"}).Result().IsSuccessful());
  // The numbers go right up to the limit. 250 entries fit, 7 more would make 257 and are refused
  // together, 6 more make exactly 256, and then not even one fits.
  for (int i = 0; i < 250; ++i) EXPECT_TRUE(service->Log(Entry("a")).Result().IsSuccessful());
  EXPECT_EQ(service->Log(std::vector(7, Entry("b")), {}).Result().ErrorValue(),
            "Too many log entries are queued");
  EXPECT_TRUE(service->Log(std::vector(6, Entry("b")), {}).Result().IsSuccessful());
  EXPECT_FALSE(service->Log(Entry("c")).Result().IsSuccessful());
  // The list of entries is full, but metrics have their own list, so this one is still held.
  service->LogPerformance(PerformanceMetric{.Metric = "level"});
  EXPECT_TRUE(http->Requests().empty());

  client->SetSession(Player(7));
  // One request carries all the entries and a second one the metrics. The metrics go last, so they
  // are what Asked() shows next.
  ASSERT_EQ(http->Requests().size(), 2);
  EXPECT_EQ(Asked(), R"(perf/sn/47/client/3/metrics {"data":[{"metric":"level"}]})");
  EXPECT_EQ(storage->calls.back(), "remove 2");
}

TEST_F(LogServiceTest, TellsOfEachCallAndOfWhatWasHeldBack) {
  std::vector<std::string> calls;
  const auto on_call = service->OnBeginLog([&](const auto& call) {
    // The listener runs before the request is sent, so the call cannot have a result yet.
    EXPECT_FALSE(call.LogTask.IsCompleted());
    calls.push_back(call.MethodName);
  });
  // The batched log passes on the events of the service that it wraps. The batches below are sent
  // by the service itself, and yet the listener on the batched log hears of them.
  BatchedLogService batched(service, std::make_shared<Core::Util::ManualHeartBeat>(), {});
  const auto on_batch =
      batched.OnBeginLogBatch([&](const auto& call) { calls.push_back(call.MethodName); });
  const auto on_held_back = service->OnQueuedLogResultsReceived([&](const LogBatchResult& results) {
    calls.push_back(results.IsSuccessful() ? "taken" : results.ErrorValue());
  });
  service->Log(Entry("a"));
  service->LogPerformance(PerformanceMetric{.Metric = "level"});
  // Has to be set before the sign-in, because that sends at once what is held back. Both batches
  // then fail, and each failure reaches the listener for held-back results.
  answer = {.status = 500, .body = R"({"message":"m"})", .error = "HTTP/1.1 500"};
  client->SetSession(Player(7));
  service->Log(Entry("a"));
  service->LogPerformance(PerformanceMetric{.Metric = "level"});
  const std::string error = "Error: [ Category = <none>, Code = 0, Details = <none>, Message = m ]";
  // Each held-back batch is followed by its own error. The two calls after the sign-in go out
  // singly, and their failures are not told to that listener.
  EXPECT_THAT(
      calls,
      ElementsAre("LogService.Log(entries)", error, "LogService.LogPerformance(metrics)", error,
                  "LogService.Log(level, entry)", "LogService.LogPerformance(metric)"));
  // There is only one "store", as metrics are not written to the storage, and the entry that is
  // logged after the sign-in is not held back.
  EXPECT_THAT(storage->calls, ElementsAre(HasSubstr("store"), "begin"));  // not removed
}

TEST_F(LogServiceTest, SendsWithoutAPlayerWhenNothingMayWait) {
  // HoldsBack is now false even without a player, so the entry goes straight to the single call.
  service->SetQueuesDisabled(true);
  service->Log(Entry("a"));
  EXPECT_EQ(Asked(), R"(level/error {"message":"a"})");
}

TEST_F(LogServiceTest, ADisposedLogRefusesEverything) {
  service->Log(Entry("a"));
  BatchedLogService batched(service, std::make_shared<Core::Util::ManualHeartBeat>(), {});
  // One entry now waits in the service and one in the batched log. Resuming, flushing and signing
  // in would each be an occasion to send them, and none of these may do so after Dispose.
  batched.Log(Entry("a"));
  batched.Dispose();
  batched.ResumeBatchers();
  batched.Flush();
  client->SetSession(Player(7));
  // Only the batched log was disposed of directly. The service has to refuse as well, so Dispose
  // must reach the log that is wrapped.
  for (LogServiceBase* log :
       {static_cast<LogServiceBase*>(service.get()), static_cast<LogServiceBase*>(&batched)}) {
    // The single call of the service builds its error from several checks, so only a part of the
    // text is compared.
    EXPECT_THAT(log->Log(Entry("a")).Result().ErrorValue(), HasSubstr("disposed"));
    EXPECT_EQ(log->Log({Entry("a")}, {}).Result().ErrorValue(), "disposed");
    EXPECT_EQ(log->LogPerformance(PerformanceMetric()).Result().ErrorValue(), "disposed");
    EXPECT_EQ(log->LogPerformance({PerformanceMetric()}).Result().ErrorValue(), "disposed");
  }
  EXPECT_TRUE(http->Requests().empty());
}

TEST_F(LogServiceTest, TellsWhatBecameOfEachEntry) {
  client->SetSession(Player(7));
  answer.body = R"({"data":[{"status_code":0},{"status_code":3,"error_data":{"message":"m"}}]})";
  const auto results =
      service->Log({Entry("a"), Entry("b")}, {{"device", "d"}}).Result().SuccessValue();
  // Each entry has its level after its own fields, while the modifiers stand once beside the list.
  EXPECT_EQ(Asked(), R"(levels {"data":[{"message":"a","level":"error"},)"
                     R"({"message":"b","level":"error"}],"modifiers":{"device":"d"}})");
  // The results keep the order of the reply, so the second entry is the one with the error.
  EXPECT_TRUE(results.at(0).IsSuccessful());
  EXPECT_EQ(results.at(1).ErrorValue(),
            "Error: [ Category = <none>, Code = 0, Details = <none>, Message = m ]");
  // The request succeeds, but without a "data" list the batch cannot tell what became of its
  // entries and fails. The single call does not read the body and succeeds with the same answer.
  answer.body = "{}";
  EXPECT_FALSE(service->Log({Entry("a")}, {}).Result().IsSuccessful());
  EXPECT_TRUE(service->Log(Entry("a")).Result().IsSuccessful());
  EXPECT_EQ(Asked(), R"(level/error {"message":"a"})");
}

TEST_F(LogServiceTest, ABatchThatFailsIsSentAgainAndKeptInTheStorage) {
  client->SetSession(Player(7));
  const auto heart_beat = std::make_shared<Core::Util::ManualHeartBeat>();
  std::optional<Engine::Workers> loading(std::in_place);
  BatchedLogService batched(service, heart_beat,
                            {.Entries = {.IntervalTimeSpan = 5s, .MaxRetries = 1}},
                            {.Log = storage});
  int dropped = 0;
  const auto on_dropped = batched.OnCallDropped([&](const auto&) { ++dropped; });
  loading.reset();
  heart_beat->Pump();
  batched.Log({Entry("new")}, {{"a", 1}});
  // A call without entries only contributes modifiers. They are merged with the earlier ones: "a"
  // changes from 1 to 2 and "b" is added.
  batched.Log({}, {{"a", 2}, {"b", 3}});
  answer = {.error = "Cannot connect to destination host"};
  // One retry is allowed, so the first two flushes each send the batch and the third finds nothing
  // left. That is why there are two requests for three flushes.
  for (int i = 0; i < 3; ++i) batched.Flush();
  EXPECT_EQ(http->Requests().size(), 2);
  EXPECT_THAT(Asked(0), HasSubstr(R"("modifiers":{"a":2,"b":3})"));
  EXPECT_THAT(Asked(1), HasSubstr(R"("modifiers":{"a":2,"b":3})"));
  // The entry from the storage and the new one were in the same batch and are given up together.
  EXPECT_EQ(dropped, 2);
  // The old entry came from the storage and is not stored a second time. There is one "begin" for
  // each attempt and no "remove", because nothing arrived, so both entries remain stored although
  // they were dropped.
  EXPECT_THAT(storage->calls, ElementsAre(R"(store {"message":"new"},error)", "begin", "begin"));
}

TEST_F(LogServiceTest, WithOneStorageItKeepsWhatIsHeldBackToo) {
  // The service already has this storage from the fixture, and nobody is signed in. The entry may
  // pass through both logs but must be written only once.
  BatchedLogService(service, std::make_shared<Core::Util::ManualHeartBeat>(), {}, {.Log = storage})
      .Log(Entry("a"));
  EXPECT_THAT(storage->calls, ElementsAre(R"(store {"message":"a"},error)"));
}

TEST_F(LogServiceTest, ModifiersOfTheNextBatchOutliveTheProgram) {
  client->SetSession(Player(7));
  const BatchedLogService::Stores stores{.Preferences =
                                             std::make_shared<Core::Util::Preferences>()};
  const auto heart_beat = std::make_shared<Core::Util::ManualHeartBeat>();
  // This log is a temporary and is gone at the end of the statement, as if the program had ended.
  // Only the preferences in `stores` carry the modifiers over to the next one.
  BatchedLogService(service, heart_beat, {}, stores).Log({}, {{"device", "d"}});
  BatchedLogService next(service, heart_beat, {}, stores);
  answer.body = R"({"data":[{"status_code":0}]})";
  next.Log(Entry("a"));
  next.Flush();
  EXPECT_THAT(Asked(), HasSubstr(R"("modifiers":{"device":"d"})"));
  // The first batch has used up the modifiers, so the second must go without them, also in spite
  // of the preferences.
  next.Log(Entry("a"));
  next.Flush();
  EXPECT_THAT(Asked(), testing::Not(HasSubstr("modifiers")));
}

TEST_F(LogServiceTest, SaysWhyAnEntryIsGivenUp) {
  using Core::Util::JobDroppedCause;
  using enum LogEntryDroppedCause;
  using Reason = std::optional<std::string>;
  struct Case {
    JobDroppedCause cause;
    Reason reason;
    LogEntryDroppedCause told;
    Reason told_reason;
  };
  // The first two causes keep their names. Flood control comes as Canceled with a fixed text,
  // which turns into a cause of its own and leaves no reason behind.
  for (const auto& [cause, reason, told, told_reason] :
       {Case{JobDroppedCause::QueueSizeExceeded, {}, QueueSizeExceeded, {}},
        Case{JobDroppedCause::MaxRetriesReached, {}, MaxRetriesReached, {}},
        Case{JobDroppedCause::Canceled, "CallsSentMaxFloodControl", CallsSentMaxFloodControl, {}},
        Case{JobDroppedCause::Canceled,
             "BatchesSentMaxFloodControl",
             BatchesSentMaxFloodControl,
             {}},
        Case{JobDroppedCause::Canceled, "why not", Canceled, "why not"},
        Case{static_cast<JobDroppedCause>(9), {}, Canceled, "unknown"}}) {
    const auto dropped = ToDroppedEntry({Entry("a"), cause, reason});
    EXPECT_EQ(dropped.Cause, told);
    EXPECT_EQ(dropped.CancelReason, told_reason);
  }
}

TEST_F(LogServiceTest, AnEntryWithoutRoomInTheStorageIsSentAllTheSame) {
  client->SetSession(Player(7));
  // Store now answers Nowhere. The listener is told which entry has no place, and the entry goes
  // on to the request from memory.
  storage->is_full = true;
  BatchedLogService batched(service, std::make_shared<Core::Util::ManualHeartBeat>(), {},
                            {.Log = storage});
  std::vector<std::string> without_room;
  const auto on_full = batched.OnInsufficientFileStorage(
      [&](const LogEntry& entry) { without_room.push_back(entry.Entry.GetString("message")); });
  batched.Log(Entry("a"));
  batched.Flush();
  EXPECT_THAT(without_room, ElementsAre("a"));
  EXPECT_THAT(Asked(), HasSubstr(R"("message":"a")"));
}

/// A log that remembers what it is told, and breaks if a test wants that.
class FakeLog final : public LogServiceBase {
 public:
  Task<LogResult> Log(LogEntry) override { return Task<LogResult>::Cancelled(); }
  Task<LogBatchResult> Log(std::vector<LogEntry> entries, Core::JsonUtil::JsonObject) override {
    batches.push_back(entries);
    // Breaks in two ways, since a log may fail in either: the first call throws before there is a
    // task, and later ones return a task that has failed. The batch is noted before that, so
    // failed attempts count too.
    if (!is_broken) return Task<LogBatchResult>::Done(std::vector<LogResult>());
    if (batches.size() == 1) throw std::runtime_error("broken");
    return Task<LogBatchResult>::Failed(std::runtime_error("broken"));
  }
  Task<LogResult> LogPerformance(PerformanceMetric) override { return Log(LogEntry()); }
  Task<LogBatchResult> LogPerformance(std::vector<PerformanceMetric>) override {
    return Log(std::vector<LogEntry>(), {});
  }

  bool is_broken = false;
  std::vector<std::vector<LogEntry>> batches;
};

TEST_F(LogServiceTest, ASendThatThrowsMakesRoomForTheNextBatch) {
  const auto log = std::make_shared<FakeLog>();
  log->is_broken = true;
  // Only one batch may be under way at a time. If a failed send did not give its place back, the
  // next flush could send nothing. The first attempt and two retries make the three batches
  // expected below.
  BatchedLogService batched(log, std::make_shared<Core::Util::ManualHeartBeat>(),
                            {.Entries = {.MaxConcurrentBatches = 1, .MaxRetries = 2}});
  batched.Log(Entry("a"));
  for (int i = 0; i < 3; ++i) batched.Flush();
  EXPECT_EQ(log->batches.size(), 3);
}

TEST_F(LogServiceTest, LinesSayWhatWentWrongAndNeverSpeakOfThemselves) {
  const auto log = std::make_shared<FakeLog>();
  LogServiceAppender appender(log, *phone,
                              std::make_shared<Core::EngineUtil::EngineThreadDispatcher>());
  std::exception_ptr wrapped;
  try {
    try {
      throw std::invalid_argument("inner");
    } catch (...) {
      // Has to be called inside the catch block, because it wraps the exception that is being
      // handled at that moment.
      std::throw_with_nested(std::runtime_error("outer"));
    }
  } catch (...) {
    wrapped = std::current_exception();
  }
  // The text contains "log/v1", so this line must be dropped. Of the two lines only the second
  // reaches the log.
  appender.WriteMessage({.Name = "Web", .Message = "POST log/v1/app"});
  appender.WriteMessage({.Level = LogLevel::Error,
                         .Name = "Qorvel.Core.Net.WebClient",
                         .Message = "m",
                         .Exception = wrapped,
                         .StackTrace = std::string(6000, 'x')});
  ASSERT_EQ(log->batches.size(), 1);
  const auto& entry = log->batches[0].at(0).Entry;
  // The message was given no time, so the entry shows the start of 1970.
  EXPECT_THAT(Core::JsonUtil::Json::Serialize(entry),
              testing::StartsWith(
                  R"({"logName":"Qorvel.Core.Net.WebClient","logLevel":"error","message":"m",)"
                  R"("occurredAtTime":"1970-01-01 00:00:00+00:00",)"));
  // The types run from the outside in, so the wrapped one is at the end. Only the ending is
  // compared, as the outer type is one that the standard library makes up for throw_with_nested.
  EXPECT_THAT(entry.GetString("exceptionType"), testing::EndsWith("-std::invalid_argument"));
  EXPECT_EQ(entry.GetString("exceptionMessage"), "inner");
  // The trace of 6,000 characters was cut.
  EXPECT_EQ(entry.GetString("stackTrace").size(), 5000);
  EXPECT_EQ(entry.GetString("PackageName"), "Qorvel.Core.Net");
  EXPECT_EQ(entry.GetString("PackageVersion"), "4.0.1");
  log->Dispose();
  appender.WriteMessage({.Message = "late"});
  EXPECT_EQ(log->batches.size(), 1);
}

TEST_F(LogServiceTest, ALineMayArriveWhenItsAppenderHasGone) {
  const auto log = std::make_shared<FakeLog>();
  std::optional<LogServiceAppender> appender(
      std::in_place, log, *phone, std::make_shared<Core::EngineUtil::EngineThreadDispatcher>());
  // On another thread the line has to wait for the main thread's next frame instead of being sent
  // at once. The join makes sure that it is waiting before the appender goes.
  std::thread([&] { appender->WriteMessage({.Message = "m"}); }).join();
  appender.reset();
  // The waiting line runs now. The appender's handle has ended, so the line reaches nobody.
  main.Frame();
  EXPECT_TRUE(log->batches.empty());
}

TEST_F(LogServiceTest, TheModuleListensToThePackagesUntilItsContainerGoes) {
  // Declared before the container, so the folder is destroyed after it.
  const Engine::TemporaryDataFolder data;
  Core::Qdk::Builder builder({"5000001", "1.0"});
  builder.Register<QdkDependencyServicesLog>();
  Core::Qdk services = builder.Build();
  const auto appender = services.Get<LogServiceAppender>();
  EXPECT_THAT(Core::QLogger::Config::Appenders(), testing::Contains(appender));
  EXPECT_EQ(Core::QLogger::Config::Current()->LogConfigs().back()->Level, LogLevel::Error);
  // Nobody is signed in, so the entry and the modifiers have to wait. The next two checks find the
  // entry's file in the data folder and the modifiers in the preferences.
  services.Get<LogServiceBase>()->Log({Entry("a")}, {{"device", "d"}});
  EXPECT_TRUE(std::filesystem::exists(Engine::DataFolder() / "queuedCalls" / "LogCalls0.txt"));
  EXPECT_TRUE(services.Get<Core::Util::Preferences>()->HasKey("BatchedLogService_batchModifiers"));
  // The list of appenders belongs to the whole program, so an appender left in it would still get
  // lines after its container has gone.
  services.Dispose();
  EXPECT_THAT(Core::QLogger::Config::Appenders(), testing::Not(testing::Contains(appender)));
}

TEST(PerformanceMetrics, WriteTheirBasesFirst) {
  // A field that was not set is written as null and not left out.
  EXPECT_EQ(ToJson(PerformanceMetricLevelUp{.LevelId = "4"}),
            R"({"levelId":"4","timestamp":null})");
  PerformanceMetricLoginFunnel funnel;
  funnel.Category = "c";
  funnel.ConfirmationMethod = "";
  const auto metric = ToMetric(funnel);
  // The name goes into Metric and does not appear among the values.
  EXPECT_EQ(metric.Metric, "login_funnel");
  EXPECT_EQ(Core::JsonUtil::Json::Serialize(metric.Values),
            R"({"category":"c","loginType":null,"context":null,"funnelStep":null})");
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Log
