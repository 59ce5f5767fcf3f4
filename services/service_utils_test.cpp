#include "services/service_utils.h"

#include "core/json/json.h"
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

}  // namespace
}  // namespace Qorvel::Qdk::Services::Common
