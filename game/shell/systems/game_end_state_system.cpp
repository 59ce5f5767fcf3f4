/*
 * Works out what a match has brought the player. The end of the match and the new totals arrive as
 * separate messages: `EndMatch` notes the old totals, and `TakeResult` subtracts them once the
 * user's data has changed.
 */
#include "game/shell/systems/game_end_state_system.h"

#include <utility>

#include "core/signals/signal_bus.h"
#include "game/match3/duel/game_manager.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/player_signals.h"
#include "game/shell/systems/successful_response.h"

namespace Glintara::Systems {

using Pennoro::Core::Signals::SignalBus;

GameEndStateSystem::GameEndStateSystem() {
  _listening += OnSuccessful<Network::Socket::Response::GameEndResponse>(
      "GameEndStateSystem", [this](const auto& response) { EndMatch(response); });
  _listening += SignalBus::Get<Config::UserInfoChangeResponseSignal>().AddListener(
      [this](const auto&) { TakeResult(); });
}

void GameEndStateSystem::EndMatch(const Network::Socket::Response::GameEndResponse& response) {
  const auto& user = Data::UserDataModel::Current();
  _response = response;
  Data::GameManager::Current().Update(response);
  _last_trophy_count = user.Trophy();
  _last_coin_count = user.Chips();
  _last_episode_index = user.EpisodeIndex();
  _is_game_end = true;
}

void GameEndStateSystem::TakeResult() {
  // Takes only the first change after a match; later ones, which may have other causes, leave the
  // result alone.
  if (!std::exchange(_is_game_end, false)) return;
  const auto& user = Data::UserDataModel::Current();
  // A loss is negative: from 120 trophies to 112 gives -8.
  _trophy_diff = user.Trophy() - _last_trophy_count;
  _coin_diff = user.Chips() - _last_coin_count;
}

}  // namespace Glintara::Systems
