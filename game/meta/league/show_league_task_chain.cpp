/*
 * Loads the league table and then opens it, provided that the player still waits for it in the
 * lobby with no popup in the way. A static weak pointer to the latest chain drops repeated
 * requests.
 */
#include "game/meta/league/show_league_task_chain.h"

#include <memory>

#include "framework/screens/popup_system.h"
#include "framework/screens/scene_loading_system.h"
#include "game/meta/league/league_tasks.h"
#include "game/shell/signals/scene_signals.h"
#include "game/systems/fetch_league.h"

namespace Glintara::Tasks {

Engine::Task<> ShowLeagueTaskChain::Run() {
  // Being weak, it does not keep a finished chain alive. Once that chain is released, lock() gives
  // null and the next request runs.
  static std::weak_ptr<ShowLeagueTaskChain> last;
  const auto running = last.lock();
  // A chain begun for another player does not block this one.
  if (running && running->_player == _player) co_return;  // who has tapped again
  last = std::static_pointer_cast<ShowLeagueTaskChain>(shared_from_this());
  if (!co_await Systems::FetchLeagueLeaderboard(true)) co_return;
  // The player may have left the lobby while the table was loading.
  using Qtr::Systems::SceneLoading::SceneLoadingSystem;
  if (SceneLoadingSystem::Current().StaysIn(Scenes::Lobby) &&
      !Qtr::Popups::PopupSystem::Current().CurrentPopup()) {
    co_await ShowLeagueTask::Execute(_is_from_league_page);
  }
}

}  // namespace Glintara::Tasks
