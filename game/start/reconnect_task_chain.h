#pragma once

#include "framework/screens/scene_loading_system.h"
#include "framework/screens/task_chain_base.h"
#include "game/match3/duel/game_manager.h"
#include "game/shell/models/first_time_config.h"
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
      if (!IsInFirstDuel()) Tasks::ChangeSceneAfterLoginTask::Execute();
    }
  }

  /// That one needs no server, and goes on. Over its board, players may wait for their first rival.
  static bool IsInFirstDuel() {
    using Qtr::Systems::SceneLoading::SceneLoadingSystem;
    const auto& match = Data::GameManager::Current();
    const bool needs_no_server =
        match.IsScripted() || (match.IsSoftTutorial() && !FirstTimeConfig::IsTutorialComplete());
    return needs_no_server && SceneLoadingSystem::Current().CurrentSceneName() == "GameScene";
  }
};

}  // namespace Glintara::TaskChains
