#pragma once

#include <chrono>
#include <functional>
#include <stdexcept>
#include <string>
#include <thread>

#include "backend/servers/backend.h"
#include "backend/settings/client_settings.h"
#include "core/text/text.h"
#include "engine/storage/configuration.h"
#include "engine/storage/temporary_folder.h"
#include "framework/screens/scene_loading_system.h"
#include "testing/stepped_loop.h"

namespace Glintara {

/// What a test needs around the whole game: time that passes frame by frame, and the real servers
/// behind sockets, which the configuration leads to.
struct ServedGame {
  const Engine::TemporaryDataFolder data_folder;
  Testing::SteppedLoop main;
  Engine::Random chance{2};
  Servers::Backend backend{main.clock, chance, {.BotAfter = std::chrono::seconds(1)}};
  Engine::Configuration configuration{Settings()};
  const Engine::MakeCurrent<Engine::Configuration> current_configuration{configuration};

  virtual ~ServedGame() = default;

  /// Frames go by faster than on a screen, but leave the servers time to answer.
  virtual void Frame() {
    main.Frame(std::chrono::milliseconds(50));
    std::this_thread::sleep_for(std::chrono::microseconds(200));
  }
  void WaitFor(const std::function<bool()>& condition, const std::string& what) {
    for (int frame = 0; frame < 6000 && !condition(); ++frame) Frame();
    if (!condition()) throw std::runtime_error("Waits in vain for " + what);
  }
  void Reach(const std::string& scene) {
    const auto& scenes = Qtr::Systems::SceneLoading::SceneLoadingSystem::Current();
    WaitFor([&] { return scenes.CurrentSceneName() == scene && !scenes.IsTransitioning(); }, scene);
  }

 private:
  std::string Settings() {
    backend.Listen();
    return Qorvel::Core::Format(
        "services.address = {0}/\nservices.app-id = {1}\ngame.address = {0}/game\n"
        "game.login-salt = {2}\nlog.address = {0}/receiver/v1/http/s3cret\nlegal.website = {0}\n"
        "legal.portal = {0}\nlegal.pin-address = {0}/compliance/v1/\nsocial.page = {0}/pages/us\n",
        backend.Url(), Servers::ClientSettings::AppId, Servers::ClientSettings::LoginSalt);
  }
};

}  // namespace Glintara
