/*
 * Tests the address builder and the web service against a fake HTTP layer. The fixture connects a
 * real service and web client to it, and a test sets `answer` before it sends something. Most
 * checks go through `Send` or the typed `Get` and `Post`, so they cover the way from the created
 * request to the response or record.
 */
#include "framework/web/web_service.h"

#include <gmock/gmock.h>

#include "core/web/engine_web_client.h"
#include "testing/fake_http.h"
#include "testing/stepped_loop.h"

namespace Qtr::Web {
namespace {

using namespace std::chrono_literals;
using Engine::HttpResponse;
using Engine::Task;
using Qorvel::Core::Net::NetSettings;
using testing::Contains;
using testing::Key;
using testing::Not;

// Slashes at the end go away, also in front of the parameters. The value "1 &" is encoded as
// "1+%26", and the "a" from the list is dropped because the first one stays.
TEST(WebUrlBuilder, PutsParametersBehindTheAddress) {
  EXPECT_EQ(WebUrlBuilder("https://a.b/c//").Build(), "https://a.b/c");
  EXPECT_EQ(WebUrlBuilder("https://a.b/")
                .AddParameter("a", "1 &")
                .AddParameterList({{"a", "2"}, {"b", "2"}})
                .Build(),
            "https://a.b?a=1+%26&b=2");
  EXPECT_THROW(WebUrlBuilder("").AddParameter("a", "1").AddParameter("a", "2"),
               std::invalid_argument);
}

class WebServiceTest : public testing::Test {
 protected:
  WebServiceResponse Send() {
    return service.SendRequestAsync(service.CreateRequest(WebMethod::Get, "path")).Result();
  }

  Testing::SteppedLoop main;
  // The fake reads this field at the time of each request, so a test can replace it between two
  // requests.
  Task<HttpResponse> answer = Task<HttpResponse>::Done({.status = 200});
  const std::shared_ptr<Testing::FakeHttp> http =
      std::make_shared<Testing::FakeHttp>([this](const Engine::HttpRequest&) { return answer; });
  WebService service{{.BaseUrl = "https://game.example", .Version = "317", .ClientId = "3"},
                     std::make_shared<Qorvel::Core::Net::EngineWebClient>(
                         NetSettings{.DefaultTimeoutTimeSpan = 0s}, http)};
};

TEST_F(WebServiceTest, RequestsSayWhoAsks) {
  // An empty path stands for the base address itself.
  const auto before = service.CreateRequest(WebMethod::Get, "");
  EXPECT_EQ(before->Url(), "https://game.example");
  EXPECT_EQ(before->Headers().at("Content-Type"), "application/json");
  EXPECT_EQ(before->Headers().at("GL-Client-Version"), "317");
  EXPECT_EQ(before->Headers().at("GL-Client-Device-Type"), "3");
  EXPECT_THAT(before->Headers(), Not(Contains(Key("Authorization"))));

  service.Update("12", "s3cret");
  const auto after = service.CreateRequest(WebMethod::Post, "boosters", {{"a", "b"}}, "{}");
  EXPECT_EQ(after->Url(), "https://game.example/boosters?a=b");
  EXPECT_EQ(after->Headers().at("Authorization"), "Bearer s3cret");
  // The form keeps its own content type, though the service adds the JSON one to requests that
  // have none.
  const auto form = service.CreateFormRequest("x", {{"c", "d"}}, {{{"a", "b"}}});
  EXPECT_EQ(form->Url(), "https://game.example/x?c=d");
  EXPECT_EQ(form->Bytes(), "a=b");
  EXPECT_EQ(form->Headers().at("Content-Type"), "application/x-www-form-urlencoded");

  // The token has been set above, so its absence here shows that it is held back from other
  // servers.
  const auto outside = service.CreateExternalServiceRequest("https://logs.example/", "{}");
  EXPECT_EQ(outside->Url(), "https://logs.example");
  EXPECT_THAT(outside->Headers(), Not(Contains(Key("Authorization"))));
}

TEST_F(WebServiceTest, AnswersComeWithTheirStatusAndBody) {
  struct Case {
    HttpResponse answer;
    bool is_success;
  };
  // Status 201 is no success here, although its body arrives. The empty body of the first case is
  // still a body, not a missing one.
  for (const auto& [given, is_success] :
       {Case{{.status = 200, .body = ""}, true}, Case{{.status = 201, .body = "made"}, false},
        Case{{.status = 401, .body = "who?"}, false}}) {
    answer = Task<HttpResponse>::Done(given);
    const auto response = Send();
    EXPECT_EQ(response.HttpStatus, given.status);
    EXPECT_EQ(response.RawResponse, given.body);
    EXPECT_EQ(response.IsSuccess, is_success);
    EXPECT_EQ(response.ErrorMessage, std::nullopt);
  }
  answer = Task<HttpResponse>::Cancelled();
  EXPECT_EQ(Send().ErrorMessage, "error_web_no_response");
  // This has to come last: from here on the client creates no requests, and `SendRequestAsync`
  // gets null.
  service.WebClient()->Dispose();
  EXPECT_EQ(Send().ErrorMessage, "WebRequest should not be null.");
}

struct Ticket {
  int Number = 0;

