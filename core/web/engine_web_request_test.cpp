/*
 * Sends web requests through an EngineWebClient, partly over real local connections and partly
 * over a fake transport, and checks how their results, events and log texts come out. Where a
 * server or raw TCP peer answers from another thread, the tests run frames of the loop until the
 * answer is there, and latches tell them how far the peer has come. Time-outs are provoked by
 * moving the loop's clock by hand. With a fake transport whose answer is ready, the result can be
 * read straight from Send.
 */
#include "core/web/engine_web_request.h"

#include <asio/read_until.hpp>
#include <atomic>
#include <gmock/gmock.h>
#include <latch>

#include "core/web/engine_web_client.h"
#include "engine/network/http_client.h"
#include "engine/runtime/console.h"
#include "engine/server/http_server.h"
#include "testing/fake_http.h"
#include "testing/stepped_loop.h"
#include "testing/tcp_peer.h"
#include "testing/wait.h"

namespace Qorvel::Core::Net {
namespace {

using namespace std::chrono_literals;
using Engine::HttpRequest;
using Engine::HttpResponse;
using Engine::HttpServer;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;
using Testing::TcpPeer;

// Reads up to the blank line that ends the headers and does not wait for a body. This overload of
// read_until throws when the connection closes first, so a second call on the same socket blocks
// until the client sends another request or hangs up.
void ReadRequest(asio::ip::tcp::socket& socket) {
  std::string request;
  asio::read_until(socket, asio::dynamic_buffer(request), "\r\n\r\n");
}

/// Takes one request and never answers it.
TcpPeer SilentPeer(std::latch& has_arrived) {
  // The latch is captured by reference, so a test has to declare it before the peer; it is then
  // destroyed after the peer. It counts down once the headers have been read, which proves that
  // the request has left the client.
  return TcpPeer([&](asio::ip::tcp::socket& socket) {
    ReadRequest(socket);
    has_arrived.count_down();
    ReadRequest(socket);  // until the other side gives up
  });
}

class EngineWebRequestTest : public testing::Test {
 protected:
  // Each listener appends a word to one string, so that a single comparison checks both the order
  // and the number of events. The handles go into `listening`, the last member and so the first to
  // be destroyed, before the string that the listeners write to.
  EngineWebRequestTest() {
    const auto note = [this](std::string what) {
      return [this, what](const WebRequestEventArgs&) { events += what; };
    };
    listening += client.Events().OnRequestStarted(note("started "));
    listening += client.Events().OnError(note("failed "));
    listening += client.Events().OnSuccess(note("succeeded "));
  }

  WebResult Get(std::string url) {
    return Testing::Wait(client.CreateRequest(WebMethod::Get, std::move(url))->Send(), main.loop);
  }

  /// Lets frames pass until something has happened on another thread.
  void RunUntil(const std::latch& arrived) {
    while (!arrived.try_wait()) main.loop.RunFrame();
  }

