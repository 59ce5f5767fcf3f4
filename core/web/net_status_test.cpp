/*
 * Feeds a NetStatus with requests whose answers the tests choose, and compares what its listeners
 * hear. The requests run through a real EngineWebClient over a fake transport, so the status
 * learns of them through the client's events as it would in use. A ready answer completes within
 * Send; a late one hangs on a completion source that the test completes itself. Time passes only
 * in steps of the loop, which makes lag, time-outs and the pauses between checks exact.
 */
#include "core/web/net_status.h"

#include <gtest/gtest.h>

#include "core/web/engine_web_client.h"
#include "testing/fake_http.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Core::Net {
namespace {

using namespace std::chrono_literals;
using Engine::HttpResponse;
using Engine::Task;

const HttpResponse Ok{.status = 200};
const HttpResponse TimedOut{.error = "Request timeout"};

class NetStatusTest : public testing::Test {
 protected:
  // Each listener appends a word, so one string shows both who was told and in what order. The
  // handles belong to this first status; a status that a test puts in its place starts without
  // listeners.
  NetStatusTest() {
    listening += status->OnConnectionUpdated([this] { events += "updated "; });
    listening += status->OnFirstCheckPerformed([this] { events += "first "; });
    listening += status->OnWentOnline([this] { events += "online "; });
    listening += status->OnWentOffline([this] { events += "offline "; });
    listening += status->OnStatusChanged([this] { events += "changed "; });
  }

  /// What the listeners heard of a request that is answered like this.
  std::string Observe(HttpResponse response) {
    // The answer is complete before the request is sent, so the listeners have been called by the
    // time Send returns. The events are cleared first, but not afterwards, so what happens later
    // is added to them.
    answer = Task<HttpResponse>::Done(std::move(response));
    events.clear();
    client->CreateRequest(WebMethod::Get, "https://a.b/")->Send();
    return events;
  }

