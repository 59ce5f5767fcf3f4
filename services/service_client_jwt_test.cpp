#include "services/service_client_jwt.h"

#include "engine/storage/configuration.h"
#include "services/services_fixture.h"

namespace Qorvel::Qdk::Services::Common {
namespace {

class ServiceClientJwtTest : public ServicesFixture {
 protected:
  Engine::Configuration configuration{"services.external-address = https://outside.example/"};
  const Engine::MakeCurrent<Engine::Configuration> current{configuration};
};

constexpr auto ExpiresAt1 = "JWT.s3cret.eyJleHAiOjF9.s3cret";  // {"exp":1}

TEST_F(ServiceClientJwtTest, AWebTokenSignsIn) {
  answer.body = R"({"playerId":3001000})";
  const auto session = SetSessionFromJwt(client, ExpiresAt1).Result().SuccessValue();
  EXPECT_EQ(LastRequest().url, "https://outside.example/session");
  EXPECT_EQ(LastHeaders()["Authorization"], ExpiresAt1);
  EXPECT_EQ(session->PlayerId, Pid(3001000));
  EXPECT_EQ(session->Expires, Engine::UtcTime{std::chrono::seconds{1}});
  EXPECT_EQ(client->Session(), session);
}

TEST_F(ServiceClientJwtTest, ATokenThatIsNoneIsRefused) {
  for (const auto& jwt : {"", "JWT.", "JWT.a", "JWT.a.", "JWT.a.b", "JWT.a.****.c",
                          "jwt.a.eyJleHAiOjF9.c", "JWT.a.eyJleHAiOiIxIn0=.c"}) {
    const auto refused = SessionFromJwt(client, jwt).Result();
    EXPECT_EQ(refused.ErrorValue(), ServiceClientJwtError::Invalid) << jwt;
    EXPECT_EQ(refused.ErrorInfo()->Message(), "Invalid JWT");
  }
  EXPECT_TRUE(http->Requests().empty());
}

TEST_F(ServiceClientJwtTest, SaysWhyThereIsNoPlayer) {
  EXPECT_EQ(SessionFromJwt(client, ExpiresAt1).Result().ErrorInfo()->Message(),
            "Invalid Player ID");
  answer = {.status = 401, .headers = {{"Error-Message", "Who?"}}, .error = "HTTP/1.1 401"};
  EXPECT_EQ(SessionFromJwt(client, ExpiresAt1).Result().ErrorInfo()->Message(), "Who?");
  EXPECT_EQ(SessionFromJwt(client, ExpiresAt1, Pid(7)).Result().SuccessValue()->Qid, Qid(7));
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Common
