/*
 * Runs heartbeats against the fixture's service and checks what arrives: their content, the
 * default interval, the sampling, and when they stop. The heartbeat shares its hooks with the
 * launched service, so what a test logs through the service is counted. The clock moves in frames,
 * so minutes pass without waiting.
 */
#include "telemetry/track_heartbeat.h"

#include "telemetry/track_fixture.h"

namespace Qorvel::Qdk::Services::Track {
namespace {

using namespace std::chrono_literals;
using testing::AllOf;
using testing::HasSubstr;
using testing::SizeIs;

class TrackHeartbeatTest : public TrackFixture {
 protected:
  TrackHeartbeatTest() {
    // Has to be set before the heartbeat is built, which copies it.
    settings.HeartbeatAppId = "5000002";
    Launch();
    heartbeat.emplace(service, client, main_thread->GenerateHeartBeat(), hooks, settings);
  }

  std::vector<JsonObject> Heartbeats() const {
    std::vector<JsonObject> found;
    std::ranges::copy_if(events, std::back_inserter(found), [](const JsonObject& event) {
      return event.GetString("counter") == "csharp";
    });
    return found;
  }

  std::optional<TrackHeartbeat> heartbeat;
};

TEST_F(TrackHeartbeatTest, CountsTheCallsSinceTheLastOne) {
  SignIn();
  Count(0, 3);
  service->Log(TrackEvent{.Name = "economy", .Data = R"("a":1)"});
  // This type isn't in the list and so counts at place 0, while "economy" has place 7.
  service->Log(TrackEvent{.Name = "new", .Data = R"("a":1)"});
  // Beats come at 60 and 120 seconds. The rest gives the second one time to go out, as a batch
  // waits 5 seconds.
  Run(126s);
  const auto beats = Heartbeats();
  ASSERT_THAT(beats, SizeIs(2));
  EXPECT_EQ(beats[0].GetInt("value"), 5);
  EXPECT_EQ(beats[0].GetString("kingdom"), "MobileQDKHeartbeatV1.0");
  EXPECT_EQ(beats[0].GetString("class"), "5000001");
  EXPECT_EQ(beats[0].GetString("family"), "0");
  EXPECT_EQ(beats[0].GetString("overrideAppId"), "5000002");
  EXPECT_EQ(beats[0].GetString("attribute"), beats[0].GetString("appLoadId"));
  EXPECT_THAT(
      beats[0].GetString("genus"),
      AllOf(testing::StartsWith("0:1;1:0;2:0;3:0;4:3;5:0;6:0;7:1;"), testing::EndsWith(";32:0")));
  // The time of sending, at the end of the batch's interval.
  EXPECT_EQ(beats[0].GetLong("phylum"), beats[0].GetLong("clientDeviceTs") + 5);
  EXPECT_EQ(beats[1].GetInt("value"), 1);  // the heartbeat before this one
  EXPECT_EQ(beats[1].GetString("family"), "1");
}

TEST_F(TrackHeartbeatTest, ComesEachMinuteIfTheGameNamesNoTime) {
  SignIn();
  settings.HeartbeatInterval = 0s;
  // The first heartbeat has to go, or both would send beats.
  heartbeat.reset();
  heartbeat.emplace(service, client, main_thread->GenerateHeartBeat(), hooks, settings);
  Run(126s);
  EXPECT_THAT(Heartbeats(), SizeIs(2));
}

TEST_F(TrackHeartbeatTest, ComesFromOnePlayerInAThousandAndRestsWhileNothingArrives) {
  net->SetIsOnline(true);
  client->SetSession(Player(2500));
  Run(130s);
  EXPECT_THAT(Heartbeats(), SizeIs(0));

  client->SetSession(Player(3000));
  answer.status = 503;
  // Each round outlasts a batch's interval, so that ten rounds bring the ten failures that stop
  // the beats.
  for (int i = 0; i < 10; ++i) {
    Count(i, i + 1);
    Run(6s);
  }
  // Long enough for five more beats if the scheduler went on.
  Run(300s);
  answer.status = 200;
  Count(10, 11);
  Run(12s);
  EXPECT_THAT(Heartbeats(), SizeIs(1));
}

TEST_F(TrackHeartbeatTest, GoesOnWhateverTheServiceRefuses) {
  SignIn();
  answer.status = 400;
  // Twelve rounds would be enough to stop the beats if a refusal counted as a failure. They take
  // 72 seconds, so the beat at 60 is refused and the one at 120 arrives.
  for (int i = 0; i < 12; ++i) {
    Count(i, i + 1);
    Run(6s);
  }
  answer.status = 200;
  Run(60s);
  EXPECT_THAT(Heartbeats(), SizeIs(1));
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Track