  Testing::SteppedLoop main;
  Task<HttpResponse> answer = Task<HttpResponse>::Done(Ok);
  // Looks up `answer` when a request is sent. A test can thus give each request another answer,
  // and a later change does not touch those already sent.
  const std::shared_ptr<Testing::FakeHttp> http =
      std::make_shared<Testing::FakeHttp>([this](const Engine::HttpRequest&) { return answer; });
  const std::shared_ptr<WebClientBase> client =
      std::make_shared<EngineWebClient>(NetSettings(), http);
  // Optional, so that a test can destroy the status at a chosen moment or put another in its
  // place.
  std::optional<NetStatus> status{std::in_place, client,
                                  NetSettings{.ActiveCheckUrl = "api.example.org"}};
  std::string events;
  Engine::Lifetime listening;
};

TEST_F(NetStatusTest, LearnsFromEveryRequest) {
  EXPECT_FALSE(status->IsOnline());
  const auto checked = status->WaitForFirstCheck();
  EXPECT_FALSE(checked.IsCompleted());
  // The status was offline before, so a failure is the first check but not a change.
  EXPECT_EQ(Observe(TimedOut), "updated first ");
  EXPECT_TRUE(checked.IsDone()) << "whatever it has shown";
  EXPECT_EQ(Observe({.status = 404}), "updated online changed ");
  EXPECT_EQ(Observe(Ok), "updated ");
  EXPECT_EQ(Observe(TimedOut), "updated offline changed ");
  EXPECT_EQ(Observe({.error = "The network connection was lost."}), "updated online changed ");
  for (const auto* error :
       {"Cannot connect to destination host", "No Internet Connection", "Network is unreachable",
        "Could not resolve host: a.b", "-1200,certificate"}) {
    // Brings the status back online, so that each error has to turn it offline by itself.
    Observe(Ok);
    Observe({.error = error});
    EXPECT_FALSE(status->IsOnline()) << error;
  }
}

TEST_F(NetStatusTest, ARequestThatIsGivenUpSaysNothingOfTheNetwork) {
  const Engine::TaskCompletionSource<HttpResponse> never;
  answer = never.Task();
  const auto request = client->CreateRequest(WebMethod::Get, "https://a.b/");
  request->Send();
  // The default time-out is 15 seconds and half of it is 7.5, so after 10 the watched request is
  // late.
  main.Frame(10s);
  EXPECT_TRUE(status->IsLagging());
  request->Dispose();
  never.SetCancelled();
  EXPECT_FALSE(status->IsLagging());
  EXPECT_FALSE(status->IsOnline());
  // Shows that giving up has ended the watch. Otherwise the old limit of 7.5 seconds would still
  // hold, and this success after 10 seconds would count as late.
  Observe(Ok);
  EXPECT_FALSE(status->IsLagging());
}

TEST_F(NetStatusTest, LagsWhileARequestIsLateAndUntilOneIsInTime) {
  Engine::TaskCompletionSource<HttpResponse> slow;
  answer = slow.Task();
  client->CreateRequest(WebMethod::Get, "https://a.b/")->Send();
  // The limit is 0.5 * 15 = 7.5 seconds, and reaching it is enough: 7.4 is still in time, 7.4 +
  // 0.1 is late.
  main.Frame(7.4s);
  EXPECT_FALSE(status->IsLagging());
  main.Frame(0.1s);
  EXPECT_TRUE(status->IsLagging());
  slow.SetResult(Ok);
  // The request is over, but it ended late, and that is remembered until another one ends in time.
  EXPECT_TRUE(status->IsLagging());
  Observe(Ok);
  EXPECT_FALSE(status->IsLagging());
}

TEST_F(NetStatusTest, NoticesLateRequestsBesideTheWatchedOne) {
  Engine::TaskCompletionSource<HttpResponse> late;
  answer = late.Task();
  Engine::TaskCompletionSource<HttpResponse> in_time;
  client->CreateRequest(WebMethod::Get, "https://a.b/")->Send();
  answer = in_time.Task();
  // The first request is being watched already, so this one sets no limit of its own. When it ends
  // in time, the watch ends too, yet the limit of 7.5 seconds stays and the first request is still
  // measured against it.
  client->CreateRequest(WebMethod::Get, "https://a.b/")->Send();
  in_time.SetResult(Ok);
  EXPECT_FALSE(status->IsLagging());
  main.Frame(7.5s);
  late.SetResult(Ok);
  EXPECT_TRUE(status->IsLagging());
}

TEST_F(NetStatusTest, WaitsForTheNetwork) {
  const auto online = status->WaitUntilOnline();
  std::string heard;
  const auto note = [&](std::string name) {
    return [&heard, name](bool is_online) { heard += name + (is_online ? "+ " : "- "); };
  };
  status->AfterFirstCheckPerformed(note("first"));
  status->RunWhenOnline(note("short"), 5s);
  status->RunWhenOnline(note("long"), 50s);
  status->RunWhenOnline(note("endless"), 0s);
  // Only the time-out of 5 seconds has run out. Nothing has been observed yet, so the action for
  // the first check has not been called either.
  main.Frame(5s);
  EXPECT_EQ(heard, "short- ");
  Observe(Ok);
  EXPECT_TRUE(online.Result());
  main.Frame(0s);
  EXPECT_EQ(heard, "short- first+ long+ endless+ ");

  // Going offline replaces the completed source, so a new waiter does not get the old answer.
  // Destroying the status then ends this wait with false.
  Observe(TimedOut);
  const auto never = status->WaitUntilOnline();
  EXPECT_FALSE(never.IsCompleted());
  status.reset();
  EXPECT_FALSE(never.Result());
}

TEST_F(NetStatusTest, ChecksPeriodicallyInOneLoop) {
  const auto checks = [this] { return http->Requests().size(); };
  status->StartPeriodicCheck();
  status->StartPeriodicCheck();
  // The first check goes out within StartPeriodicCheck, and the second call to it starts nothing.
  EXPECT_EQ(checks(), 1u);
  EXPECT_EQ(http->Requests()[0].url, "https://API.EXAMPLE.ORG/");
  EXPECT_TRUE(status->IsOnline());
  main.Frame(5s);
  status->StopPeriodicCheck();
  status->StartPeriodicCheck();
  EXPECT_EQ(checks(), 2u);
  // The new loop checked at 5 seconds and does so again at 15, 25 and 35, which makes 2 + 3 = 5. A
  // surviving old loop would add checks at 10, 20 and 30.
  for (int second = 0; second < 30; ++second) main.Frame(1s);
  EXPECT_EQ(checks(), 5u);

  status->SetForceFailPeriodicCheck(true);
  // The pause that began at 35 seconds ends and the sixth check is sent. The fake still answers
  // 200, so only the forced failure turns the status offline.
  main.Frame(10s);
  EXPECT_FALSE(status->IsOnline());
  status->StopPeriodicCheck();
  main.Frame(10s);
  EXPECT_EQ(checks(), 6u);
}

TEST_F(NetStatusTest, ChecksGoOnWhateverAListenerThrows) {
  const auto broken = client->Events().OnSuccess([](auto&) { throw std::runtime_error("!"); });
  status->StartPeriodicCheck();
  // Each pause of 10 seconds leads to another check: 1 + 2 = 3 requests, although a listener
  // throws at every success.
  main.Frame(10s);
  main.Frame(10s);
  EXPECT_EQ(http->Requests().size(), 3u);
}

TEST_F(NetStatusTest, WhatAListenerThrowsTakesNobodysAnswer) {
  const auto throwing = [] { throw std::runtime_error("broken"); };
  listening += status->OnConnectionUpdated(throwing);
  listening += status->OnWentOnline(throwing);
  // Update completes this task after it has called both throwing listeners, so the task gets its
  // answer only if what they throw does not break off the update. The sender must get its result
  // just the same.
  const auto waiting = status->WaitUntilOnline();
  const auto sending = client->CreateRequest(WebMethod::Post, "https://a.b/buy", "x")->Send();
  EXPECT_TRUE(sending.Result().IsSuccessful());
  EXPECT_TRUE(waiting.Result());
}

TEST_F(NetStatusTest, TheFirstCheckIsNewsOnce) {
  listening += status->OnFirstCheckPerformed([this] { status->SetIsOnline(false); });
  // The listener reports offline in the middle of the first update. The inner update runs to its
  // end without a second "first", and then the outer one goes on with the news that it had begun
  // to tell.
  EXPECT_EQ(Observe(Ok), "updated first updated offline changed online changed ");
}

TEST_F(NetStatusTest, WhoeverHearsOfItMayEndIt) {
  // Each round ends the status from within another step of the update, once by destroying it and
  // once by Dispose. Whoever waited before must still be told in each case.
  for (const auto listen : {&NetStatus::OnConnectionUpdated, &NetStatus::OnFirstCheckPerformed,
                            &NetStatus::OnWentOnline, &NetStatus::OnStatusChanged}) {
    for (const bool destroys : {true, false}) {
      status.emplace(client, NetSettings());
      const auto ending = (*status.*listen)([&] { destroys ? status.reset() : status->Dispose(); });
      const auto waiting = status->WaitUntilOnline();
      bool is_told = false;
      status->AfterFirstCheckPerformed([&](bool) { is_told = true; });
      // The fixture's own listeners were attached to the status that has been replaced, so no word
      // is added.
      EXPECT_EQ(Observe(Ok), "");
      EXPECT_TRUE(waiting.IsDone());
      EXPECT_TRUE(is_told);
    }
  }
}

TEST_F(NetStatusTest, DoesNothingOnceItHasBeenDisposed) {
  Observe(Ok);
  status->Dispose();
  // Dispose reports a last change to offline, since the status was online until then.
  EXPECT_EQ(events, "updated first online changed updated offline changed ");
  EXPECT_FALSE(status->WaitForFirstCheck().Result());
  status->AfterFirstCheckPerformed([](bool) { ADD_FAILURE(); });
  status->RunWhenOnline([](bool) { ADD_FAILURE(); }, 5s);
  status->ActiveCheck();
  status->StartPeriodicCheck();
  main.Frame(10s);
  // The one request is that of Observe: neither the active test nor the periodic check has sent
  // another.
  EXPECT_EQ(http->Requests().size(), 1u);
  EXPECT_FALSE(status->IsOnline());
}

TEST_F(NetStatusTest, MayGoWhileItChecks) {
  Engine::TaskCompletionSource<HttpResponse> slow;
  answer = slow.Task();
  status->StartPeriodicCheck();
  // The first check is still waiting for its answer. When it comes, the coroutines find their stop
  // tokens set and end without touching the destroyed status, so the minute that follows brings no
  // second request.
  status.reset();
  slow.SetResult(Ok);
  main.Frame(1min);
  EXPECT_EQ(http->Requests().size(), 1u);
}

}  // namespace
}  // namespace Qorvel::Core::Net
