/*
 * Runs the whole package through two launches over the same preferences, to show that an event
 * logged before anybody signs in outlives its package and is sent by the next one.
 */
#include "telemetry/track_package.h"

#include "telemetry/track_fixture.h"

namespace Qorvel::Qdk::Services::Track {
namespace {

using namespace std::chrono_literals;

class TrackPackageTest : public TrackFixture {};

TEST_F(TrackPackageTest, IsAllOfTelemetry) {
  std::optional<TrackPackage> package;
  // The old package is destroyed before the new one is made, so the two never share the storage.
  const auto launch = [&] {
    package.reset();
    workers.emplace();  // what the last launch has left is written, and then read
    package.emplace(TrackPackage::Parts{.Client = client,
                                        .DeviceInfo = phone,
                                        .Preferences = preferences,
                                        .NetStatus = net,
                                        .MainThread = main_thread,
                                        .HeartBeat = main_thread->GenerateHeartBeat()},
                    settings);
    workers.emplace();
  };
  launch();
  package->Service().LogCount("c", 0);
  launch();
  package->Service().LogCount("c", 1);
  // Both counts were logged with nobody signed in, so 0 has to come from the first launch, and it
  // has to arrive before 1.
  SignIn();
  Run(70s);
  EXPECT_THAT(Counted(), testing::ElementsAre(0, 1));
  EXPECT_EQ(events.back().GetString("counter"), "csharp") << "it counts itself";
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Track
