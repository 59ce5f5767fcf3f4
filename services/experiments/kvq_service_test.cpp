/*
 * Checks the client of the experiment service against prepared answers. Each test sets `answer`,
 * calls the service and waits for the result. Two tests also compare the body that was sent,
 * letter for letter, so the order of its members counts as well.
 */
#include "services/experiments/kvq_service.h"

#include "services/services_fixture.h"

namespace Qorvel::Qdk::Services::KVQ {
namespace {

using Common::Qid;

// A player is signed in before each test, so requests need no user in their options.
class KVQServiceTest : public ServicesFixture {
 protected:
  KVQServiceTest() { client->SetSession(Player(3001000)); }

  // Works only for answers that fail the whole request, as it reads the error without looking for
  // success.
  KVQServiceError ErrorOf(Engine::HttpResponse response) {
    answer = std::move(response);
    return service.Assignments({"x"}).Result().ErrorValue();
  }

  const KVQService service{client, phone};
};

// The answer mixes a good element, a bare 5, a known error and an unknown code. Three results are
// left because the 5 is passed over. "c" is among them although nobody asked for it: the answer
// decides what the map holds.
TEST_F(KVQServiceTest, TellsWhichVariantThePlayerSees) {
  answer.body =
      R"({"data":[{"experiment":"a","variant":"v","eventPayload":"p","variables":{"on":"True","n":1}},5,)"
      R"({"experiment":"b","error":{"code":"VARIANT_NOT_FOUND","message":"m"}},)"
      R"({"experiment":"c","error":{"code":"NO_SUCH_CODE","message":"m"}}]})";
  const auto result = service.Assignments({"a", "", "b"}).Result().SuccessValue();
  EXPECT_EQ(LastRequest().url, "https://services.example/optimize/v3/assignments");
  // The empty name is gone, and the missing attributes are sent as null.
  EXPECT_EQ(LastRequest().body,
            R"({"appId":"5000001","clientId":3,"debug":false,"qid":"3001000",)"
            R"("assignments":[{"experiment":"a"},{"experiment":"b"}],"environment":"production",)"
            R"("includeGamewideExperiments":false,"attributes":null})");
  ASSERT_EQ(result.size(), 3);
  EXPECT_EQ(result.at("a").SuccessValue().Variant, "v");
  // "n" is a number, so it isn't among the variables.
  EXPECT_THAT(result.at("a").SuccessValue().Variables,
              testing::ElementsAre(testing::Pair("on", "True")));
  EXPECT_EQ(result.at("b").ErrorValue(), AssignmentError::VariantNotFound);
  EXPECT_EQ(result.at("c").ErrorInfo()->Message(), "Exception parsing error code.");
}

// Event errors come as a bare code. The answer names "b" without an event for it, which shows that
// results aren't matched with what was sent.
TEST_F(KVQServiceTest, ReportsWhatThePlayerDid) {
  answer.body = R"({"data":[{"experiment":"a","success":true},)"
                R"({"experiment":"b","success":false,"error":"NO_EVENT_TYPE"}]})";
  const auto result =
      service
          .LogEvents({{.Experiment = "a", .Type = KVQEventType::Result, .Payload = "p"}},
                     {.Environment = KVQEnvironment::Staging, .ClientIp = "10.0.0.1"})
          .Result()
          .SuccessValue();
  EXPECT_EQ(
      LastRequest().body,
      R"({"appId":"5000001","clientId":3,"debug":false,"qid":"3001000","environment":"staging",)"
      R"("events":[{"experiment":"a","type":"result","eventPayload":"p","attributes":null}],)"
      R"("client-ip":"10.0.0.1"})");
  EXPECT_TRUE(result.at("a").IsSuccessful());
  EXPECT_EQ(result.at("b").ErrorValue(), LogEventError::NoEventType);
}

// Goes from an error in a good answer, over a body without "data" and a failed connection, to an
// error named in a header.
TEST_F(KVQServiceTest, TellsFailuresApart) {
  using enum KVQServiceError;
  EXPECT_EQ(
      ErrorOf({.status = 200, .body = R"({"error":{"code":"PATH_NOT_FOUND","message":"m"}})"}),
      PathNotFound);
  EXPECT_EQ(ErrorOf({.status = 200, .body = "{}"}), Unknown);
  EXPECT_EQ(ErrorOf({.error = "Cannot connect to destination host"}), ImplementationError);
  // The longer name contains the shorter one, which comes first.
  EXPECT_EQ(ErrorOf({.status = 400,
                     .headers = {{"ERROR-CATEGORY", "x.INVALID_PAYLOAD_ASSIGN"}},
                     .error = "HTTP/1.1 400"}),
            InvalidPayload);
  // Naming a user while a player is signed in fails the check. The answer of the case before is
  // still set and would give `InvalidPayload`, so `InternalError` shows that it wasn't used.
  EXPECT_EQ(service.Assignments({"x"}, {}, {.User = Qid(7)}).Result().ErrorValue(), InternalError);
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::KVQ
