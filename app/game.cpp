/*
 * Starts the game and takes it through pause, resume and quit. The constructor loads the start
 * scene, hands its popups to PopupSystem and then asks for the first scene by signal. From then on
 * a handler at each first frame notices long breaks that nobody announced and makes up for them
 * with Pause and Resume.
 */
#include "app/game.h"

#include <stdexcept>
#include <utility>

#include "core/signals/signal_bus.h"
#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "game/protocol/connection/game_service.h"

namespace Glintara {

using namespace Engine;
using Pennoro::Core::Signals::SignalBus;
using Qtr::Systems::SceneLoading::SceneLoadingSystem;

namespace {

/// Who began at a table hasn't signed in yet, and can do nothing in the lobby.
void GoToLogin(const std::string& scene) {
  if (scene != Scenes::Lobby || Network::GameService::Current().IsLoggedIn()) return;
  SignalBus::Get<Config::ChangeSceneSignal>().Emit(Scenes::Login);
}

}  // namespace

Game::Game(FrameLoop& loop, Screen& screen, const std::string& scene)
    : touches(loop), tweens(loop), drawing(loop, screen), stage(loop) {
  touches.SetMultiTouch(false);
  const Object* start = stage.LoadScene("StartScene");
  if (!start) throw std::runtime_error("The game can't run without its start scene.");
  Qtr::Popups::PopupSystem::Current().Init(
      *start->Child("Popups")->Get<Qtr::Popups::PopupsController>());
  if (scene == Scenes::Game) {
    _after_table = SceneLoadingSystem::Current().OnSceneLoadCompleted(GoToLogin);
  }
  SignalBus::Get<Config::ChangeSceneSignal>().Emit(scene);
  _frames = loop.On(FramePhase::FirstFrame, [this] {
    // The device may have slept with the game in front.
    if (_last_frame.Ago() >= Shell::AllowedPausedTime) {
      // Resume tells the shell how old _last_frame is, so both calls come before it's renewed.
      Pause();
      Resume();
    }
    _last_frame = {};
  });
}

void Game::Pause() {
  shell.OnApplicationPause(true);
  stage.Pause();
  sounds.Pause();
  // Saved last, to keep what the parts above store while they pause.
  store.SaveNow();
}

void Game::Resume() {
  // Comes first, so that nothing that resumes takes the break for time played.
  Clock::Current().LeaveOutPause();
  shell.OnApplicationPause(false, std::exchange(_last_frame, {}).Ago());
  sounds.Resume();
  stage.Resume();
}

void Game::Quit() {
  shell.OnApplicationQuit();
  stage.Quit();
}

}  // namespace Glintara
