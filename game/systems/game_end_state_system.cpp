/*
 * Compares what the player has before and after a match, and reports the match for tracking. The
 * end of a match stores the old counts, and the next change of the player's data gives the
 * differences. The report needs both that change and the move to the end screen, which can come in
 * either order, so whichever comes second sends it. Two flags carry this state between the
 * signals.
 */
#include "game/systems/game_end_state_system.h"

#include <string>
#include <utility>

#include "core/signals/signal_bus.h"
#include "game/duel/game_manager.h"
#include "game/shell/models/league_model.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/player_signals.h"
#include "game/shell/signals/scene_signals.h"
#include "game/systems/successful_response.h"
#include "game/tracking/league_tracking_helper.h"
#include "game/tracking/match_tracking.h"

namespace Glintara::Systems {

using Pennoro::Core::Signals::SignalBus;

GameEndStateSystem::GameEndStateSystem() {
  _listening += OnSuccessful<Network::Socket::Response::GameEndResponse>(
      "GameEndStateSystem", [this](const auto& response) { EndMatch(response); });
  _listening += SignalBus::Get<Config::UserInfoChangeResponseSignal>().AddListener(
      [this](const auto&) { TakeResult(); });
  _listening +=
      SignalBus::Get<Config::ChangeSceneSignal>().AddListener([this](const std::string& scene) {
        if (scene == Scenes::GameEnd) LeaveMatchScreen();
      });
}

// The counts must be taken here, while the player's data doesn't contain the result yet.
// `TrackLeague` comes after the response is stored, since it reads `_response`.
void GameEndStateSystem::EndMatch(const Network::Socket::Response::GameEndResponse& response) {
  const auto& user = Data::UserDataModel::Current();
  _response = response;
  Data::GameManager::Current().Update(response);
  _last_trophy_count = user.Trophy();
  _last_coin_count = user.Coins();
  _last_episode_index = user.EpisodeIndex();
  _is_game_end = true;
  _is_seen_to_its_end = false;
  TrackLeague();
}

// Players without a league are left out. With a streak multiplier of 2, a base change of 3 and a
// cached multiplier of 2, the reported change is 2 * 3 * 2 = 12. The product is computed in 64
// bits from its first factor on.
void GameEndStateSystem::TrackLeague() const {
  const auto& league = Data::LeagueModel::Current();
  if (league.UserLeague() == Data::ELeague::None) return;
  const auto& match = Data::GameManager::Current();
  const int streak =
      Data::StreakModel::Current().IsStreakActive() ? _response.StreakModeMultiplier : 1;
  Tracking::LeagueTrackingHelper::LeagueGameEnd(
      _response.Winner == match.Data().MyPosition,
      std::int64_t{streak} * _response.BaseBatteryChange * league.CachedMultiplier(),
      match.GameId());
}

void GameEndStateSystem::TakeResult() {
  // Takes only the first change after a match and clears the flag with it. Later changes, such as
  // a purchase, leave the differences as they are.
  if (!std::exchange(_is_game_end, false)) return;
  const auto& user = Data::UserDataModel::Current();
  _trophy_diff = user.Trophy() - _last_trophy_count;
  _coin_diff = user.Coins() - _last_coin_count;

  using namespace Tracking::GameEndTrackingHelper;
  SetGameEndResult(Data::GameManager::Current().HasWon() ? GameEndResultWin : GameEndResultLose);
  SetCoinChange(_coin_diff);
  SetTrophyChange(_trophy_diff);
  // The values above must be set before this, as they belong to the report.
  if (_is_seen_to_its_end) TrackGameEnd();
}

void GameEndStateSystem::LeaveMatchScreen() {
  _is_seen_to_its_end = true;
  // While the result is still awaited, only the flag is set, and `TakeResult` reports the match.
  if (!_is_game_end) Tracking::GameEndTrackingHelper::TrackGameEnd();
}

}  // namespace Glintara::Systems
