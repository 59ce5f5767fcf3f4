/*
 * Sends requests through a ServiceClient to a fake HTTP layer and checks both ends: the URL,
 * headers and body that go out, and the results, events and session state that come back. The
 * fixture's `answer` is what the fake returns, so a test sets it before it sends. SlowServices
 * hands out an open task instead, which lets a test act while a request is under way. A session
 * set on the client shapes the requests after it, so the order of SetSession and the requests
 * matters. Time is moved by hand through `main`.
 */
#include "services/service_client.h"

#include <thread>
#include <zlib.h>

#include "core/dispatchers/engine_thread_dispatcher.h"
#include "engine/storage/configuration.h"
#include "services/services_fixture.h"
#include "services/services_preconditions.h"
#include "testing/wait.h"

namespace Qorvel::Qdk::Services::Common {
namespace {

using namespace std::chrono_literals;
using Engine::HttpRequest;
using Engine::HttpResponse;
using Engine::Task;
using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;
using testing::Key;
using testing::Not;
using testing::Pair;

// Unpacks a gzip body in one inflate call, so the text must fit into the 100,000 bytes set aside
// here. Z_STREAM_END proves that the stream is complete, and the text is then cut to the length
// that zlib has counted.
std::string Unzip(const std::string& bytes) {
  z_stream stream{};
  // Adding 16 to the window bits makes zlib expect a gzip header and trailer instead of its own
  // format.
  inflateInit2(&stream, MAX_WBITS + 16);
  std::string text(100'000, '\0');
  std::string input = bytes;
  stream.next_in = reinterpret_cast<Bytef*>(input.data());
  stream.avail_in = static_cast<uInt>(input.size());
  stream.next_out = reinterpret_cast<Bytef*>(text.data());
  stream.avail_out = static_cast<uInt>(text.size());
  EXPECT_EQ(inflate(&stream, Z_FINISH), Z_STREAM_END);
  text.resize(stream.total_out);
  inflateEnd(&stream);
  return text;
}

// A 403 whose headers carry the reason. An empty message leaves its header out altogether, so a
// test can have a category alone.
HttpResponse Refused(std::string category, std::string message = {}) {
  HttpResponse response{.status = 403, .body = "{}"};
  response.headers["Error-Category"] = std::move(category);
  if (!message.empty()) response.headers["Error-Message"] = std::move(message);
  return response;
}

class ServiceClientTest : public ServicesFixture {
 protected:
  // For requests that fail: the error is read without asking first whether there is one. The
  // fixture's answers are tasks that are already done, so the result is there at once.
  TransportError ErrorOf(ServiceRequest request) {
    return client->RequestJson(std::move(request)).Result().ErrorValue().ErrorType;
  }
};

TEST_F(ServiceClientTest, RequestsSayWhoAsks) {
  client->RequestString({.Uri = "/track/events", .Body = "{}"});
  // The base address ends in a slash and the path begins with one, but only one of them is kept.
  EXPECT_EQ(LastRequest().url, "https://services.example/track/events");
  EXPECT_THAT(LastHeaders(),
              AllOf(Contains(Pair("app-id", "5000001")), Contains(Pair("client-id", "3")),
                    Contains(Pair("Content-Type", "application/json")),
                    Not(Contains(Key("Authorization"))), Not(Contains(Key("Qx-App-Load-Id")))));

  client->SetSession(Player(7));
  client->SetQxAppLoadId(8123);
  // A GET goes out without the body it was given, and so without a Content-Type.
  client->RequestString({.Method = WebMethod::Get, .Uri = "/", .Body = "left out"});
  EXPECT_EQ(LastRequest().url, "https://services.example/");
  EXPECT_EQ(LastRequest().body, "");
  EXPECT_THAT(
      LastHeaders(),
      AllOf(Contains(Pair("Authorization", "token s3cret")), Contains(Pair("network-id", "47")),
            Contains(Pair("Qx-App-Load-Id", "8123")), Not(Contains(Key("Content-Type")))));

  // A simple request leaves the token out even though a player is signed in.
  client->SimpleRequestString({.Uri = "open"});
  EXPECT_THAT(LastHeaders(), Not(Contains(Key("Authorization"))));
  // From here on requests carry the auth-type of the app and no longer the player's token.
  client->SetInternalAuth();
  client->RequestString({.Uri = "internal"});
  EXPECT_THAT(LastHeaders(),
              AllOf(Contains(Pair("auth-type", "app")), Not(Contains(Key("Authorization")))));
}

TEST_F(ServiceClientTest, OnlyASimpleRequestKeepsTheCallersApp) {
  const ServiceRequest request{.Uri = "x", .Headers = {{"app-id", "other"}}};
  client->SimpleRequestString(request);
  EXPECT_EQ(LastHeaders()["app-id"], "other");
  client->RequestString(request);
  EXPECT_EQ(LastHeaders()["app-id"], "5000001");
}

TEST_F(ServiceClientTest, LongBodiesAreCompressedIfThatMakesThemShorter) {
  std::string noise;
  // These 600 bytes are long enough to be compressed, but random bytes don't shrink, and gzip adds
  // a header and a trailer. The client has to notice that and send the body as it was.
  for (int i = 0; i < 600; ++i) noise += static_cast<char>(main.random.Range(0, 256));
  struct Case {
    std::string body;
    bool is_compressed;
  };
  // 511 and 512 lie on either side of the default minimum length. Repeated letters shrink well, so
  // the length alone decides between the first two cases.
  for (const auto& [body, is_compressed] :
       {Case{std::string(511, 'a'), false}, Case{std::string(512, 'a'), true},
        Case{noise, false}}) {
    // The caller's own Content-Encoding shows what the client did: it is replaced by gzip only if
    // the body was compressed, and otherwise stays.
    client->SimpleRequestString(
        {.Uri = "x", .Body = body, .Headers = {{"Content-Encoding", "own"}}});
    EXPECT_EQ(LastHeaders()["Content-Encoding"], is_compressed ? "gzip" : "own");
    EXPECT_EQ(is_compressed ? Unzip(LastRequest().body) : LastRequest().body, body);
  }
  auto settings = client->Settings();
  // With no minimum length compression is off, so even 9000 equal letters go out at full size.
  settings.MinimumCompressionLength.reset();
  client->SimpleRequestString(
      {.Uri = "x", .Body = std::string(9000, 'a'), .OverrideSettings = settings});
  EXPECT_EQ(LastRequest().body.size(), 9000);
}

TEST_F(ServiceClientTest, WhatGoesWrongIsInTheResult) {
  answer.body = R"({"a":1})";
  EXPECT_EQ(client->RequestJson({.Uri = "x"}).Result().ResponseValue().GetInt("a"), 1);
  // An array or a number is valid JSON, but RequestJson needs an object at the top, so they fail
  // just as empty or cut-off text does.
  for (const auto& body : {"[1]", "1", "", "{"}) {
    answer.body = body;
    EXPECT_EQ(ErrorOf({.Uri = "x"}), TransportError::CouldNotDeserializeResponse);
  }
  // The body of a failure isn't lost: the result holds the response beside the error, and a 503 is
  // marked as worth another try.
  answer = {.status = 503, .body = "later", .error = "HTTP/1.1 503 Service Unavailable"};
  const auto busy = client->RequestString({.Uri = "x"}).Result();
  EXPECT_EQ(busy.ErrorValue().ErrorType, TransportError::InternalError);
  EXPECT_EQ(busy.Response()->Text(), "later");
  EXPECT_TRUE(busy.IsRetryable());
  // A disposed client still answers with a result, so callers see an error value and no exception.
  client->Dispose();
  EXPECT_EQ(ErrorOf({.Uri = "x"}), TransportError::PreconditionFailed);
}

TEST_F(ServiceClientTest, ResultsInALogHoldNoSecrets) {
  // The same secret is in the session's token, in the request body and in the answer, so a leak
  // from one of them is enough to fail. The name qis_token has to stay, as only values are masked.
  answer.body = R"({"qis_token":{"token":"s3cret"},"install_credentials":{"secret":"s3cret"}})";
  client->SetSession(Player(7));
  const ServiceRequest request{.Uri = "x", .Body = R"({"secret":"s3cret"})"};
  EXPECT_THAT(client->RequestString(request).Result().ToString(),
              AllOf(HasSubstr("qis_token"), Not(HasSubstr("s3cret"))));
  // ToString writes a failure in another way, with the error in place of the value, so it is
  // checked separately.
  answer.status = 500;
  answer.error = "HTTP/1.1 500";
  EXPECT_THAT(client->RequestString(request).Result().ToString(),
              AllOf(HasSubstr("InternalError"), Not(HasSubstr("s3cret"))));
}

TEST_F(ServiceClientTest, ThreeRefusedTokensEndTheSessionOnce) {
  int expired = 0;
  int deleted = 0;
  const auto on_expired = client->OnSessionExpired([&] { ++expired; });
  const auto on_deleted = client->OnAccountDeleted([&] { ++deleted; });
  // Sends three requests that all get the same refusal. Where a round ends the session, its
  // counter goes up by one and not by three.
  const auto ask = [&](HttpResponse refused) {
    answer = std::move(refused);
    for (int i = 0; i < 3; ++i) client->RequestString({.Uri = "x"});
  };
  ask(Refused("pbr.auth.Expired"));
  EXPECT_EQ(expired, 0);  // nobody was signed in

  client->SetSession(Player(7));
  // This category alone doesn't condemn the session, so neither counter moves. With
  // accountNotFound as its message, the same category reports a deleted account at the end of the
  // test.
  ask(Refused("pbr.auth.Exception"));
  client->SimpleRequestString({.Uri = "x"});
  EXPECT_EQ(expired + deleted, 0);
  EXPECT_FALSE(client->IsSessionRefused());
  // The case of the letters in a category makes no difference.
  ask(Refused("PBR.AUTH.EXPIRED"));
  EXPECT_EQ(expired, 1);
  EXPECT_TRUE(client->IsSessionRefused());
  // A new sign-in clears the refusal, and the event can then be raised again for the new session.
  client->SetSession(Player(7));
  EXPECT_FALSE(client->IsSessionRefused());
  ask(Refused("pbr.auth.networkTokenInvalid"));
  EXPECT_EQ(expired, 2);
  client->SetSession(Player(7));
  ask(Refused("pbr.auth.Exception", "qis.account.accountNotFound"));
  EXPECT_EQ(deleted, 1);
}

// Requests wait on the one task of `slow` and stay open until a test sets its result.
class SlowServices : public ServiceClientTest {
 protected:
  Task<HttpResponse> Answer(const HttpRequest&) override { return slow.Task(); }
  Engine::TaskCompletionSource<HttpResponse> slow;
};

TEST_F(SlowServices, ARefusalOfAnEarlierSessionIsNoNews) {
  int expired = 0;
  const auto on_expired = client->OnSessionExpired([&] { ++expired; });
  // Sent while nobody is signed in and answered after Player(7) has come. The caller still gets
  // the 403, but it says nothing about the new session.
  const auto early = client->RequestString({.Uri = "x"});
  client->SetSession(Player(7));
  slow.SetResult(Refused("pbr.auth.Expired"));
  EXPECT_EQ(early.Result().Response()->Status(), 403);
  EXPECT_EQ(expired, 0);
}

TEST_F(SlowServices, ARequestIsGivenUpWhenItsTimeIsOver) {
  const auto waiting = client->RequestString({.Uri = "x"});
  // After nine seconds the request is still open, and the tenth ends it, so both frames are needed
  // to pin down the limit.
  main.Frame(9s);
  EXPECT_FALSE(waiting.IsCompleted());
  main.Frame(1s);
  EXPECT_EQ(waiting.Result().ErrorValue().ErrorType, TransportError::Timeout);
  EXPECT_TRUE(waiting.Result().IsRetryable());
}

TEST_F(ServiceClientTest, AThousandRequestsLeaveNothingBehind) {
  // Weak pointers watch the requests without keeping them alive. One that hasn't expired at the
  // end is still held by somebody.
  std::vector<std::weak_ptr<Core::Net::WebRequestBase>> sent;
  const auto on_started = web_client->Events().OnRequestStarted(
      [&](const auto& started) { sent.push_back(started.Request); });
  for (int i = 0; i < 1000; ++i) client->RequestString({.Uri = "x", .Body = "{}"});
  EXPECT_EQ(sent.size(), 1000);
  EXPECT_EQ(std::ranges::count_if(sent, [](const auto& request) { return !request.expired(); }), 0);
}

TEST_F(ServiceClientTest, WhoNeedsAPlayerWaitsForOne) {
  int ready = 0;
  const auto on_ready = client->OnReady([&] { ++ready; });
  const auto first = client->WaitForReady();
  client->SetSession(std::make_shared<ServiceSession>(ServiceSession{.Qid = Qid(7)}));
  EXPECT_FALSE(first.IsCompleted());  // there is no token yet
  client->SetSession(Player(7));
  EXPECT_TRUE(first.IsDone());
  EXPECT_EQ(ready, 1);

  // Null signs the player out. The first wait is over for good, so a caller who asks now gets a
  // new one that is open again.
  client->SetSession(nullptr);
  EXPECT_FALSE(client->HasUserAuth());
  const auto second = client->WaitForReady();
  EXPECT_FALSE(second.IsCompleted());
  // An open wait is cancelled, as otherwise its caller would wait forever. Internal auth that is
  // set afterwards doesn't take hold.
  client->Dispose();
  EXPECT_TRUE(second.IsCancelled());
  client->SetInternalAuth();
  EXPECT_FALSE(client->HasInternalAuth());
}

TEST_F(ServiceClientTest, NobodyWaitsForAClientThatAListenerHasDisposed) {
  // The listener disposes the client in the middle of SetSession. The wait has to end as cancelled
  // even though the session being set has a token.
  const auto leaving = client->OnSessionIsSet([&] { client->Dispose(); });
  client->SetSession(Player(7));
  EXPECT_TRUE(client->WaitForReady().IsCancelled());
}

TEST_F(ServiceClientTest, OtherSettingsLeaveThePlayerSignedIn) {
  int sessions = 0;
  const auto on_session = client->OnSessionIsSet([&] { ++sessions; });
  auto settings = client->Settings();
  settings.QorvelServiceUrl = "https://staging.example/";
  const auto staging = client->WithSettings(settings);
  // Both clients share one session. The listener on `client` counts this call as well as the next
  // one, which makes two, and `staging` then sends the token that was set on `client`.
  staging->SetSession(std::make_shared<ServiceSession>());
  client->SetSession(Player(7));
  EXPECT_EQ(sessions, 2);
  staging->RequestString({.Uri = "x"});
  EXPECT_EQ(LastRequest().url, "https://staging.example/x");
  EXPECT_EQ(LastHeaders()["Authorization"], "token s3cret");
  // The shared session ends with either client, so the player is signed out of the other one, too.
  staging->Dispose();
  EXPECT_FALSE(client->HasUserAuth());
}

TEST_F(ServiceClientTest, AnAppNamesThePlayerAndAPlayerNobody) {
  using ServicesPreconditions::HasUserOrInternalAuth;
  // Has a type because the template can't deduce Id from a bare std::nullopt.
  const std::optional<Qid> nobody;
  EXPECT_FALSE(HasUserOrInternalAuth(*client, nobody));
  client->SetSession(Player(7));
  EXPECT_TRUE(HasUserOrInternalAuth(*client, nobody));
  // A signed-in player must not be named, not even by the player's own id.
  EXPECT_FALSE(HasUserOrInternalAuth(*client, std::optional(Qid(7))));
  // Internal auth turns the rule around: user auth no longer holds, and a request without an id is
  // now the one that fails.
  client->SetInternalAuth();
  EXPECT_FALSE(ServicesPreconditions::HasUserAuth(*client));
  EXPECT_FALSE(HasUserOrInternalAuth(*client, nobody));
  EXPECT_TRUE(HasUserOrInternalAuth(*client, std::optional(Qid(7))));
}

TEST_F(ServiceClientTest, AnyThreadMayAsk) {
  auto settings = client->Settings();
  settings.ThreadDispatcher = std::make_shared<Core::EngineUtil::EngineThreadDispatcher>();
  const auto shared = std::make_shared<ServiceClient>(
      std::make_shared<Core::Net::EngineWebClient>(Core::Net::NetSettings{}, http), settings,
      phone);
  std::atomic<int> answered = 0;
  {
    // The threads join when the vector leaves this block, so all 4 * 50 = 200 requests have been
    // made before the frames below run.
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i) {
      threads.emplace_back([&] {
        for (int request = 0; request < 50; ++request) {
          shared->SetSession(Player(request + 1));
          shared->RequestString({.Uri = "x"}).Then([&](const auto& ended) {
            // Adds 1 for a success and 0 for a failure, so a single failed request leaves the
            // total short of 200.
            answered += ended.Result().IsSuccessful();
          });
        }
      });
    }
  }
  // Answers may need frames of the main loop to arrive. The limit of 100 lets the test fail
  // instead of hanging when one is lost.
  for (int frame = 0; frame < 100 && answered < 200; ++frame) main.Frame();
  EXPECT_EQ(answered, 200);
}

TEST(Identifiers, OnlyPositiveNumbersStandForSomebody) {
  EXPECT_EQ(Qid("42").ToString(), "42");
  // Zero, negative numbers and text that is no number all become the same empty id.
  for (const Qid nobody : {Qid(0), Qid(-5), Qid("abc"), Qid("-1"), Qid("")}) {
    EXPECT_EQ(nobody, Qid());
  }
  // "0" and "1" count as not set, but "01" is an id of its own that sorts after them, so these ids
  // aren't compared as numbers.
  for (const Snuid& nobody : {Snuid("0"), Snuid("1"), Snuid("")}) {
    EXPECT_EQ(nobody.ToString(), "not set");
    EXPECT_LT(nobody, Snuid("01"));
  }
  EXPECT_EQ(QidInfo(Core::Util::Snid::Line, Qid(42)).ToString(), "snid = Line, qid = 42");
}

TEST_F(ServiceClientTest, ASessionIsReadyUntilItsTokenExpires) {
  const ServiceSession session{.Token = "s3cret", .Expires = main.clock.UtcNow() + 1min};
  EXPECT_TRUE(session.Ready());
  // The same expiry time without a token isn't enough.
  EXPECT_FALSE(ServiceSession{.Expires = session.Expires}.Ready());
  // Ready() asks the clock on each call. Two minutes on, the session is one minute past its end
  // and stops being ready without having changed.
  main.clock.Advance(2min);
  EXPECT_FALSE(session.Ready());
}

TEST(ServicesUrl, IsConfiguredForEachEnvironment) {
  Engine::Configuration configuration(
      "services.address = https://a/\nservices.staging = https://b/\n"
      "services.internal = https://c/");
  // QorvelServicesUrl takes no configuration as an argument, so this one has to be made current
  // before the calls.
  const Engine::MakeCurrent<Engine::Configuration> current{configuration};
  using enum QorvelServicesEnvironment;
  EXPECT_EQ(QorvelServicesUrl(Production), "https://a/");
  EXPECT_EQ(QorvelServicesUrl(Staging), "https://b/");
  EXPECT_EQ(QorvelServicesUrl(Internal), "https://c/");
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Common
