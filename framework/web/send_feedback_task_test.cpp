/*
 * Sends feedback through the web service and its client to a fake HTTP server that picks its
 * answer by address. A test fills `answers`, and changes `data` if needed, before it calls `Send`,
 * which runs the task and lists the requests made. The uploads aren't part of the task's result,
 * so the tests judge them by those requests and by the log.
 */
#include "framework/web/send_feedback_task.h"

#include <gmock/gmock.h>

#include "core/web/engine_web_client.h"
#include "framework/log/qtr_logger.h"
#include "testing/fake_http.h"
#include "testing/stepped_loop.h"

namespace Qtr::Feedback {
namespace {

using Engine::HttpResponse;
using Engine::Task;
using Systems::Logging::QtrLogger;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::Pair;
using testing::StartsWith;

class SendFeedbackTaskTest : public testing::Test {
 protected:
  SendFeedbackTaskTest() { QtrLogger::Initialize({}); }
  ~SendFeedbackTaskTest() override { QtrLogger::Terminate(); }

  /// Says where each request went.
  std::vector<std::string> Send() {
    // Local to this call, so each `Send` starts with a new service, while `http` and its list of
    // requests last for the whole test.
    Web::WebService service({.BaseUrl = "https://game.example", .WebToken = "s3cret"},
                            std::make_shared<Qorvel::Core::Net::EngineWebClient>(
                                Qorvel::Core::Net::NetSettings(), http));
    const auto sending = SendFeedbackTask::Execute(service, data);
    // `Execute` may be done before the uploads are; the ten frames leave time for them too.
    for (int frame = 0; frame < 10; ++frame) main.Frame();
    EXPECT_TRUE(sending.IsDone());
    std::vector<std::string> urls;
    // Lists every request since the start of the test, including those of earlier calls.
    for (const auto& request : http->Requests()) urls.push_back(request.method + ' ' + request.url);
    return urls;
  }

