#include <algorithm>
#include <atomic>
#include <benchmark/benchmark.h>
#include <cstdlib>
#include <filesystem>
#include <optional>
#include <pthread.h>
#include <string>
#include <thread>
#include <vector>

#include "app/auto_play.h"
#include "app/game.h"
#include "app/inner_servers.h"
#include "app/veteran.h"
#include "core/text/text.h"
#include "engine/storage/configuration.h"
#include "engine/storage/folders.h"
#include "engine/storage/temporary_folder.h"
#include "framework/screens/scene_loading_system.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "testing/allocations.h"
#include "testing/work_time.h"

namespace Glintara {
namespace {

using namespace Engine;
using namespace std::chrono_literals;
using Qtr::Systems::SceneLoading::SceneLoadingSystem;

// What a phone leaves to its graphics chip is no work here.
[[maybe_unused]] const int no_chip = setenv("GALLIUM_NOOP", "1", 0);

/// Time on a slow phone: there, the work of the main thread takes five times as long.
class PhoneClock final : public Clock {
 public:
  PhoneClock() { pthread_getcpuclockid(pthread_self(), &_main_thread); }

  Seconds RealTime() const override { return _waited.load() + Testing::WorkTime(_main_thread) * 5; }
  UtcTime UtcNow() const override {
    return std::chrono::sys_days{std::chrono::January / 1 / 2026} +
           std::chrono::duration_cast<UtcTime::duration>(RealTime());
  }

  void WaitUntil(Seconds time) {
    _waited = _waited.load() + std::max(time - RealTime(), Seconds{0});
    while (_timers->RunNext(std::chrono::duration_cast<Timers::Time>(RealTime()))) continue;
  }

 private:
  clockid_t _main_thread{};
  std::atomic<Seconds> _waited{Seconds{0}};
};

/// The game as it runs in a window, for somebody new or for one who has played for long.
struct RunningGame {
  explicit RunningGame(bool is_veteran = true)
      : configuration(is_veteran ? "social.player = noah" : "") {
    configuration.Complete(Configuration(servers.Settings()));
    game.emplace(loop, screen);
    game->drawing.SetPreparing(true);
    if (is_veteran) login = BeginAsVeteran();
  }
  ~RunningGame() { game->Quit(); }

  /// The work in the next frame, in milliseconds.
  double Frame() {
    const Seconds start = Testing::WorkTime();
    const Seconds next_frame = clock.RealTime() + Seconds{1.0 / 60};
    loop.RunFrame();
    const Seconds work = Testing::WorkTime() - start;
    std::this_thread::sleep_for(2ms);  // the workers have their time, too
    clock.WaitUntil(next_frame);
    return work.count() * 1000;
  }

  /// The most work in a frame of the next second.
  double LongestFrame() {
    double longest = 0;
    for (int i = 0; i < 60; ++i) longest = std::max(longest, Frame());
    return longest;
  }

  void EnterLobby() {
    const auto& scenes = SceneLoadingSystem::Current();
    while (scenes.CurrentSceneName() != "LobbyScene" || scenes.IsTransitioning()) Frame();
    LongestFrame();
  }

