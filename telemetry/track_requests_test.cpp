#include "telemetry/track_requests.h"

#include "telemetry/events/calls.h"
#include "telemetry/track_fixture.h"

namespace Qorvel::Qdk::Services::Track {
namespace {

using testing::HasSubstr;

class TrackRequestsTest : public TrackFixture {
 protected:
  /// The last request, without the address of the services.
  std::string Asked() const { return LastRequest().url.substr(25) + ' ' + last_body; }

  const TrackRequests service{
      client, phone, std::make_shared<AppLoadIds>(preferences, client, phone, hooks, settings)};
};

TEST_F(TrackRequestsTest, ACallGoesToAnAddressOfItsOwn) {
  EXPECT_FALSE(service.Log(LevelCall()).Result().IsSuccessful());
  SignIn();
  answer.body = "true";
  const LevelCall level{.Level = 3, .Time = Engine::UtcTime()};
  EXPECT_TRUE(service.Log(level).Result().IsSuccessful());
  EXPECT_EQ(Asked(),
            R"(track/logLevel {"level":3,"clientDeviceTs":0,"overrideSnid":"18","clientId":"3",)"
            R"("playerId":"3000"})");
  service.Log(MessageClickCall());
  EXPECT_THAT(Asked(), HasSubstr(R"("qid":"3000","targetPrimarySn":47,"targetPrimaryQid":3000})"));
  answer.body = "false";
  EXPECT_FALSE(service.Log(level).Result().IsSuccessful());
}

TEST_F(TrackRequestsTest, TheServiceMakesSendKeysAndKnowsFlows) {
  SignIn();
  answer.body = "k7";
  EXPECT_EQ(service.BuildSendKey({.Channel = "email"}).Result().SuccessValue(), "k7");
  EXPECT_THAT(Asked(), HasSubstr(R"(track/buildSendKey {"channel":"email",)"));
  answer.body = "False";
  EXPECT_EQ(service.RebuildSendKey({.SendKeyOld = "k7"}).Result().SuccessValue(), "");
  answer.body = R"({"data":{"analyticsFlow":"f","isSandbox":true}})";
  const AnalyticsFlow flow = service.GetAnalyticsFlow("5").Result().SuccessValue();
  EXPECT_EQ(Asked(), R"(track/getAnalyticsFlow {"appId":"5"})");
  EXPECT_EQ(flow.Name, "f");
  EXPECT_TRUE(flow.IsSandbox);
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Track
