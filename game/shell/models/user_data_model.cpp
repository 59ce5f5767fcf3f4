/*
 * Lays answers from the game server over the player's data, with amounts limited as they arrive
 * and the episode index limited when it is read.
 */
#include "game/shell/models/user_data_model.h"

#include <algorithm>

#include "game/shell/models/episodes_model.h"
#include "game/shell/models/server_numbers.h"

namespace Glintara::Data {

void UserDataModel::Update(const Network::Socket::Response::AuthenticateResponse& response) {
  _name = response.Name.value_or("");
  _coins = Amount(response.Coins);
  _trophy = Amount(response.Trophy);
  _last_game_data = response.GameState;
  _episode_index = response.EpisodeIndex;
  _game_count = response.GameCount;
}

// Leaves the name, game count and last game as the sign-in has set them.
void UserDataModel::Update(const Network::Socket::Response::UserInfoChangeResponse& response) {
  _coins = Amount(response.Coins);
  _trophy = Amount(response.Trophies);
  _episode_index = response.EpisodeIndex;
}

int UserDataModel::EpisodeIndex() const {
  return std::clamp(_episode_index, 0, EpisodesModel::LastEpisode);
}

bool UserDataModel::HasFinishedAllEpisodes() const {
  const auto& episodes = EpisodesModel::Current();
  // Without episodes the maximum is 0, which any number of trophies would reach, so they must be
  // loaded first.
  return episodes.IsLoaded() && _trophy >= episodes.GetMaxTrophy();
}

}  // namespace Glintara::Data
