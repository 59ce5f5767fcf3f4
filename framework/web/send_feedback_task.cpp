/*
 * Sends a player's feedback to the game's web API, then uploads the log and the screenshot to the
 * addresses in the answer. `Execute` reports only whether the feedback was accepted: the uploads
 * run on without being awaited, and their failures end up in the log. They therefore own their
 * client, data and answer. Request and answer bodies pass through `ForLog` before they are logged,
 * because they can contain e-mail addresses and upload addresses.
 */
#include "framework/web/send_feedback_task.h"

#include <functional>
#include <re2/re2.h>
#include <typeinfo>
#include <utility>

#include "core/json/record_json.h"
#include "core/logging/secrets.h"
#include "core/text/text.h"
#include "core/text/type_name.h"
#include "core/text/uri_utils.h"
#include "framework/log/qtr_logger.h"

namespace Qtr::Feedback {

// The keys repeat the names in `Members`, so a member renamed there has to be renamed here as
// well.
std::map<std::string, std::string> FeedbackData::BuildRequestParams() const {
  using Qorvel::Core::ToText;
  return {{"email", Email},
          {"category", ToText(Category)},
          {"message", Message},
          {"screen_width", ToText(ScreenWidth)},
          {"screen_height", ToText(ScreenHeight)},
          {"phone_model", DeviceModel},
          {"os_version", OsVersion},
          {"connection_type", ConnectionType}};
}

}  // namespace Qtr::Feedback

namespace Qtr::Feedback::SendFeedbackTask {

using namespace std::chrono_literals;
using Engine::Task;
using Qorvel::FromJson;
using Qorvel::ToJson;
using Qorvel::Core::Net::WebClientBase;
using Qorvel::Core::Net::WebMethod;
using Systems::Logging::QtrLogger;

namespace {

// Counts all attempts, including the first: a file is sent three times at most.
constexpr int MaxRetries = 3;
constexpr Engine::Seconds UploadTime = 60s;

/// Where to send the log and the screenshot. A file without an address isn't wanted.
struct UploadAddresses {
  std::string Log;
  std::string Screenshot;

