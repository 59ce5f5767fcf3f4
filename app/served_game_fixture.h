#pragma once

#include <chrono>
#include <functional>
#include <stdexcept>
#include <string>

#include "app/inner_servers.h"
#include "engine/runtime/workers.h"
#include "engine/storage/configuration.h"
#include "engine/storage/temporary_folder.h"
#include "framework/screens/scene_loading_system.h"
#include "testing/stepped_loop.h"

namespace Glintara {

/// What a test needs around the whole game: time that passes frame by frame, and the real servers
/// in the same time.
struct ServedGame {
  const Engine::TemporaryDataFolder data_folder;
  const Engine::Workers no_threads{0};
  Testing::SteppedLoop main;
  InnerServers servers{main.clock, {.BotAfter = std::chrono::seconds(1)}};
  Servers::Backend& backend = servers.Backend();
  Engine::Configuration configuration{"log.address = https://localhost/receiver/v1/http/s3cret"};
  const Engine::MakeCurrent<Engine::Configuration> current_configuration{configuration};

  ServedGame() { configuration.Complete(Engine::Configuration(servers.Settings())); }
  virtual ~ServedGame() = default;

  /// Frames are longer than on a screen, so that a test needs fewer of them.
  virtual void Frame() { main.Frame(std::chrono::milliseconds(50)); }
  void WaitFor(const std::function<bool()>& condition, const std::string& what) {
    for (int frame = 0; frame < 6000 && !condition(); ++frame) Frame();
    if (!condition()) throw std::runtime_error("Waits in vain for " + what);
  }
  void Reach(const std::string& scene) {
    const auto& scenes = Qtr::Systems::SceneLoading::SceneLoadingSystem::Current();
    WaitFor([&] { return scenes.CurrentSceneName() == scene && !scenes.IsTransitioning(); }, scene);
  }
};

}  // namespace Glintara
