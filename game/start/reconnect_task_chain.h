#pragma once

#include "framework/screens/task_chain_base.h"
#include "game/start/change_scene_after_login_task.h"
#include "game/start/game_server_authenticate_task.h"

namespace Glintara::TaskChains {

/// On a new connection to the game server: the player goes on where they were. When the server
/// doesn't let them in, the connection watch asks them.
class ReconnectTaskChain final : public Qtr::Tasks::Chains::TaskChainBase {
 private:
  Engine::Task<> Run() override {
    if (co_await Tasks::GameServerAuthenticateTask::Execute()) {
      Tasks::ChangeSceneAfterLoginTask::Execute();
    }
  }
};

}  // namespace Glintara::TaskChains
