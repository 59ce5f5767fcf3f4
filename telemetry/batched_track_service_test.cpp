#include "telemetry/batched_track_service.h"

#include "services/services_fixture.h"

namespace Qorvel::Qdk::Services::Track {
namespace {

using namespace std::chrono_literals;
using testing::HasSubstr;

class BatchedTrackServiceTest : public ServicesFixture {
 protected:
  BatchedTrackServiceTest() { answer.body = R"({"batches":1,"batchResults":[]})"; }

  void Run(Engine::Seconds time) {
    for (int i = 0; i < 10; ++i) {
      main.clock.Advance(time / 10);
      heart->Pump();
    }
  }

  const std::shared_ptr<Core::Util::ManualHeartBeat> heart =
      std::make_shared<Core::Util::ManualHeartBeat>();
  const std::shared_ptr<Core::Net::NetStatus> net =
      std::make_shared<Core::Net::NetStatus>(web_client, Core::Net::NetSettings());
  BatchedTrackService service{std::make_shared<TrackServiceJson>(client, phone), client, net,
                              heart};
};

TEST_F(BatchedTrackServiceTest, ACountWaitsForThePlayerAndTheNetwork) {
  EXPECT_TRUE(service.LogCount("ping", 1, {.Kingdom = "77", .Phylum = "dev-1", .Family = "s1"}));
  Run(10s);
  net->SetIsOnline(true);
  Run(10s);
  EXPECT_TRUE(http->Requests().empty());
  client->SetSession(Player(3000));
  Run(10s);
  ASSERT_EQ(http->Requests().size(), 1);
  EXPECT_THAT(LastRequest().body, HasSubstr(R"("counter":"ping","clientDeviceTs":1767225600,)"
                                            R"("value":1,"kingdom":"77","phylum":"dev-1",)"
                                            R"("family":"s1","qtrackEvent":"count","index":0}]}],)"
                                            R"("overrideSnid":"18","playerId":"3000",)"));
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Track
