/*
 * Measures what telemetry costs a game while it logs a burst of events, while it has nothing to
 * send, and while it starts with a backlog on disk. A Game wires the track package to a fake HTTP
 * that answers with status 200, so no real network time enters the figures. Its events are kept
 * under a temporary folder, which is declared before the game and so outlives it. Frames run when
 * a benchmark steps the loop in main.
 */
#include <algorithm>
#include <benchmark/benchmark.h>
#include <chrono>
#include <optional>

#include "core/dispatchers/engine_thread_dispatcher.h"
#include "core/web/engine_web_client.h"
#include "engine/runtime/workers.h"
#include "engine/storage/temporary_folder.h"
#include "telemetry/track_package.h"
#include "testing/fake_http.h"
#include "testing/stepped_loop.h"
#include "testing/work_time.h"

namespace Qorvel::Qdk::Services::Track {
namespace {

using Device = Core::Platform::DeviceInfoBase;

/// A game whose player is signed in. Its telemetry is answered at once.
struct Game {
  explicit Game(const std::filesystem::path& folder) {
    // The package is built in the body because it needs the other members finished. The optional
    // lets it stay empty until then.
    telemetry.emplace(
        TrackPackage::Parts{.Client = client,
                            .DeviceInfo = device,
                            .Preferences = std::make_shared<Core::Util::Preferences>(main.store),
                            .NetStatus = net,
                            .MainThread = main_thread,
                            .HeartBeat = main_thread->GenerateHeartBeat()},
        TrackSettings{.StoragePath = folder});
    service = &telemetry->Service();
    service->InitializeAppLoadId("bench", false);
    net->SetIsOnline(true);
    client->SetSession(std::make_shared<Common::ServiceSession>(
        Common::ServiceSession{.PlayerId = Common::Pid(3000), .Token = "s3cret"}));
  }

  void Log(int count) const {
    for (int i = 0; i < count; ++i) {
      service->LogCount("game_end", i, {"classic", "win", "lobby", "12:3:45:1", "250:-1:30:0:1:9"},
                        "4e8b7c12-0d5f-4a69-b3e1-92c7f60a1d58 : 1798027200123");
    }
  }

  // Declared first and so destroyed last, since the preferences work on its store.
  Testing::SteppedLoop main;
  const std::shared_ptr<Device> device = std::make_shared<Device>();
  const std::shared_ptr<Core::Net::WebClientBase> web_client =
      std::make_shared<Core::Net::EngineWebClient>(
          Core::Net::NetSettings{}, std::make_shared<Testing::FakeHttp>(Engine::HttpResponse{
                                        .status = 200, .body = R"({"batches":1})"}));
  const std::shared_ptr<Common::ServiceClient> client = std::make_shared<Common::ServiceClient>(
      web_client, Common::ServicesSettings{.QorvelServiceUrl = "https://services.example/"},
      device);
  const std::shared_ptr<Core::Net::NetStatus> net =
      std::make_shared<Core::Net::NetStatus>(web_client, Core::Net::NetSettings());
  const std::shared_ptr<Core::Util::ThreadDispatcherBase> main_thread =
      std::make_shared<Core::EngineUtil::EngineThreadDispatcher>();
  // Comes after the parts it is built from, so it is destroyed before them.
  std::optional<TrackPackage> telemetry;
  BatchedTrackService* service = nullptr;
};

void TenThousandEventsInAFrame(benchmark::State& state) {
  for (auto _ : state) {
    state.PauseTiming();
    const Engine::TemporaryFolder folder;
    const Game game(folder.Path());
    // The clock runs from here to the end of the body, so building the folder and the game isn't
    // part of the figure.
    state.ResumeTiming();
    game.Log(10'000);
  }
}
BENCHMARK(TenThousandEventsInAFrame)->Unit(benchmark::kMillisecond);

void AFrameWithNothingToSend(benchmark::State& state) {
  const Engine::TemporaryFolder folder;
  Game game(folder.Path());
  // Gets the work of the start out of the way, so that it doesn't fall into the measured frames.
  game.main.Run(Engine::Seconds{10});
  for (auto _ : state) game.main.Frame();
}
BENCHMARK(AFrameWithNothingToSend);

/// The most work in a frame while ten thousand events of the launch before are sent.
void AStartWithABacklog(benchmark::State& state) {
  for (auto _ : state) {
    const Engine::TemporaryFolder folder;
    // This game is a temporary that ends with the statement, so the next one opens the folder
    // after it is gone.
    Game(folder.Path()).Log(10'000);
    Game game(folder.Path());
    Engine::Seconds longest{0};
    for (int frame = 0; frame < 600; ++frame) {
      const Engine::Seconds start = Testing::WorkTime();
      game.main.Frame();
      longest = std::max(longest, Testing::WorkTime() - start);
      // Gives other threads real time to work, at least 200 milliseconds over the first hundred
      // frames. The pause lies outside the measured span.
      if (frame < 100) std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    state.SetIterationTime(longest.count());
  }
}
// The count is fixed because the library would otherwise repeat until the reported times add up.
// Worst frames are short, and each round sleeps as well.
BENCHMARK(AStartWithABacklog)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);

}  // namespace
}  // namespace Qorvel::Qdk::Services::Track
