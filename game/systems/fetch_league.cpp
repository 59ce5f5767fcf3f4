/*
 * Asks the web API for league data and hands the answers to the `LeagueModel`. Names of players go
 * through the `FriendsSystem` first, so the model gets them as the player may read them. The table
 * is stored when the reward definitions have been dealt with. A claim is stored at once, and then
 * waits for the game server to report the player's new possessions.
 */
#include "game/systems/fetch_league.h"

#include <utility>

#include "core/tasks/task_timeouts.h"
#include "engine/runtime/waits.h"
#include "framework/screens/scene_loading_system.h"
#include "framework/web/web_service.h"
#include "game/protocol/connection/game_service.h"
#include "game/protocol/messages/player_responses.h"
#include "game/shell/error_popups.h"
#include "game/shell/models/league_model.h"
#include "game/shell/signals/scene_signals.h"
#include "game/systems/friends_system.h"

namespace Glintara::Systems {

using namespace std::chrono_literals;
using Data::LeagueModel;
using Engine::Task;
using Qtr::Web::WebService;

namespace {

// Changes its own copy of the answer. While the friends aren't loaded, their names are shortened
// like those of strangers.
template <class Response>
Response WithShownNames(Response response) {
  for (Data::LeaderboardData& player : response.Leaderboard) {
    player.UserName = FriendsSystem::Current().ShownName(player.UserId, player.UserName);
  }
  return response;
}

Task<> FetchLeagueRewardDefinitions() {
  const auto answer = co_await WebService::Current().Get<Data::LeagueRewardDefinitionResponse>(
      "league/reward-definition");
  if (!answer.IsSuccessful()) co_return;
  LeagueModel::Current().InitializeLeagueRewardDefinition(answer.SuccessValue());
}

Task<> Claim() {
  using Network::Socket::Response::UserInfoChangeResponse;
  // Declared before the handle whose listener writes to it, so it is destroyed after it.
  bool has_changed = false;
  // Listens before it asks, because the change can arrive ahead of the web answer. It would be
  // missed otherwise, and the wait below would go on.
  const Engine::Handle listening =
      Network::GameService::Current().RegisterForResponse<UserInfoChangeResponse>(
          [&has_changed](const auto&) { has_changed = true; });
  const auto answer =
      co_await WebService::Current().Get<Data::LeagueRewardClaimResponse>("league/claim");
  if (!answer.IsSuccessful()) co_return;
  // Saved before the wait, so the result is kept even if the change is never reported.
  LeagueModel::Current().SaveRewardClaimResponse(WithShownNames(answer.SuccessValue()));
  co_await Engine::Until([&has_changed] { return has_changed; });
}

}  // namespace

Task<bool> FetchLeagueLeaderboard(bool has_player_asked) {
  // Runs alongside the request for the rankings. If it fails, it still ends normally, and the
  // table comes without new definitions.
  const Task<> definitions = FetchLeagueRewardDefinitions();
  const auto rankings =
      co_await WebService::Current().Get<Data::LeagueRankingData>("league/rankings");
  if (rankings.IsSuccessful()) {
    co_await definitions;
    LeagueModel::Current().InitializeLeagueLeaderboard(WithShownNames(rankings.SuccessValue()));
    co_return true;
  }
  // Whoever has begun to play meanwhile isn't bothered with it.
  using Qtr::Systems::SceneLoading::SceneLoadingSystem;
  if (!SceneLoadingSystem::Current().StaysIn(Scenes::Lobby)) co_return false;
  const int error = rankings.ErrorValue();
  // So a 404, or an error 70 within a readable answer, is told even to those who haven't asked.
  const bool has_answer = error != 0 && error != 200;  // 0 is no answer, 200 an unreadable one
  if (has_answer) {
    LeaguePopupHelper::ShowLeagueTaskFailPopup(error);
  } else if (has_player_asked) {
    ShowSorry("Lobby/unreachable", {});
  }
  co_return false;
}

Task<> FetchLeagueRewardData() {
  if (LeagueModel::Current().ClaimInfoFetched()) co_return;
  // Only the waiting ends after 5 s. `Claim` runs on and can still save a late answer.
  co_await Qorvel::Core::Tasks::QTaskExtensions::EndsWithin(Claim(), 5s);
}

}  // namespace Glintara::Systems
