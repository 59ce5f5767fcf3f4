#include "app/game.h"

#include <stdexcept>

#include "core/signals/signal_bus.h"
#include "framework/screens/popup_system.h"
#include "game/shell/signals/scene_signals.h"

namespace Glintara {

using namespace Engine;

Game::Game(FrameLoop& loop, Screen& screen, const std::string& scene)
    : touches(loop), tweens(loop), drawing(loop, screen), stage(loop) {
  touches.SetMultiTouch(false);
  const Object* start = stage.LoadScene("StartScene");
  if (!start) throw std::runtime_error("The game can't run without its start scene.");
  Qtr::Popups::PopupSystem::Current().Init(
      *start->Child("Popups")->Get<Qtr::Popups::PopupsController>());
  Pennoro::Core::Signals::SignalBus::Get<Config::ChangeSceneSignal>().Emit(scene);
}

void Game::Pause() {
  shell.OnApplicationPause(true);
  stage.Pause();
  sounds.Pause();
  store.SaveNow();
}

void Game::Resume() {
  Clock::Current().LeaveOutPause();
  shell.OnApplicationPause(false);
  sounds.Resume();
  stage.Resume();
}

void Game::Quit() {
  shell.OnApplicationQuit();
  stage.Quit();
}

}  // namespace Glintara
