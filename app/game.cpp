#include "app/game.h"

#include <stdexcept>

#include "framework/screens/change_scene_task_chain.h"
#include "game/shell/signals/scene_signals.h"

namespace Glintara {

using namespace Engine;
using Config::ChangeSceneSignal;

Game::Game(FrameLoop& loop, Screen& screen, const std::string& scene)
    : touches(loop), tweens(loop), drawing(loop, screen), stage(loop) {
  const Object* start = stage.LoadScene("StartScene");
  if (!start) throw std::runtime_error("The game can't run without its start scene.");
  popups.Init(*start->Child("Popups")->Get<Qtr::Popups::PopupsController>());

  commands.Map<ChangeSceneSignal>().To<Qtr::Tasks::Chains::ChangeSceneTaskChain>();
  Pennoro::Core::Signals::SignalBus::Get<ChangeSceneSignal>().Emit(scene);
}

void Game::Pause() {
  stage.Pause();
  sounds.Pause();
  store.SaveNow();
}

void Game::Resume() {
  Clock::Current().LeaveOutPause();
  sounds.Resume();
  stage.Resume();
}

}  // namespace Glintara