  const TemporaryDataFolder data_folder;
  PhoneClock clock;
  InnerServers servers{clock, {.BotAfter = 1s}};
  Configuration configuration;
  const MakeCurrent<Configuration> current_configuration{configuration};
  Random random{1};
  FrameLoop loop{clock, random};
  Screen screen = Screen::InMemory(1080, 1920);
  std::optional<Game> game;
  Handle login;
};

/// From the start into a duel: the most work in a frame on the way to each scene, and in it. Slow
/// phones show a pause after more than 10 ms.
void WayToADuel(benchmark::State& state) {
  RunningGame running(state.range(0) != 0);
  const AutoPlay player(running.loop);
  auto& scenes = SceneLoadingSystem::Current();
  std::string scene = "start";
  const Handle change =
      scenes.OnSceneTransitionStarted([&scene](const std::string& next) { scene = next; });
  for (auto _ : state) {
    for (int left = 120; left > 0; left -= scenes.CurrentSceneName() == "GameScene") {
      const double work = running.Frame();
      auto& longest = state.counters[scene + " ms"];
      longest = std::max<double>(longest, work);
    }
  }
}
BENCHMARK(WayToADuel)->ArgName("veteran")->Arg(0)->Arg(1)->Iterations(1);

/// All scenes and popups of the game, one after another.
void ScreensCome(benchmark::State& state) {
  std::vector<std::string> layouts;
  for (const auto& file : std::filesystem::directory_iterator(AssetsFolder() / "layouts")) {
    layouts.push_back(file.path().stem());
  }
  std::ranges::sort(layouts);

  RunningGame running;
  running.EnterLobby();
  for (auto _ : state) {
    for (const std::string& name : layouts) {
      if (name.starts_with("Popup - ")) {
        Qtr::Popups::PopupSystem::Current().ShowPopup<Qtr::Popups::PopupBase>(name);
      } else if (name.ends_with("Scene") && name != "StartScene") {
        Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneSignal>().Emit(name);
      } else {
        continue;
      }
      state.counters[name + " ms"] = running.LongestFrame();
      Qtr::Popups::PopupSystem::Current().ClearAndDismiss();
      running.LongestFrame();
    }
  }
}
BENCHMARK(ScreensCome)->Iterations(1)->Unit(benchmark::kMillisecond);

/// The pages of the lobby turn, each for the first time and then again.
void LobbyPagesTurn(benchmark::State& state) {
  using Config::LobbyPage;
  using Pennoro::Core::Signals::SignalBus;
  RunningGame running;
  running.EnterLobby();
  for (auto _ : state) {
    for (const char* time : {" first ms", " again ms"}) {
      for (const LobbyPage page : {LobbyPage::Shop, LobbyPage::Boosters, LobbyPage::League,
                                   LobbyPage::Friends, LobbyPage::Play}) {
        SignalBus::Get<Config::LobbyPageChangeStartSignal>().Emit(page);
        state.counters[Qorvel::Core::ToText(page) + time] = running.LongestFrame();
      }
    }
  }
}
BENCHMARK(LobbyPagesTurn)->Iterations(1)->Unit(benchmark::kMillisecond);

/// How long players wait for a popup of the lobby: in one that has just come, and when its pictures
/// have been made meanwhile.
void LobbyPopupsOpen(benchmark::State& state) {
  const auto open = [&](RunningGame& running, const std::string& name, const char* when) {
    auto& popups = Qtr::Popups::PopupSystem::Current();
    const Seconds asked = running.clock.RealTime();
    popups.ShowPopup<Qtr::Popups::PopupBase>("Popup - " + name);
    while (!popups.CurrentPopup()) running.Frame();
    state.counters[name + when] = (running.clock.RealTime() - asked).count() * 1000;
    popups.ClearAndDismiss();
  };
  const std::vector<std::string> names{"Episodes", "Settings", "Booster Selection", "Shop"};
  for (auto _ : state) {
    for (const std::string& name : names) {
      RunningGame running;
      running.EnterLobby();
      open(running, name, " at once ms");
    }
    RunningGame running;
    running.EnterLobby();
    double longest = 0;
    for (int second = 0; second < 15; ++second) longest = std::max(longest, running.LongestFrame());
    state.counters["longest frame ms"] = longest;
    for (const std::string& name : names) {
      open(running, name, " later ms");
      running.LongestFrame();  // until it is gone
      running.LongestFrame();
    }
  }
}
BENCHMARK(LobbyPopupsOpen)->Iterations(1)->Unit(benchmark::kMillisecond);

/// Nobody touches the lobby: what a phone's battery pays for each frame.
void LobbyRests(benchmark::State& state) {
  RunningGame running;
  running.EnterLobby();
  const auto allocations = Testing::Allocations();
  const Seconds start = Testing::WorkTime();
  for (auto _ : state) running.loop.RunFrame();
  const auto frames = static_cast<double>(state.iterations());
  state.counters["work ms"] = (Testing::WorkTime() - start).count() * 1000 / frames;
  state.counters["allocations"] =
      static_cast<double>(Testing::Allocations() - allocations) / frames;
}
BENCHMARK(LobbyRests)->Iterations(300)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Glintara
