/*
 * Stores that the lessons are done and the player has logged out, then taps the button of the
 * social network when the login scene has opened. It does so once, for as long as the caller keeps
 * the returned handle.
 */
#include "app/veteran.h"

#include <memory>
#include <string>

#include "core/files/preferences.h"
#include "engine/stage/objects/stage.h"
#include "engine/stage/touch/tap.h"
#include "framework/screens/scene_loading_system.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/signals/scene_signals.h"
#include "game/start/login_controller.h"

namespace Glintara {

using Qtr::Systems::SceneLoading::SceneLoadingSystem;

Engine::Handle BeginAsVeteran() {
  FirstTimeConfig::CompleteAllForNext();
  Qorvel::Core::Util::Preferences().SetBool(Views::Login::LoginController::LoggedOutKey, true);
  return SceneLoadingSystem::Current().OnSceneTransitionCompleted(
      [has_begun = false](const std::string& scene) mutable {
        // The flag is set only in the login scene, so earlier scenes don't use up the tap, and a
        // later return to the login isn't tapped.
        if (scene != Scenes::Login || std::exchange(has_begun, true)) return;
        Engine::Tap(*Engine::Stage::Current().ActiveScene().Child("Facebook"));
      });
}

}  // namespace Glintara
