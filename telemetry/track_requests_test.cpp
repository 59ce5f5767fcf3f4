/*
 * Checks the requests that TrackRequests makes and how it reads the answers. The fixture supplies
 * a client whose reply is set through `answer`, and each test compares the address and body last
 * sent. A listener on the hooks records which calls were counted. Signing in partway shows what
 * depends on a player.
 */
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

  const StandardProps sender{
      client, phone, std::make_shared<AppLoadIds>(preferences, client, phone, hooks, settings),
      StandardPropsStrategy::Draft5};
  const TrackRequests service{client, sender, hooks};
  std::vector<std::string> counted;
  // Declared after the list it writes to, so it is destroyed first.
  const Engine::Handle counting =
      hooks->TrackCallsGenerated.Add([this](const auto& type, int) { counted.push_back(type); });
};

TEST_F(TrackRequestsTest, ACallGoesToAnAddressOfItsOwn) {
  // Nobody is signed in yet, so the properties can't be written. The call has been counted by
  // then.
  EXPECT_FALSE(service.Log(LevelCall()).Result().IsSuccessful());
  SignIn();
  answer.body = "true";
  // A default time is the epoch, which makes clientDeviceTs 0 in the expected body.
  const LevelCall level{.Level = 3, .Time = Engine::UtcTime()};
  EXPECT_TRUE(service.Log(level).Result().IsSuccessful());
  EXPECT_EQ(Asked(),
            R"(track/logLevel {"level":3,"clientDeviceTs":0,"overrideSnid":"18","playerId":"3000",)"
            R"("clientId":"3"})");
  // The request itself succeeds here; only the service's word is negative.
  answer.body = "false";
  EXPECT_FALSE(service.Log(level).Result().IsSuccessful());
  // The other way round: the body says "true", but the status decides.
  answer = {.status = 403, .body = "true", .error = "HTTP/1.1 403"};
  EXPECT_FALSE(service.Log(level).Result().IsSuccessful());
  // Lacks a SessionId, so it is turned into an empty event and never reaches the counter.
  EXPECT_FALSE(service.Log(AuthCall{.AuthFlow = "guest"}).Result().IsSuccessful());
  // One level call before signing in and three after it, whatever became of them. The guest call
  // is missing.
  EXPECT_THAT(counted, testing::ElementsAre("level", "level", "level", "level"));
}

TEST_F(TrackRequestsTest, MessagesHaveSendersOfTheirOwn) {
  // Ignores the outcome, since only the request matters here.
  const auto asked = [&](const auto& call) {
    service.Log(call);
    return Asked();
  };
  EXPECT_FALSE(service.Log(MessageCall{.Channel = "feed"}).Result().IsSuccessful());
  // A session with a qid and a token but no player id is enough for a message. The sender is then
  // known by qid 7.
  client->SetSession(std::make_shared<Common::ServiceSession>(
      Common::ServiceSession{.Qid = Common::Qid(7), .Token = "s3cret"}));
  EXPECT_THAT(asked(MessageCall{.Channel = "feed"}),
              HasSubstr(R"("qid":"7","clientId":"3","overrideSnid":"18","fromPrimarySn":47,)"
                        R"("fromPrimaryQid":7})"));
  // From here on there is a player, whom Log puts in as the sender of a message or as the target
  // of a click.
  SignIn();
  EXPECT_THAT(asked(MessageCall{.Channel = "feed"}), HasSubstr(R"("fromPlayerId":"3000")"));
  EXPECT_THAT(asked(MessageClickCall()),
              HasSubstr(R"("targetPlayerId":"3000","overrideSnid":"18","qid":"3000",)"
                        R"("clientId":"3","targetPrimarySn":47,"targetPrimaryQid":3000})"));
  // With a send key no player is filled in by Log; what is expected here comes from the standard
  // properties.
  EXPECT_THAT(asked(MessageSendKeyCall{.SendKey = "k"}),
              HasSubstr(R"("clientId":"3","fromPrimarySn":47,"fromPrimaryQid":3000,)"
                        R"("overrideSnid":"18"})"));
  EXPECT_THAT(asked(MessageClickSendKeyCall{.SendKey = "k"}),
              HasSubstr(R"("playerId":"3000","clientId":"3","targetPrimarySn":47,)"
                        R"("targetPrimaryQid":3000})"));
}

TEST_F(TrackRequestsTest, TheServiceMakesSendKeysAndKnowsFlows) {
  SignIn();
  answer.body = "k7";
  EXPECT_EQ(service.BuildSendKey({.Channel = "email"}).Result().SuccessValue(), "k7");
  EXPECT_THAT(Asked(), HasSubstr(R"(track/buildSendKey {"channel":"email","qid":"3000",)"));
  // Capitalized on purpose: the flag is recognized in any case and means that there is no key.
  answer.body = "False";
  EXPECT_EQ(service.RebuildSendKey({.SendKeyOld = "k7"}).Result().SuccessValue(), "");
  answer.body = R"({"data":{"analyticsFlow":"f","isSandbox":true}})";
  const AnalyticsFlow flow = service.GetAnalyticsFlow("5").Result().SuccessValue();
  // The whole body is compared, to show that no standard properties are added.
  EXPECT_EQ(Asked(), R"(track/getAnalyticsFlow {"appId":"5"})");
  EXPECT_EQ(flow.Name, "f");
  EXPECT_TRUE(flow.IsSandbox);
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Track
