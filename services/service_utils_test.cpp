/*
 * Sends made-up answers through a client into the error readers of ServiceUtils and checks which
 * ShopError and message come out. The helpers set the fixture's `answer` first and then send, so
 * the readers get a result as the client builds it. The last two tests send nothing: they create
 * requests and check that the texts made for logs and command lines mask the secrets.
 */
#include "services/service_utils.h"

#include "core/json/json.h"
#include "services/curl_call.h"
#include "services/sanitized_loggable_data.h"
#include "services/services_fixture.h"

namespace Qorvel::Qdk::Services::Common {
namespace {

// The values have to be negative, as a code from a body is made negative before it is looked up.
// That way 7 and -7 both mean SoldOut.
enum class ShopError { Unknown = -1, Internal = -3, SoldOut = -7 };

class ServiceUtilsTest : public ServicesFixture {
 protected:
  // Replaces only the body, so a status or an error text that a test has put into `answer` stays
  // in force.
  Core::Util::Result<ShopError> StatusOf(std::string body) {
    answer.body = std::move(body);
    return ServiceUtils::CheckIfResponseSuccessful(client->RequestJson({.Uri = "x"}).Result(),
                                                   ShopError::Unknown, ShopError::Internal);
  }
};

TEST_F(ServiceUtilsTest, AStatusInTheBodyTellsOfErrors) {
  EXPECT_TRUE(StatusOf(R"({"status":0})").IsSuccessful());
  // A status that is text and no number is passed over, and status_code is read in its place.
  EXPECT_TRUE(StatusOf(R"({"status":"0","status_code":0})").IsSuccessful());
  struct Case {
    std::string body;
    ShopError error;
    std::string message;
  };
  // Code 5 has no name in ShopError, so it ends up as -5 in the message of Unknown. A status of 1
  // without an error object makes GetErrorInfo throw, which is reported as Internal.
  for (const auto& [body, error, message] : {
           Case{R"({"status":"0"})", ShopError::Internal,
                "Unable to parse status/status_code from response data."},
           Case{R"({"status":1,"error":{"code":7,"message":"m"}})", ShopError::SoldOut, "m"},
           Case{R"({"status":1,"error_data":{"code":-7,"message":"m"}})", ShopError::SoldOut, "m"},
           Case{R"({"status":1,"error":{"code":5,"message":"m"}})", ShopError::Unknown,
                "[Unknown Error Code: -5] m"},
           Case{R"({"status":1})", ShopError::Internal, "Unable to parse error info"},
       }) {
    const auto status = StatusOf(body);
    EXPECT_EQ(status.ErrorValue(), error) << body;
    EXPECT_EQ(status.ErrorInfo()->Message(), message);
  }
  // The request itself fails here, so the result is Internal before a status is looked for in the
  // body.
  answer = {.error = "Cannot connect to destination host"};
  EXPECT_EQ(StatusOf("").ErrorValue(), ShopError::Internal);
}

TEST_F(ServiceUtilsTest, AnErrorInTheHeadersCountsEvenWhenAllElseLooksWell) {
  // The order counts: a text with "sold.out" in it contains "sold" as well, so the first entry
  // wins.
  const std::vector<std::pair<std::string, ShopError>> errors{{"sold", ShopError::SoldOut},
                                                              {"sold.out", ShopError::Internal}};
  const auto check = [&](Engine::HttpResponse response) {
    answer = std::move(response);
    return ServiceUtils::CheckErrorHeaders<ShopError>(client->RequestString({.Uri = "x"}).Result(),
                                                      errors, ShopError::Unknown,
                                                      ShopError::Internal);
  };
  EXPECT_EQ(check({.status = 200, .body = "b"}).SuccessValue(), "b");
  EXPECT_EQ(check({.status = 200, .headers = {{"ERROR-MESSAGE", "sold.out"}}}).ErrorValue(),
            ShopError::SoldOut);
  // Category and message are joined by a bar before the search, so an empty message leaves the bar
  // at the end.
  EXPECT_EQ(check({.status = 200, .headers = {{"ERROR-CATEGORY", "shut"}}}).ErrorInfo()->Message(),
            "Error unrecognized: shut|");
  EXPECT_EQ(check({.status = 500, .error = "HTTP/1.1 500"}).ErrorInfo()->Message(),
            "Error occurred, but no error headers were provided.");
}

TEST_F(ServiceUtilsTest, OnlyAFailureIsReadFromItsHeaders) {
  const std::vector<std::pair<std::string, ShopError>> errors{{"sold", ShopError::SoldOut}};
  const auto extract = [&](Engine::HttpResponse response) {
    answer = std::move(response);
    return ServiceUtils::ExtractResponse<ShopError>(
        client->RequestString({.Uri = "x"}).Result(), errors, ShopError::Unknown,
        ShopError::Internal, [](const std::string& text) -> Core::Util::Result<int, ShopError> {
          // Throws on "seven". ExtractResponse catches that and reports the unknown error.
          return std::stoi(text);
        });
  };
  // The header names an error, but the request has succeeded, so the body is parsed and the header
  // is left alone.
  EXPECT_EQ(
      extract({.status = 200, .headers = {{"ERROR-MESSAGE", "sold"}}, .body = "7"}).SuccessValue(),
      7);
  struct Case {
    Engine::HttpResponse response;
    ShopError error;
    std::string message;
  };
  const std::string refused = "HTTP/1.1 400";
  // The message of a failure is that of the header, so a match in the category alone gives SoldOut
  // with an empty message. With neither header the joined text is just "|", and the message of the
  // web error is used.
  for (const auto& [response, error, message] : {
           Case{{.status = 200, .body = "seven"}, ShopError::Unknown, "Unexpected response."},
           Case{{.status = 400, .headers = {{"ERROR-CATEGORY", "sold"}}, .error = refused},
                ShopError::SoldOut,
                ""},
           Case{{.status = 400, .headers = {{"ERROR-MESSAGE", "shut"}}, .error = refused},
                ShopError::Unknown,
                "shut"},
           Case{{.status = 400, .error = refused}, ShopError::Internal, "Web request error."},
       }) {
    const auto failed = extract(response);
    EXPECT_EQ(failed.ErrorValue(), error) << message;
    EXPECT_EQ(failed.ErrorInfo()->Message(), message);
  }
  // The host was never reached, so there are no headers to tell more and the error is Internal.
  EXPECT_EQ(extract({.error = "Cannot connect to destination host"}).ErrorValue(),
            ShopError::Internal);
}

TEST_F(ServiceUtilsTest, WhatIsLoggedOfARequestHoldsNoSecrets) {
  const auto request = web_client->CreateRequest(
      Core::Net::WebMethod::Put, "https://a.b/",
      R"({"logins":[{"secret":"s3cret","id":"1"}],"sso_token":"s3cret"})");
  request->Headers() = {{"Authorization", "token s3cret"}, {"app-id", "5"}};
  // The secret in the list shows that masking reaches into nested values. The ids beside it stay
  // readable.
  EXPECT_EQ(Core::JsonUtil::Json::Serialize(SanitizedLoggableData::Of(*request)),
            R"({"Url":"https://a.b/","Method":"PUT","Headers":{"Authorization":"[Redacted]",)"
            R"("app-id":"5"},"Body":{"logins":[{"secret":"[Redacted]","id":"1"}],)"
            R"("sso_token":"[Redacted]"}})");
  EXPECT_EQ(Core::JsonUtil::Json::Serialize(SanitizedLoggableData::Of(
                Core::Net::BasicWebResponse(200, R"({"token":"s3cret"})", {}))),
            R"({"Status":200,"Headers":{},"Body":{"token":"[Redacted]"}})");
}

TEST_F(ServiceUtilsTest, ACommandLineCanBeTriedButShowsNoSecrets) {
  const auto request =
      web_client->CreateRequest(Core::Net::WebMethod::Put, "https://a.b/?token=s3cret",
                                R"({"secret":"s3cret","name":"it's"})");
  request->Headers() = {{"Authorization", "token s3cret"}, {"app-id", "5"}};
  // A shell allows no quote inside single quotes, so the text is closed, an escaped quote added
  // and the text opened again: it's becomes it'\''s. The secrets in the header, the body and the
  // query are masked.
  EXPECT_EQ(CurlCall(*request),
            R"(curl -i -X PUT -H 'Authorization:***' -H 'app-id:5' )"
            R"(-d '{"secret":"***","name":"it'\''s"}' 'https://a.b/?token=***')");
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Common