  // Declared first, so that the loop exists before the client is built and is still there while
  // the client is destroyed.
  Testing::SteppedLoop main;
  EngineWebClient client{NetSettings(), std::make_shared<Engine::HttpClient>()};
  std::string events;
  Engine::Lifetime listening;
};

TEST_F(EngineWebRequestTest, AStatusOf400AndMoreIsAnErrorWithItsAnswer) {
  // The path chooses the answer: for "/404", substr(1) leaves "404", which gives the status 404
  // and the body "said /404".
  const HttpServer server([](const HttpRequest& request) {
    return HttpResponse{.status = std::stoi(request.url.substr(1)), .body = "said " + request.url};
  });
  struct Case {
    int status;
    WebError error;
    bool is_retryable;
  };
  // An error status alone does not make a result retryable: 502 and 503 do, 500 and 404 do not.
  // The body is compared for errors only, to show that a failed result still carries its answer.
  for (const auto& [status, error, is_retryable] :
       {Case{200, WebError::None, false}, Case{204, WebError::None, false},
        Case{404, WebError::Status, false}, Case{502, WebError::Status, true},
        Case{503, WebError::Status, true}, Case{500, WebError::Status, false}}) {
    const auto result = Get(server.Url() + "/" + std::to_string(status));
    EXPECT_EQ(result.IsSuccessful(), error == WebError::None) << status;
    EXPECT_EQ(result.Response()->Status(), status);
    EXPECT_EQ(result.IsRetryable(), is_retryable) << status;
    if (error != WebError::None) {
      EXPECT_EQ(result.ErrorValue().ErrorType, error);
      EXPECT_EQ(result.Response()->Text(), "said /" + std::to_string(status));
    }
  }
}

// The peer reads each request and returns without an answer, which breaks the connection.
// MaxInternalErrorRetries is 3 by default, so there are 1 + 3 = 4 attempts. The listener hears of
// each one, and WillRetry is false only for the last.
TEST_F(EngineWebRequestTest, ALostConnectionIsTriedFourTimes) {
  // Atomic, because the peer counts on its own thread while the test reads on this one.
  std::atomic<int> attempts = 0;
  const TcpPeer rude([&](asio::ip::tcp::socket& socket) {
    ReadRequest(socket);
    ++attempts;
  });
  // CreateRequest hands out the base type, but OnInternalWebError is declared in EngineWebRequest
  // only.
  const auto request = std::static_pointer_cast<EngineWebRequest>(
      client.CreateRequest(WebMethod::Post, rude.Url(), "payload"));
  std::string will_retry;
  const auto listener = request->OnInternalWebError([&](const InternalWebErrorEventArgs& args) {
    will_retry += args.WillRetry ? "yes " : "no ";
  });
  const auto result = Testing::Wait(request->Send(), main.loop);
  EXPECT_EQ(attempts, 4);
  EXPECT_EQ(will_retry, "yes yes yes no ");
  EXPECT_EQ(result.ErrorValue().ErrorType, WebError::NetworkingError);
  EXPECT_TRUE(result.IsRetryable());
  EXPECT_EQ(result.ErrorInfo()->Message(),
            "Gave up retrying after low-level network error: The network connection was lost.");
  // The four attempts count as one request for the client's listeners: one start and one failure.
  EXPECT_EQ(events, "started failed ");
}

// The time-out is the default of 15 seconds. Ten of them pass before the second attempt has
// arrived and five more afterwards. If each attempt had 15 seconds of its own, the second would
// have used at most 5 here and the request would go on.
TEST_F(EngineWebRequestTest, TimeCountsOverAllAttempts) {
  // Starts at 2 so that the peer can tell the attempts apart: the first brings it to 1 and loses
  // its connection, the second brings it to 0 and is kept open without an answer.
  std::latch second_attempt(2);
  const TcpPeer slow([&](asio::ip::tcp::socket& socket) {
    ReadRequest(socket);
    second_attempt.count_down();
    if (second_attempt.try_wait()) ReadRequest(socket);  // until the other side gives up
  });
  const auto sending = client.CreateRequest(WebMethod::Get, slow.Url())->Send();
  main.clock.Advance(10s);
  RunUntil(second_attempt);
  main.clock.Advance(5s);
  const auto result = Testing::Wait(sending, main.loop);
  EXPECT_EQ(result.ErrorValue().ErrorType, WebError::Timeout);
  EXPECT_EQ(result.ErrorInfo()->Message(), "Request timed out after 15 seconds.");
  EXPECT_TRUE(result.IsRetryable());
}

// The limit must be passed, not just reached: after exactly 2.5 seconds the request still runs,
// and one millisecond later it fails. The limit has to be set here because the default of 0 means
// endless.
TEST_F(EngineWebRequestTest, GivesUpWhenNothingMovesAnyMore) {
  std::latch has_arrived(1);
  const TcpPeer silent = SilentPeer(has_arrived);
  const auto request = client.CreateRequest(WebMethod::Get, silent.Url());
  request->SetProgressTimeoutTimeSpan(2.5s);
  const auto sending = request->Send();
  // Once the peer has the request, nothing more is sent or received, so the time without progress
  // can be measured from here.
  RunUntil(has_arrived);
  main.Frame(2.5s);
  EXPECT_FALSE(sending.IsCompleted());
  main.clock.Advance(1ms);
  const auto result = Testing::Wait(sending, main.loop);
  EXPECT_EQ(result.ErrorValue().ErrorType, WebError::ProgressTimeout);
  EXPECT_EQ(result.ErrorInfo()->Message(),
            "Request made no progress for 2.5 seconds and timed out.");
}

TEST_F(EngineWebRequestTest, ADisposedRequestIsCancelled) {
  std::latch has_arrived(1);
  const TcpPeer silent = SilentPeer(has_arrived);
  const auto request = client.CreateRequest(WebMethod::Get, silent.Url());
  const auto sending = request->Send();
  RunUntil(has_arrived);
  // The peer still holds the connection open, so only this call can end the request. It is
  // reported as an error like any other failure, and the disposed request cannot be sent again.
  request->Dispose();
  EXPECT_EQ(Testing::Wait(sending, main.loop).ErrorValue().ErrorType, WebError::Canceled);
  EXPECT_EQ(events, "started failed ");
  EXPECT_FALSE(Testing::Wait(request->Send(), main.loop).IsSuccessful());
}

TEST_F(EngineWebRequestTest, WhatCantBeSentFailsAtOnce) {
  // Reads the result without running a frame, since these failures must be there as soon as Send
  // returns.
  const auto message = [](const Engine::Task<WebResult>& sending) {
    EXPECT_EQ(sending.Result().ErrorValue().ErrorType, WebError::UnknownError);
    return sending.Result().ErrorInfo()->Message();
  };
  EXPECT_EQ(message(client.CreateRequest(WebMethod::Get, "")->Send()),
            "Precondition Failed! String is null or empty when it's supposed to be not null or "
            "empty. No URL specified for web request.");
  // The value in the query is masked even in the message that quotes the faulty address.
  EXPECT_EQ(message(client.CreateRequest(WebMethod::Get, "path?token=x")->Send()),
            "The URL given was not valid: path?token=***.  Exception: It is not an absolute "
            "address.");
  EXPECT_THAT(
      message(client.CreateRequest(WebMethod::Get, std::string("http://a.b\0.c", 13))->Send()),
      StartsWith("The URL given was not valid"));
  // None of these requests counts as started, so the client's listeners hear of neither a start
  // nor a failure.
  EXPECT_EQ(events, "");

  // A request can be sent only once. The second Send fails at once while the first goes on
  // undisturbed to its own result; names under .invalid are reserved and never resolve.
  const auto request = client.CreateRequest(WebMethod::Get, "http://nowhere.invalid/");
  const auto first = request->Send();
  EXPECT_EQ(message(request->Send()), "Precondition Failed! Statement is not false. sent");
  EXPECT_EQ(Testing::Wait(first, main.loop).ErrorValue().ErrorType, WebError::NoDns);
}

TEST_F(EngineWebRequestTest, TheHookMayRewriteAndAnAnswerMayBeHeldBack) {
  const auto fake = std::make_shared<Testing::FakeHttp>(HttpResponse{.status = 200, .body = "ok"});
  EngineWebClient faked(NetSettings(), fake);
  faked.SetRewriteHook([](WebRequestBase& request) { request.SetUrl(request.Url() + "?a=b"); });
  faked.SetHoldCompletion(true);
  const auto request = faked.CreateRequest(WebMethod::Patch, "https://a.b/", "payload");
  const auto sending = request->Send();
  // The fake answer is ready from the start, so after this frame only the hold keeps the request
  // from completing.
  main.loop.RunFrame();
  EXPECT_FALSE(sending.IsCompleted());
  request->SetHoldCompletion(false);
  main.loop.RunFrame();
  EXPECT_EQ(sending.Result().Response()->Text(), "ok");
  EXPECT_EQ(fake->Requests().at(0).method, "PATCH");
  EXPECT_EQ(fake->Requests().at(0).url, "https://a.b/?a=b");
  EXPECT_EQ(fake->Requests().at(0).body, "payload");

  // Without a hold, a ready answer completes the request inside Send, with no frame in between.
  faked.SetHoldCompletion(false);
  EXPECT_TRUE(faked.CreateRequest(WebMethod::Get, "https://a.b/")->Send().IsDone());
  faked.SetHoldCompletion(true);

  // Holding does not stop the progress time-out: 3 seconds pass with a limit of 2, so the request
  // fails although its answer was there.
  const auto held_too_long = faked.CreateRequest(WebMethod::Get, "https://a.b/");
  held_too_long->SetProgressTimeoutTimeSpan(2s);
  const auto holding = held_too_long->Send();
  main.Frame(3s);
  EXPECT_EQ(holding.Result().ErrorValue().ErrorType, WebError::ProgressTimeout);

  // Disposing also ends a held request, and its ready answer gives way to Canceled.
  const auto given_up = faked.CreateRequest(WebMethod::Get, "https://a.b/");
  const auto waiting = given_up->Send();
  given_up->Dispose();
  main.loop.RunFrame();
  EXPECT_EQ(waiting.Result().ErrorValue().ErrorType, WebError::Canceled);
}

TEST_F(EngineWebRequestTest, ALogOfItHoldsNoSecret) {
  std::string logged;
  const auto listener = Engine::Console::Listen(
      [&](const Engine::ConsoleMessage& message) { logged += message.text; });
  // Each answer takes another way through the result: a success, an error status, a lost
  // connection and an unknown host. The marker is placed in headers, in flat and nested JSON, and
  // in the addresses below.
  const HttpResponse answers[] = {
      {.status = 200, .headers = {{"Set-Cookie", "s3cret"}}, .body = R"({"game_token":"s3cret"})"},
      {.status = 403, .body = R"({"login":{"id":"1","secret":"s3cret"}})", .error = "HTTP/1.1 403"},
      {.error = "The network connection was lost."},
      {.error = "Could not resolve host: a.b"},
  };
  for (const auto& answer : answers) {
    EngineWebClient faked(NetSettings(), std::make_shared<Testing::FakeHttp>(answer));
    // The second address is not absolute, so that request fails before it is sent and the address
    // itself ends up in the error message.
    for (const auto* url : {"https://a.b/?access_token=s3cret", "b?token=s3cret"}) {
      const auto request = faked.CreateRequest(WebMethod::Post, url, R"({"password":"s3cret"})");
      request->Headers() = {{"Authorization", "Bearer s3cret"}, {"auth-code", "s3cret"}};
      const WebResult result = request->Send().Result();
      Engine::Console::Log(result.ToString());
    }
  }
  // The first condition shows that headers really were logged. Without it the test would also pass
  // if nothing had been written at all.
  EXPECT_THAT(logged,
              AllOf(HasSubstr("request.header: auth-code = ***"), Not(HasSubstr("s3cret"))));
}

TEST_F(EngineWebRequestTest, AMissingStatusIsFoundElsewhere) {
  // None of these answers sets a status. It is then taken from a STATUS header, either a full
  // status line or a bare number, or from a number that starts the error text. What yields no
  // usable number, such as "-5" or "wat", gives 0.
  const std::pair<HttpResponse, int> cases[] = {
      {{.headers = {{"STATUS", "HTTP/1.1 204 No Content"}}}, 204},
      {{.headers = {{"STATUS", "201"}}}, 201},
      {{.error = "404: not found"}, 404},
      {{.headers = {{"STATUS", "-5"}}}, 0},
      {{.error = "wat: not found"}, 0},
  };
  for (const auto& [response, status] : cases) {
    EngineWebClient faked(NetSettings(), std::make_shared<Testing::FakeHttp>(response));
    const auto sending = faked.CreateRequest(WebMethod::Get, "https://a.b/")->Send();
    EXPECT_EQ(sending.Result().Response()->Status(), status);
  }
}

// An error text that names no known cause is judged by the time used up: after 19 of 20 seconds it
// is unknown, after 20 it is a time-out. The limit differs from the default of 15, by which 19
// seconds would already be too late.
TEST_F(EngineWebRequestTest, ItsSettingsSayFromWhenOnAStrangeErrorIsATimeout) {
  for (const auto& [time, error] :
       {std::pair(19s, WebError::UnknownError), {20s, WebError::Timeout}}) {
    const Engine::TaskCompletionSource<HttpResponse> late;
    EngineWebClient faked(
        NetSettings{.DefaultTimeoutTimeSpan = 20s},
        std::make_shared<Testing::FakeHttp>([&](const HttpRequest&) { return late.Task(); }));
    const auto sending = faked.CreateRequest(WebMethod::Get, "https://a.b/")->Send();
    main.Frame(time);
    late.SetResult({.error = "Something strange"});
    EXPECT_EQ(sending.Result().ErrorValue().ErrorType, error);
  }
}

TEST_F(EngineWebRequestTest, ManyAtOnceBlockNoFrame) {
  // Holds back each answer until all 200 requests are on their way. If Send or a frame waited for
  // an answer, the loop below would never reach count_down and the test would hang.
  std::latch all_sent(1);
  const HttpServer server([&](const HttpRequest& request) {
    all_sent.wait();  // so sending must not wait for answers
    return HttpResponse{.status = 200, .body = request.url};
  });
  std::vector<Engine::Task<WebResult>> sending;
  for (int i = 0; i < 200; ++i) {
    sending.push_back(
        client.CreateRequest(WebMethod::Get, server.Url() + "/" + std::to_string(i))->Send());
    main.loop.RunFrame();
  }
  all_sent.count_down();
  // Each answer repeats the path of its request, so an answer that went to the wrong request would
  // show here.
  for (std::size_t i = 0; i < 200; ++i) {
    EXPECT_EQ(Testing::Wait(sending[i], main.loop).Response()->Text(), "/" + std::to_string(i));
  }
}

}  // namespace
}  // namespace Qorvel::Core::Net