  Testing::SteppedLoop main;
  std::map<std::string, HttpResponse> answers;
  const std::shared_ptr<Testing::FakeHttp> http =
      std::make_shared<Testing::FakeHttp>([this](const Engine::HttpRequest& request) {
        // An address without an entry gets a default response, because `operator[]` creates one.
        return Task<HttpResponse>::Done(answers[request.url]);
      });
  FeedbackData data{.GameVersion = "1.4",
                    .GameBuildNumber = "317",
                    .Email = "ann@example.com",
                    .Category = 1,
                    .Message = "Help!",
                    .ScreenWidth = 1080,
                    .ScreenHeight = 1920,
                    .DeviceModel = "M1",
                    .OsVersion = "14",
                    .ConnectionType = "WiFi",
                    .ScreenshotData = "picture"};
};

constexpr auto FeedbackUrl = "https://game.example/feedback";

TEST_F(SendFeedbackTaskTest, SendsTheFeedbackThenTheLogAndTheScreenshot) {
  answers[FeedbackUrl] = {
      .status = 200,
      .body = R"({"error":0,"log_upload_url":"https://files.example/log?Signature=abc\u0026x=def",)"
              R"("ss_upload_url":"https://files.example/picture?Signature=ghi"})"};
  // 201 here and 204 below are both successes, so each file is sent once.
  answers["https://files.example/log?Signature=abc&x=def"] = {.status = 201};
  answers["https://files.example/picture?Signature=ghi"] = {.status = 204};
  // Checks the order as well: the log's upload ends before the screenshot's begins.
  EXPECT_THAT(Send(), ElementsAre("POST https://game.example/feedback",
                                  "PUT https://files.example/log?Signature=abc&x=def",
                                  "PUT https://files.example/picture?Signature=ghi"));

  const auto& [feedback, log, picture] =
      std::tie(http->Requests()[0], http->Requests()[1], http->Requests()[2]);
  EXPECT_EQ(feedback.body,
            R"({"email":"ann@example.com","category":1,"message":"Help!","ss_available":true,)"
            R"("screen_width":1080,"screen_height":1920,"phone_model":"M1","os_version":"14",)"
            R"("connection_type":"WiFi"})");
  // The complete list of headers, which shows that the game's web token doesn't go to the file
  // server.
  EXPECT_THAT(log.headers, ElementsAre(Pair("Content-Type", "text/plain; charset=utf-8")));
  // Compares only the beginning, which is built from the version, the build number and the
  // message; the log's own lines follow it.
  EXPECT_THAT(
      log.body,
      StartsWith(
          "\n\nDevice Name:  -  - \nSystem Version: \nApp Version: v1.4(317)\nHelp!\n\n\n2026"));
  EXPECT_THAT(picture.headers, ElementsAre(Pair("Content-Type", "image/jpeg")));
  EXPECT_EQ(picture.body, "picture");

  // "ann@" comes from the request's body, the other three from the signed addresses in the answer.
  // Both bodies are logged, so their absence shows that `ForLog` has removed them.
  EXPECT_THAT(QtrLogger::ReadLogs().value(),
              AllOf(HasSubstr("Screenshot uploaded successfully."), Not(HasSubstr("ann@")),
                    Not(HasSubstr("abc")), Not(HasSubstr("def")), Not(HasSubstr("ghi"))));
}

TEST_F(SendFeedbackTaskTest, TriesUploadsThreeTimesAndOnlyToTheWeb) {
  data.IsAnonymous = true;
  answers["https://game.example/feedback/anonymous"] = {
      .status = 200,
      .body =
          R"({"log_upload_url":"https://files.example/log","ss_upload_url":"file:///etc/hosts"})"};
  // The first status above the accepted range, so all three attempts are used up.
  answers["https://files.example/log"] = {.status = 300};
  // The screenshot's `file:` address never appears, because it is turned down before a request is
  // made.
  EXPECT_THAT(Send(), ElementsAre("POST https://game.example/feedback/anonymous",
                                  "PUT https://files.example/log", "PUT https://files.example/log",
                                  "PUT https://files.example/log"));
  EXPECT_THAT(http->Requests()[0].body, HasSubstr(R"("ss_available":false)"));
  EXPECT_THAT(http->Requests()[0].headers, Not(Contains(Pair("Authorization", testing::_))))
      << "the last player's token";
  EXPECT_THAT(QtrLogger::ReadLogs().value(), HasSubstr("Not a web address"));
}

TEST_F(SendFeedbackTaskTest, LogsWhatTheServerRefuses) {
  // Pairs an answer with a text that the log must then contain. "<html>" passes as accepted, being
  // status 200 with a body, and fails only when the upload addresses are read from it. The answers
  // with status 400 also show what `ForLog` replaces and what it leaves.
  for (const auto& [answer, line] : {
           std::pair(HttpResponse{.status = 200}, "Invalid Response"),
           {{.status = 200, .body = "<html>"}, "| ERROR | [SendFeedbackTask]::Execute "},
           {{.status = 400, .body = "ann@example.com?"}, "Execute >> ***\n"},
           {{.status = 400, .body = R"({"log_upload_url":"https:\/\/files.example\/s3cret\/log"})"},
            R"("https:\/\/files.example/***"})"},
           {{.status = 400, .body = R"("http://files.example:81/up/s3cret?a=b" or "x")"},
            R"("http://files.example:81/***" or "x")"},
           {{.status = 400, .body = R"({"token":"s3cret"})"}, R"(>> {"token":"***"})"},
           {{.status = 400, .body = "http://files.example"}, ">> http://files.example\n"},
           {{.status = 400}, "Invalid Email."},
           {{.status = 401}, "Web Token Authentication Error."},
           {{.status = 500}, "Internal Server Error."},
           {{.error = "Request timeout"}, "WebRequest timeout."},
       }) {
    // Restarts the log, so that a line from an earlier case can't satisfy this one.
    QtrLogger::Terminate();
    QtrLogger::Initialize({});
    answers[FeedbackUrl] = answer;
    Send();
    EXPECT_THAT(QtrLogger::ReadLogs().value(), HasSubstr(line));
  }
  // One request for each of the eleven cases: no upload follows, not even for the refused answer
  // that contains an upload address.
  EXPECT_EQ(http->Requests().size(), 11u);
}

}  // namespace
}  // namespace Qtr::Feedback