  static void Members(auto& r, auto&& member) { member("n", r.Number); }
};

// Covers both directions: the sent record becomes the JSON body, and the answer is read into a
// record of its own.
TEST_F(WebServiceTest, ARecordIsAskedForWithAnother) {
  answer = Task<HttpResponse>::Done({.status = 200, .body = R"({"n":5})"});
  EXPECT_EQ(service.Post<Ticket>("ticket", Ticket{3}).Result().SuccessValue().Number, 5);
  EXPECT_EQ(http->Requests().back().method, "POST");
  EXPECT_EQ(http->Requests().back().url, "https://game.example/ticket");
  EXPECT_EQ(http->Requests().back().body, R"({"n":3})");

  const auto fail = [this](HttpResponse given) {
    answer = Task<HttpResponse>::Done(std::move(given));
    return service.Get<Ticket>("ticket").Result().ErrorValue();
  };
  // The body would be a valid ticket, but it is parsed for status 200 alone, so the status becomes
  // the error.
  EXPECT_EQ(fail({.status = 404, .body = R"({"n":5})"}), 404);
  // Broken or empty JSON under status 200 leaves no record, and the error value is then 200
  // itself.
  EXPECT_EQ(fail({.status = 200, .body = R"({"n":)"}), 200);
  EXPECT_EQ(fail({.status = 200, .body = ""}), 200);
  // An error code in the answer wins over the record next to it.
  EXPECT_EQ(fail({.status = 200, .body = R"({"error":7,"n":5})"}), 7);
  // Without an answer there is no status either, which gives 0.
  EXPECT_EQ(fail({.error = "no way there"}), 0);
}

// The same player logging in again still gets the ticket. With "8", the user id differs from the
// one noted when the request began, and the task is cancelled.
TEST_F(WebServiceTest, NobodyHearsWhatAnotherPlayerHasAskedFor) {
  for (const char* next_player : {"7", "8"}) {
    service.Update("7", "s3cret");
    const Engine::TaskCompletionSource<HttpResponse> source;
    answer = source.Task();
    // The answer is still open here, so the player changes while the request is under way.
    const auto ticket = service.Get<Ticket>("ticket");
    service.Update(next_player, "s3cret");
    source.SetResult({.status = 200, .body = R"({"n":5})"});
    // Gives the waiting coroutine time to go on after the answer has been set.
    main.Run(0.1s);
    EXPECT_EQ(ticket.IsDone(), next_player == std::string("7"));
  }
}

TEST_F(WebServiceTest, ALateAnswerIsATimeout) {
  // This error text has to come out as a timeout, not as a missing response.
  answer = Task<HttpResponse>::Done({.error = "Request timeout"});
  EXPECT_TRUE(Send().IsTimeout);
  EXPECT_EQ(Send().ErrorMessage, "error_web_timeout");
}

}  // namespace
}  // namespace Qtr::Web