  static void Members(auto& r, auto&& member) {
    member("log_upload_url", r.Log);
    member("ss_upload_url", r.Screenshot);
  }
};

/// Removes e-mail addresses from a text for the log, and everything after the host from web
/// addresses: whoever knows the address of an upload can replace what was sent there.
std::string ForLog(std::string text) {
  static const RE2 email(R"([^\s"@]+@[^\s"@]+)", RE2::Latin1);
  static const RE2 path(R"((?i)(https?:(?:\\?/){2}[^\s"/\\?#]+)[/\\?#][^\s"]*)", RE2::Latin1);
  RE2::GlobalReplace(&text, email, "***");
  RE2::GlobalReplace(&text, path, "\\1/***");
  return Qorvel::Core::Net::MaskSecrets(text);
}

// Makes a single attempt. The parameters are values because a coroutine that took references could
// outlive what they refer to.
Task<bool> UploadFile(std::shared_ptr<WebClientBase> client, std::string url,
                      std::string content_type, std::string bytes) {
  if (!Qorvel::Core::Util::UriUtils::IsWebAddress(url)) {
    QtrLogger::Error("[SendFeedbackTask]::UploadLogs Not a web address");
    co_return false;
  }
  const auto request = client->CreateRequest(WebMethod::Put, std::move(url), std::move(bytes));
  if (!request) co_return false;
  request->Headers()["Content-Type"] = std::move(content_type);
  request->SetTimeoutTimeSpan(UploadTime);
  const auto result = co_await request->Send();
  // No response at all is logged here with its cause; a response with an unwanted status only
  // makes the result false.
  if (!result.Response()) {
    const auto& sent = *request;
    QtrLogger::Error("[SendFeedbackTask]::UploadLogs HttpTimeoutError " +
                     ForLog(result.ErrorInfo()->Message()) + " | " +
                     Qorvel::Core::ShortName(typeid(sent)));
    co_return false;
  }
  const int status = result.Response()->Status();
  // 201 and 204 count as success, 300 doesn't.
  co_return result.IsSuccessful() && status >= 200 && status < 300;
}

/// `name` is used in the log.
Task<> Upload(std::shared_ptr<WebClientBase> client, std::string name, std::string url,
              std::string content_type, std::function<std::string()> make_bytes) {
  if (url.empty()) co_return;
  for (int attempt = 0; attempt < MaxRetries; ++attempt) {
    // The bytes are made anew for each attempt, since the request before has consumed its own. The
    // next attempt follows at once, without a pause.
    if (co_await UploadFile(client, url, content_type, make_bytes())) {
      QtrLogger::Info("[SendFeedbackTask]::Execute " + name + " uploaded successfully.");
      co_return;
    }
    QtrLogger::Info("[SendFeedbackTask]::Execute " + name + " failed to upload.");
  }
}

/// Logs the server's answer. False when there is nothing more to send.
bool IsAccepted(const Web::WebServiceResponse& answer) {
  // Comes first, since a timeout has no status worth judging.
  if (answer.IsTimeout) {
    QtrLogger::Info("[SendFeedbackTask]::Execute WebRequest timeout.");
    return false;
  }
  const std::string body = answer.RawResponse.value_or("");
  // Logged before the status is judged, so that the explanation of a refusal is kept too.
  if (!body.empty()) QtrLogger::Info("[SendFeedbackTask]::Execute >> " + ForLog(body));
  switch (answer.HttpStatus) {
    case 200:
      // `Execute` reads the upload addresses from the body, so 200 with an empty one is treated as
      // a refusal.
      if (!body.empty()) return true;
      QtrLogger::Error("[SendFeedbackTask]::Execute Invalid Response: ");
      break;
    case 400:
      QtrLogger::Error("[SendFeedbackTask]::Execute Invalid Email.");
      break;
    case 401:
      QtrLogger::Error("[SendFeedbackTask]::Execute Web Token Authentication Error.");
      break;
    case 500:
      QtrLogger::Error("[SendFeedbackTask]::Execute Internal Server Error.");
      break;
  }
  return false;
}

// Nothing awaits this task, so exceptions are caught and logged here. The lambdas may refer to
// `data` because it lives in this coroutine, which waits for each upload to end.
Task<> UploadFiles(std::shared_ptr<WebClientBase> client, FeedbackData data, std::string response) {
  try {
    // Without a readable record both addresses stay empty, and `Upload` skips them.
    const auto addresses = FromJson<UploadAddresses>(response).value_or(UploadAddresses());
    co_await Upload(client, "Log file", addresses.Log, "text/plain; charset=utf-8", [&data] {
      return QtrLogger::GenerateLogsData({.UserMessage = data.Message,
                                          .BuildVersion = data.GameVersion,
                                          .BuildNumber = data.GameBuildNumber});
    });
    if (!data.ScreenshotData) co_return;
    co_await Upload(client, "Screenshot", addresses.Screenshot, "image/jpeg",
                    [&data] { return *data.ScreenshotData; });
  } catch (const std::exception& error) {
    QtrLogger::Error(std::string("[SendFeedbackTask]::Execute ") + error.what());
  }
}

}  // namespace

Task<bool> Execute(Web::WebService& web_service, FeedbackData data) {
  // The uploads get this shared pointer instead of `web_service`, which the caller has to keep
  // alive only until `Execute` has ended.
  const auto client = web_service.WebClient();
  const std::string body = ToJson(data);
  QtrLogger::Info("[SendFeedbackTask]::Execute Sending request: " + ForLog(body));
  const auto request = web_service.CreateRequest(
      WebMethod::Post, data.IsAnonymous ? "feedback/anonymous" : "feedback", {}, body);
  // The last player may have left a token.
  if (data.IsAnonymous && request) request->Headers().erase("Authorization");
  const auto answer = co_await web_service.SendRequestAsync(request);
  if (!IsAccepted(answer)) co_return false;
  // Started and left to run. `RawResponse` has a value here, because `IsAccepted` demands a body
  // that isn't empty.
  UploadFiles(client, std::move(data), *answer.RawResponse);
  co_return true;
}

}  // namespace Qtr::Feedback::SendFeedbackTask
