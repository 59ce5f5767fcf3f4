#include "app/game.h"

#include "framework/change_scene_task_chain.h"
#include "game/shell/change_scene_signal.h"

namespace Glintara {

using namespace Engine;
using Config::ChangeSceneSignal;

Game::Game(FrameLoop& loop, Screen& screen)
    : touches(loop), tweens(loop), drawing(loop, screen), stage(loop) {
  const Ref<Object> start = stage.LoadScene("StartScene");
  popups.Init(*start->Child("Popups")->Get<Qtr::Popups::PopupsController>());

  commands.Map<ChangeSceneSignal>().To<Qtr::Tasks::Chains::ChangeSceneTaskChain>();
  Pennoro::Core::Signals::SignalBus::Get<ChangeSceneSignal>().Emit("LoginScene");
}

}  // namespace Glintara
