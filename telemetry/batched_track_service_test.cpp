/*
 * Follows events from the moment they are logged, through the stored queue and the batches, to the
 * answering side of the fixture, which the tests then question. A test logs numbered counts with
 * Count(), lets time pass with Run() and compares Counted() with the numbers it expects; received
 * tells how often an id has arrived, events and last_body what was sent. Launch() starts the
 * service anew on the same storage, so a second call within a test shows what has outlived the
 * first service.
 */
#include <numeric>
#include <re2/re2.h>
#include <set>
#include <thread>

#include "engine/storage/files.h"
#include "telemetry/track_fixture.h"
#include "testing/full_disk.h"

namespace Qorvel::Qdk::Services::Track {
namespace {

using namespace std::chrono_literals;
using enum TrackEventDroppedCause;
using testing::AllOf;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;
using testing::SizeIs;

// Numbers(3) is {0, 1, 2}, the same as Count(0, 3) logs, whose upper end is left out too.
// Comparing with it finds a missing number as well as a doubled one.
std::vector<int> Numbers(int count) {
  std::vector<int> numbers(static_cast<std::size_t>(count));
  std::iota(numbers.begin(), numbers.end(), 0);
  return numbers;
}

class BatchedTrackServiceTest : public TrackFixture {
 protected:
  // Test bodies begin with a running service; those that need other settings change them and call
  // Launch() once more.
  BatchedTrackServiceTest() { Launch(); }
};

TEST_F(BatchedTrackServiceTest, ACountIsWrittenAsTheServiceKnowsIt) {
  SignIn();
  service->InitializeAppLoadId("test", false);
  // Sends what the initialization has logged, so that the ping is alone in the body compared
  // below.
  Run(6s);
  service->LogCount("ping", 1, {.Kingdom = "77", .Phylum = "dev-1", .Class = "", .Family = "s1"});
  Run(6s);
  const std::string id = Core::ToText(service->CurrentAppLoadId());
  std::string body = last_body;
  // Ids, time and index differ from run to run and become letters. The app load id is the one the
  // service reports, so a different id in the record or at the end of the body would stay and fail
  // the comparison. The empty Class has to be missing altogether.
  RE2::GlobalReplace(&body, "[0-9a-f-]{36}", "U");
  RE2::GlobalReplace(&body, id, "A");
  RE2::GlobalReplace(&body, R"("clientDeviceTs":\d+)", R"("clientDeviceTs":T)");
  RE2::GlobalReplace(&body, R"("index":\d+)", R"("index":I)");
  EXPECT_EQ(body, R"({"batches":[{"batchUuid":"U","records":[{"counter":"ping","clientDeviceTs":T,)"
                  R"("value":1,"kingdom":"77","phylum":"dev-1","family":"s1","appLoadId":"A",)"
                  R"("playerId":"3000","qtrackEvent":"count","index":I}]}],"overrideSnid":"18",)"
                  R"("playerId":"3000","clientId":"3","appLoadId":"A"})");
}

TEST_F(BatchedTrackServiceTest, EverythingArrivesOnceAfterAMinuteWithoutPlayerAndNetwork) {
  Count(0, 2500);
  net->SetIsOnline(true);
  Run(60s);
  EXPECT_EQ(requests, 0);
  SignIn();
  // The jump falls between logging and sending, so a schedule measured by the wall clock would
  // show as missing or late events below.
  main.clock.SetUtcNow(Engine::UtcTime());  // the player has set the device's clock
  Run(6s);
  net->SetIsOnline(false);
  Count(2500, 2600);
  requests = 0;
  Run(60s);
  EXPECT_EQ(requests, 0);
  net->SetIsOnline(true);
  Run(30s);
  EXPECT_EQ(Counted(), Numbers(2600));
  // The value is the number of arrivals of an id, so 1 rules out that going offline and online
  // again has sent something twice.
  EXPECT_THAT(received, Each(Pair(testing::_, 1)));
}

TEST_F(BatchedTrackServiceTest, TheNextLaunchSendsWhatIsLeftUnderTheSameIds) {
  service->InitializeAppLoadId("test", false);
  Count(0, 3000);
  // The two calls write the same text differently: the first escapes é and uses lower-case hex
  // digits, the second keeps é and uses upper-case ones. Both forms have to come back from storage
  // unchanged, as the expectations on last_body check.
  service->Log(MakeTrackEvent("a.b", "1.0.0", {{"kingdom", "é\v"}}));
  service->LogCount("é\v", 1);
  SignIn();
  answered_requests = 1;
  Run(6s);
  EXPECT_THAT(received, SizeIs(1000));
  answered_requests = 100;
  Launch();
  Run(30s);
  EXPECT_EQ(Counted(), Numbers(3000));
  // Ids that arrived before the second launch must not arrive again, which would raise their
  // number to 2.
  EXPECT_EQ(std::ranges::count(received, 2, &std::pair<const std::string, int>::second), 0);
  EXPECT_THAT(last_body, testing::HasSubstr(R"("kingdom":"\u00e9\u000b","appLoadId")"));
  EXPECT_THAT(last_body, testing::HasSubstr(R"("counter":"é\u000B","clientDeviceTs")"));

  // A third launch finds nothing left to send. Comparing the whole map catches a new id as well as
  // a second arrival of an old one.
  const auto before = received;
  Launch();
  Run(30s);
  EXPECT_EQ(received, before);
}

TEST_F(BatchedTrackServiceTest, AFailedBatchIsSentAgainAndAtLastLeftToTheNextLaunch) {
  std::vector<TrackEventDroppedCause> causes;
  std::vector<bool> flushes;
  // Declared after the vectors its callbacks write to, so it is destroyed before them.
  Engine::Lifetime listening;
  listening +=
      service->OnDropped([&](const DroppedEvent& dropped) { causes.push_back(dropped.Cause); });
  listening += service->OnBatchFlush([&](bool success, bool) { flushes.push_back(success); });
  SignIn();
  service->InitializeAppLoadId("test", false);
  Run(6s);
  // Forgets the flush of the events logged at initialization, so that the six below belong to the
  // failing batch alone.
  flushes.clear();

  Count(0, 2);
  answer.status = 503;
  requests = 0;
  Run(60s);
  EXPECT_EQ(requests, 6);
  EXPECT_THAT(flushes, AllOf(SizeIs(6), Each(false)));
  // Flushes are told once per request, six here, but drops once per event: two events make two
  // causes.
  EXPECT_THAT(causes, ElementsAre(MaxRetriesReached, MaxRetriesReached));
  // Giving up does not remove the events from storage. The running service leaves them alone even
  // when requests succeed again, and the next launch sends both.
  answer.status = 200;
  Run(60s);
  EXPECT_THAT(Counted(), IsEmpty());
  Launch();
  Run(6s);
  EXPECT_EQ(Counted(), Numbers(2));
}

TEST_F(BatchedTrackServiceTest, ARefusedBatchIsDroppedButNotWhenThePlayerHasToSignInAnew) {
  SignIn();
  service->InitializeAppLoadId("test", false);
  Run(6s);
  int sent = 0;
  std::vector<TrackEventDroppedCause> causes;
  std::vector<bool> flushes;
  Engine::Lifetime listening;
  listening += service->OnAfterSent([&](const auto&) { ++sent; });
  listening +=
      service->OnDropped([&](const DroppedEvent& dropped) { causes.push_back(dropped.Cause); });
  listening += service->OnBatchFlush([&](bool success, bool) { flushes.push_back(success); });
  // Starts counting after the initialization's events are gone, so that the single request below
  // is the refused one, which is not tried again.
  requests = 0;
  answer.status = 400;
  Count(0, 1);
  Run(60s);
  EXPECT_EQ(requests, 1);
  EXPECT_EQ(sent, 0);
  EXPECT_THAT(causes, ElementsAre(Refused));
  EXPECT_THAT(flushes, ElementsAre(true)) << "nothing is left of it";

  // With this header the event is neither dropped nor retried: one more request in a whole minute
  // makes 2, and causes keeps its one entry. It goes out after SignIn().
  answer.status = 403;
  answer.headers = {{"ERROR-CATEGORY", "pbr.auth.Expired"}};
  Count(1, 2);
  Run(60s);
  EXPECT_EQ(requests, 2);
  EXPECT_THAT(causes, SizeIs(1));
  answer.status = 200;
  SignIn();
  Run(6s);
  EXPECT_THAT(Counted(), ElementsAre(1));
  // Neither the refused 0 nor the delivered 1 may still be stored, or this launch would send it.
  Launch();
  Run(6s);
  EXPECT_THAT(Counted(), ElementsAre(1));
}

TEST_F(BatchedTrackServiceTest, AFloodIsHeldBack) {
  std::map<TrackEventDroppedCause, int> dropped;
  Engine::Handle listening;
  const auto launch = [&] {
    Launch();
    SignIn();
    service->InitializeAppLoadId("test", false);
    // 70s is longer than the flood time, which LimitsCanChangeWhileItRuns shows to be 60s unless
    // changed.
    Run(70s);  // until the description of the device no longer counts
    dropped.clear();
    listening = service->OnDropped([&](const DroppedEvent& event) { ++dropped[event.Cause]; });
  };
  settings.Batched.MaxCallsQueuedBeforeFlood = 60;
  settings.Batched.MaxCallsSentBeforeFlood = 50;
  launch();
  Count(0, 100);
  Run(6s);
  // Of 100 counts 60 fit into the queue and 40 are dropped there; of those 60, 50 are sent and 10
  // dropped at sending. The map is sorted by cause, so the pairs stand in the order of the
  // enumerators.
  EXPECT_THAT(dropped, ElementsAre(Pair(CallsSentMaxFloodControl, 10),
                                   Pair(CallsQueuedMaxFloodControl, 40)));
  // Once the flood time is over the limits start afresh, and number 100 gets through.
  Run(60s);
  Count(100, 101);
  Run(6s);
  EXPECT_EQ(Counted().back(), 100);

  // Assigning the whole struct also takes back the two call limits set above. The first round of
  // five uses up the one batch allowed, the second is dropped.
  settings = {.Batched = {.MaxBatchesSentBeforeFlood = 1}};
  launch();
  for (int i = 0; i < 2; ++i) {
    Count(0, 5);
    Run(6s);
  }
  EXPECT_THAT(dropped, ElementsAre(Pair(BatchesSentMaxFloodControl, 5)));
}

TEST_F(BatchedTrackServiceTest, LimitsCanChangeWhileItRuns) {
  int changes = 0;
  const auto listening = service->OnSettingsChanged([&] { ++changes; });
  service->InitializeAppLoadId("test", false);
  SignIn();
  Run(6s);
  BatchedTrackSettings limits = service->Settings();
  // Setting equal limits succeeds but tells no listener.
  EXPECT_TRUE(service->SetSettings(limits));
  EXPECT_EQ(changes, 0);
  limits.NormalPriority.IntervalTimeSpan = 20s;
  // Events already sent still count towards the limit, so there is room for two more: of the five
  // counts, 0 and 1 arrive.
  limits.MaxCallsSentBeforeFlood = events.size() + 2;
  EXPECT_TRUE(service->SetSettings(limits));
  EXPECT_EQ(changes, 1);
  Count(0, 5);
  // With an interval of 20s nothing may go out after 18s, but it must after 22s.
  Run(18s);
  EXPECT_THAT(Counted(), IsEmpty());
  Run(4s);
  EXPECT_THAT(Counted(), ElementsAre(0, 1));

  // Refused settings leave the ones in force untouched.
  limits.FloodTime = -1s;
  EXPECT_FALSE(service->SetSettings(limits));
  EXPECT_EQ(service->Settings().FloodTime, 60s);
}

TEST_F(BatchedTrackServiceTest, NamesItsSenderInThreeWays) {
  const auto sent = [&](StandardPropsStrategy sender) {
    settings.Sender = sender;
    Launch();
    net->SetIsOnline(true);
    // Qid and PlayerId differ so that the endings below show which of them was sent.
    client->SetSession(std::make_shared<Common::ServiceSession>(
        Common::ServiceSession{.Qid = Common::Qid(5),
                               .PlayerId = Common::Pid(6),
                               .Snid = Core::Util::Snid::Facebook,
                               .Token = "s3cret"}));
    Count(0, 1);
    Run(6s);
    RE2::GlobalReplace(&last_body, R"(-\d{9,})", "A");
    // Cuts from 12 characters before the last record's qtrackEvent to show the field in front of
    // it. These are playerId":"6 or, where no player id follows the app load id, ppLoadId":"A
    // without its first letter. The id must have been shortened to A by then, or its digits would
    // fill the 12 characters.
    return last_body.substr(last_body.rfind(R"(","qtrackEvent")") - 12);
  };
  using enum StandardPropsStrategy;
  EXPECT_THAT(sent(Draft5), AllOf(testing::StartsWith(R"(playerId":"6","qtrackEvent")"),
                                  testing::EndsWith(R"(],"overrideSnid":"18","playerId":"6",)"
                                                    R"("clientId":"3","appLoadId":"A"})")));
  EXPECT_THAT(sent(Qis), testing::EndsWith(R"(],"overrideSnid":"47","playerId":"6",)"
                                           R"("clientId":"3","appLoadId":"A"})"));
  EXPECT_THAT(sent(Draft4), AllOf(testing::StartsWith(R"(ppLoadId":"A","qtrackEvent")"),
                                  testing::EndsWith(R"(],"overrideSnid":"1","qid":"5",)"
                                                    R"("clientId":"3","appLoadId":"A"})")));
}

TEST_F(BatchedTrackServiceTest, WhatTheFirstVersionsHaveStoredGetsAnIdTogether) {
  // The running service has to go before its folder is emptied and refilled.
  service.reset();
  const auto jobs = folder.Path() / "trackCallsNormal" / "trackCalls";
  std::filesystem::remove_all(jobs);
  std::filesystem::create_directories(jobs);
  ASSERT_FALSE(Engine::ReplaceFile(jobs / "TrackCalls0.txt",
                                   "\"counter\":\"c\",\"value\":0,count\n"
                                   "\"counter\":\"c\",\"value\":1,count\n"
                                   "\"counter\":\"c\",\"value\":2,count\n"));
  std::vector<std::string> loaded;
  Launch();
  // Listening begins after Launch() and still hears of the three events, so they must not be
  // announced while the service is being constructed.
  const auto listening =
      service->OnLoaded([&](const TrackEvent& event) { loaded.push_back(event.Name); });
  SignIn();
  Run(6s);
  EXPECT_THAT(loaded, ElementsAre("count", "count", "count"));
  EXPECT_EQ(Counted(), Numbers(3));
  std::set<std::string> ids;
  std::set<std::string> indexes;
  for (const auto& [id, times] : received) {
    // An id is 36 characters for the batch, a separator, and the index from position 37. The
    // stored lines have no ids, so they get one batch id and the indexes 0 to 2 on loading.
    ids.insert(id.substr(0, 36));
    indexes.insert(id.substr(37));
  }
  EXPECT_THAT(ids, SizeIs(1));
  EXPECT_THAT(indexes, ElementsAre("0", "1", "2"));
}

TEST_F(BatchedTrackServiceTest, CanBeKeptAmongThePreferences) {
  settings.Storage = TrackStorage::Preferences;
  Launch();
  // Two events come from another thread before a frame, one from the test's own thread after it.
  // Nobody is signed in, so they all have to outlive the launch below in the preferences.
  std::jthread([this] { Count(0, 2); }).join();
  main.Frame(0.1s);
  Count(2, 3);
  EXPECT_TRUE(preferences->HasKey("trackCallsNormalPreferencesTrackStorage-0"));
  Launch();
  SignIn();
  Run(12s);
  EXPECT_EQ(Counted(), Numbers(3));
  EXPECT_FALSE(preferences->HasKey("trackCallsNormalPreferencesTrackStorage-0"));
}

TEST_F(BatchedTrackServiceTest, TellsWhatAFullDiskDoesNotKeep) {
  // Done before listening, as the first Count() would otherwise bring the description along, as
  // TheFirstEventComesAfterTheDescriptionOnWhateverThread shows.
  service->InitializeAppLoadId("test", false);
  std::vector<std::string> lost;
  // 13 characters are exactly "counter":"c" with its quotes, which leaves out what varies behind
  // it.
  const auto listening = service->OnInsufficientJobStorage(
      [&](const TrackEvent& event) { lost.push_back(event.Data.substr(0, 13)); });
  {
    // The disk is full just within this block. The event cannot be stored, which is told to the
    // listener, but it is still sent from memory.
    const Testing::FullDisk full(10);
    Count(0, 1);
  }
  EXPECT_THAT(lost, ElementsAre(R"("counter":"c")"));
  SignIn();
  Run(6s);
  EXPECT_THAT(Counted(), ElementsAre(0));
}

TEST_F(BatchedTrackServiceTest, ListenersMayTakeEventsOutOfABatch) {
  std::vector<std::string> dropped;
  Engine::Lifetime listening;
  listening += service->OnBeforeSend([](auto& batch) {
    for (auto& job : batch) {
      // Puts the same job back marked as canceled with a reason, which OnDropped then hands on as
      // CancelReason.
      if (job.Job.IsCall()) job = {job.Job, true, "test"};
    }
  });
  listening += service->OnDropped([&](const DroppedEvent& event) {
    dropped.push_back(event.Event.Name + ' ' + Core::ToText(event.Cause) + ' ' +
                      event.CancelReason.value_or(""));
  });
  SignIn();
  Count(0, 1);
  Run(6s);
  EXPECT_THAT(dropped, ElementsAre("count Canceled test"));
  EXPECT_THAT(Counted(), IsEmpty());
}

TEST_F(BatchedTrackServiceTest, TheFirstEventComesAfterTheDescriptionOnWhateverThread) {
  std::jthread([this] { Count(0, 1); }).join();
  SignIn();
  Run(6s);
  // InitializeAppLoadId() has not been called here, yet the description comes first, ahead of the
  // count that another thread logged.
  EXPECT_EQ(events.front().GetString("counter"), "cold_app_load_id");
  EXPECT_EQ(events.front().GetString("phylum"), "CurrentAppLoadId");
  EXPECT_EQ(events.back().GetString("counter"), "c");
}

TEST_F(BatchedTrackServiceTest, ThreadsDoNotTakeEventsFromEachOther) {
  SignIn();
  {
    std::vector<std::jthread> threads;
    // i is captured by value, as the loop changes it while the threads start. They log 0 to 499,
    // 500 to 999 and so on, while Run() is sending. The end of the block joins them, so the last
    // Run() finds everything logged.
    for (int i = 0; i < 4; ++i) threads.emplace_back([=, this] { Count(i * 500, i * 500 + 500); });
    Run(20s);
  }
  Run(6s);
  EXPECT_EQ(Counted(), Numbers(2000));
}

TEST_F(BatchedTrackServiceTest, MessagesComeFromWhoIsSignedIn) {
  const auto logged = service->LogMessage({.Channel = "feed"});
  // Without a player the message waits; SignIn() completes it, and it carries the id of that
  // player.
  EXPECT_FALSE(logged.IsCompleted());
  SignIn();
  EXPECT_TRUE(logged.Result());
  Run(6s);
  EXPECT_EQ(events.back().GetString("fromPlayerId"), "3000");
}

TEST_F(BatchedTrackServiceTest, UrgentEventsHaveAQueueAndIdsOfTheirOwn) {
  service->InitializeAppLoadId("test", false);
  SignIn();
  Run(6s);
  const auto described = static_cast<int>(events.size());
  received.clear();
  Count(0, 100);
  for (int i = 0; i < 51; ++i)
    service->Log(TrackEvent{.Name = "economy", .Data = R"("a":1)", .IsHighPriority = true});
  Run(6s);
  std::map<std::string, int> batches;
  for (const auto& [id, count] : received) ++batches[id.substr(0, 36)];
  std::vector<int> sizes;
  for (const auto& [id, count] : batches) sizes.push_back(count);
  // A batch id covers 100 normal or 50 urgent events. The description has used part of the first
  // normal id: had it 30 events, 70 counts would share its id and 30 get a new one. The 51 urgent
  // events make 50 and 1.
  EXPECT_THAT(sizes, testing::UnorderedElementsAre(100 - described, described, 50, 1));
}

TEST_F(BatchedTrackServiceTest, PausedBatchersSendOnlyOnRequestAndNobodyAfterTheEnd) {
  SignIn();
  service->PauseBatchers();
  Count(0, 1);
  Run(20s);
  EXPECT_EQ(requests, 0);
  service->SendImmediately();
  // Checked without Run(), so the request has to be made within the call, even while paused.
  EXPECT_THAT(Counted(), SizeIs(1));
  service->ResumeBatchers();
  // The empty event in the middle is refused without holding up its neighbours.
  EXPECT_THAT(service->LogMulti({ToTrackEvent(CountCall{.Counter = "c", .Value = 1}), TrackEvent(),
                                 ToTrackEvent(CountCall{.Counter = "c", .Value = 2})}),
              ElementsAre(true, false, true));
  EXPECT_EQ(service->LogCount("", 2).ErrorValue(), PreconditionFailed);
  service->Dispose();
  service->SendImmediately();
  EXPECT_THAT(Counted(), SizeIs(1));

  Launch();
  std::vector<std::string> dropped;
  const auto listening = service->OnDropped([&](const DroppedEvent& event) {
    EXPECT_EQ(event.Cause, ServiceDisposed);
    dropped.push_back(*event.CancelReason);
  });
  // The counts 1 and 2 were left in storage and are loaded again, but the service ends before
  // dispatching them. Both are reported as dropped and yet kept, while the 3 logged afterwards is
  // turned away and never arrives.
  service->Dispose();
  EXPECT_THAT(dropped,
              ElementsAre("Loaded a track call from disk, but when dispatched, service was "
                          "disposed.",
                          "Loaded a track call from disk, but when dispatched, service was "
                          "disposed."));
  EXPECT_EQ(service->LogCount("c", 3).ErrorValue(), ServiceDisposed);
  EXPECT_EQ(service->CurrentAppLoadId(), std::nullopt);
  Launch();
  Run(6s);
  EXPECT_EQ(Counted(), Numbers(3)) << "the next launch sends them";
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Track
