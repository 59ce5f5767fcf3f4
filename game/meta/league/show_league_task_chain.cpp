#include "game/meta/league/show_league_task_chain.h"

#include "framework/screens/scene_loading_system.h"
#include "game/meta/league/league_tasks.h"
#include "game/shell/systems/fetch_league.h"

namespace Glintara::Tasks {

Engine::Task<> ShowLeagueTaskChain::Run() {
  if (!co_await Systems::FetchLeagueLeaderboard()) co_return;
  // The player may have gone on to a match.
  const auto& scenes = Qtr::Systems::SceneLoading::SceneLoadingSystem::Current();
  if (scenes.CurrentSceneName() == "LobbyScene") co_await ShowLeagueTask::Execute(true);
}

}  // namespace Glintara::Tasks
