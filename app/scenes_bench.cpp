#include <algorithm>
#include <benchmark/benchmark.h>
#include <filesystem>
#include <string>
#include <thread>
#include <vector>

#include "app/game.h"
#include "core/text/text.h"
#include "engine/storage/folders.h"
#include "game/shell/signals/lobby_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "testing/allocations.h"
#include "testing/work_time.h"

namespace Glintara {
namespace {

using namespace Engine;
using namespace std::chrono_literals;

/// The game as it runs in a window, in real time.
struct RunningGame {
  RunningGame() { game.drawing.SetPreparing(true); }

  /// The most work in a frame of the next second, in milliseconds.
  double LongestFrame() {
    Seconds longest{0};
    for (int i = 0; i < 60; ++i) {
      const Seconds start = Testing::WorkTime();
      loop.RunFrame();
      longest = std::max(longest, Testing::WorkTime() - start);
      std::this_thread::sleep_for(16ms);
    }
    return longest.count() * 1000;
  }

  void EnterLobby() {
    LongestFrame();
    Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneSignal>().Emit("LobbyScene");
    LongestFrame();
    LongestFrame();
  }

  SystemClock clock;
  Random random{1};
  FrameLoop loop{clock, random};
  Screen screen = Screen::InMemory(1080, 1920);
  Game game{loop, screen};
};

/// All scenes and popups of the game, one after another.
void ScreensCome(benchmark::State& state) {
  std::vector<std::string> layouts;
  for (const auto& file : std::filesystem::directory_iterator(AssetsFolder() / "layouts")) {
    layouts.push_back(file.path().stem());
  }
  std::ranges::sort(layouts);

  RunningGame running;
  running.LongestFrame();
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
    while (!popups.CurrentPopup()) running.loop.RunFrame();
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
