/*
 * Runs `LegalSystem` with a web client on top of a fake HTTP server. The server returns whatever
 * task lies in `answer` at the time of a request: `Ask` puts a finished one there, while a test of
 * overlapping sign-ins uses one that it completes later. The tests then compare the page's
 * address, the requests and the log.
 */
#include "framework/web/legal_system.h"

#include <gmock/gmock.h>

#include "core/web/engine_web_client.h"
#include "framework/log/qtr_logger.h"
#include "testing/fake_http.h"
#include "testing/stepped_loop.h"

namespace Qtr::Legal {
namespace {

using Engine::HttpResponse;
using Engine::Task;
using Systems::Logging::LogLevel;
using Systems::Logging::QtrLogger;
using testing::HasSubstr;
using testing::IsSupersetOf;
using testing::Pair;

// The order of the members matters: `http` reads `answer`, and `legal` is built from `http`.
class LegalSystemTest : public testing::Test {
 protected:
  LegalSystemTest() {
    QtrLogger::Initialize({});
    legal.Init("3001000", "s3cret");
  }
  ~LegalSystemTest() override { QtrLogger::Terminate(); }

  // Reads the result without running a frame, which works because the answer is already complete
  // when it is requested.
  std::string Ask(HttpResponse given) {
    answer = Task<HttpResponse>::Done(std::move(given));
    return legal.GetAccountDeleteUrl().Result();
  }

  // Spells out the whole address, so a change to its layout in the code fails the tests.
  static std::string PageOf(const std::string& player, const std::string& pin) {
    return "https://portal.example/portal/#/app/50/player/" + player +
           "/request/delete?playerPin=" + pin + "&locale=en_US";
  }

  Testing::SteppedLoop main;
  Task<HttpResponse> answer = Task<HttpResponse>::Done({});
  // Returns `answer` as it is at each request, so a test can replace it between calls.
  const std::shared_ptr<Testing::FakeHttp> http =
      std::make_shared<Testing::FakeHttp>([this](const Engine::HttpRequest&) { return answer; });
  LegalSystem legal{
      {.PinAddress = "https://pins.example/compliance/v1/",
       .Portal = "https://portal.example",
       .AppId = "50"},
      std::make_shared<Qorvel::Core::Net::EngineWebClient>(Qorvel::Core::Net::NetSettings{}, http)};
};

TEST_F(LegalSystemTest, APinIsAskedForOnceAndBelongsToItsPlayer) {
  const HttpResponse pin{.status = 200, .body = R"({"status_code":0,"data":{"pin":"1234"}})"};
  EXPECT_EQ(Ask(pin), PageOf("3001000", "1234"));
  legal.Init("3001000", "s3cret");
  // The response offered here is empty, so the page can only come from the kept PIN; the request
  // count below confirms it.
  EXPECT_EQ(Ask({}), PageOf("3001000", "1234"));
  ASSERT_EQ(http->Requests().size(), 1U);
  const Engine::HttpRequest& request = http->Requests()[0];
  EXPECT_EQ(request.method, "POST");
  EXPECT_EQ(request.url, "https://pins.example/compliance/v1/apps/50/players/3001000/pin");
  EXPECT_THAT(request.headers,
              IsSupersetOf({Pair("app-id", "50"), Pair("authorization", "token s3cret"),
                            Pair("auth-type", "user"), Pair("Content-Type", "application/json")}));
  EXPECT_EQ(request.body, R"({"send_current_if_exists":true})");

  // Another id drops the PIN, so the next call has to send a second request.
  legal.Init("3000101", "s3cret");
  EXPECT_EQ(Ask({.status = 200, .body = R"({"data":{"pin":"5678"}})"}), PageOf("3000101", "5678"));
}

TEST_F(LegalSystemTest, WhoSignsInMeanwhileGetsNobodyElsesPage) {
  Engine::TaskCompletionSource<HttpResponse> later;
  // Still pending, so `GetAccountDeleteUrl` stays suspended after it has sent its request.
  answer = later.Task();
  const auto page = legal.GetAccountDeleteUrl();
  // The player changes between the request and its answer.
  legal.Init("3000101", "s3cret");
  later.SetResult({.status = 200, .body = R"({"status_code":0,"data":{"pin":"1234"}})"});
  main.Frame();
  EXPECT_EQ(page.Result(), "");
  // If the late PIN "1234" had been kept, this call would return a page without asking; status 500
  // shows that it has to ask.
  EXPECT_EQ(Ask({.status = 500}), "");
}

TEST_F(LegalSystemTest, WithoutAPinThereIsNoPageAndTheLogSaysWhy) {
  std::string log;
  // Keeps the last line only, so the reason must be what is logged last, after the line with the
  // request's address.
  const auto listening =
      QtrLogger::Subscribe([&log](LogLevel, const std::string& line) { log = line; });
  struct Case {
    HttpResponse answer;
    const char* reason;
  };
  // The cases go from a failed request and an empty body to a refusal whose token must be masked,
  // incomplete answers and JSON that breaks off.
  for (const auto& [given, reason] :
       {Case{{.status = 500}, "GetQorvelPin failed: "},
        Case{{.status = 200}, "response is null or empty."},
        Case{{.status = 200,
              .body = R"({"status_code":1,"error_data":{"message":"Who? token=s3cret"}})"},
             "GetQorvelPin failed: Who? token=***"},
        Case{{.status = 200, .body = R"({"status_code":1})"}, "Error parsing: "},
        Case{{.status = 200, .body = R"({"status_code":0})"}, "Error parsing: "},
        Case{{.status = 200, .body = R"({"data":{"pin)"}, "Error parsing: "}}) {
    // Without this, a case that logs nothing could pass with the line of the case before.
    log.clear();
    EXPECT_EQ(Ask(given), "") << given.body;
    EXPECT_THAT(log, HasSubstr(reason));
  }
}

}  // namespace
}  // namespace Qtr::Legal
