#include "services/service_utils.h"

#include "services/curl_call.h"
#include "services/services_fixture.h"

namespace Qorvel::Qdk::Services::Common {
namespace {

enum class ShopError { Unknown = -1, Internal = -3, SoldOut = -7 };

class ServiceUtilsTest : public ServicesFixture {
 protected:
  Core::Util::Result<ShopError> StatusOf(std::string body) {
    answer.body = std::move(body);
    return ServiceUtils::CheckIfResponseSuccessful(client->RequestJson({.Uri = "x"}).Result(),
                                                   ShopError::Unknown, ShopError::Internal);
  }
};

TEST_F(ServiceUtilsTest, AStatusInTheBodyTellsOfErrors) {
  EXPECT_TRUE(StatusOf(R"({"status":0})").IsSuccessful());
  EXPECT_TRUE(StatusOf(R"({"status":"0","status_code":0})").IsSuccessful());
  struct Case {
    std::string body;
    ShopError error;
    std::string message;
  };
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
  answer = {.error = "Cannot connect to destination host"};
  EXPECT_EQ(StatusOf("").ErrorValue(), ShopError::Internal);
}

TEST_F(ServiceUtilsTest, AnErrorInTheHeadersCountsEvenWhenAllElseLooksWell) {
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
  EXPECT_EQ(check({.status = 200, .headers = {{"ERROR-CATEGORY", "shut"}}}).ErrorInfo()->Message(),
            "Error unrecognized: shut|");
  EXPECT_EQ(check({.status = 500, .error = "HTTP/1.1 500"}).ErrorInfo()->Message(),
            "Error occurred, but no error headers were provided.");
}

TEST_F(ServiceUtilsTest, ACommandLineCanBeTriedButShowsNoSecrets) {
  const auto request =
      web_client->CreateRequest(Core::Net::WebMethod::Put, "https://a.b/?token=s3cret",
                                R"({"secret":"s3cret","name":"it's"})");
  request->Headers() = {{"Authorization", "token s3cret"}, {"app-id", "5"}};
  EXPECT_EQ(CurlCall(*request),
            R"(curl -i -X PUT -H 'Authorization: ***' -H 'app-id: 5' )"
            R"(-d '{"secret":"***","name":"it'\''s"}' 'https://a.b/?token=***')");
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Common
