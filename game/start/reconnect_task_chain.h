#pragma once

#include "framework/screens/task_chain_base.h"
#include "game/start/change_scene_after_login_task.h"
#include "game/start/game_server_authenticate_task.h"
#include "game/tracking/session_tracking.h"

namespace Glintara::TaskChains {

/// On a new connection to the game server: the player goes on where they were. When the server
/// doesn't let them in, the connection watch asks them.
class ReconnectTaskChain final : public Qtr::Tasks::Chains::TaskChainBase {
 private:
  Engine::Task<> Run() override {
    const Engine::Seconds start = Engine::Clock::Current().RealTime();
    if (co_await Tasks::GameServerAuthenticateTask::Execute()) {
      Tracking::ConnectionTrackingHelper::Reconnect(Engine::Clock::Current().RealTime() - start);
      Tasks::ChangeSceneAfterLoginTask::Execute();
    }
  }
};

}  // namespace Glintara::TaskChains
