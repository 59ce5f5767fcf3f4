/*
 * Keeps the list of episodes and the news that the player has reached another one. The list is
 * either empty or exactly `EpisodeCount` long, which is why checking `IsLoaded` and the index is
 * enough before a row is read.
 */
#include "game/shell/models/episodes_model.h"

#include <utility>

#include "framework/log/qtr_logger.h"
#include "game/shell/models/server_numbers.h"

namespace Glintara::Data {

using Qtr::Systems::Logging::QtrLogger;

void EpisodesModel::SetEpisodes(std::vector<Episode> episodes) {
  if (episodes.size() < EpisodeCount) {
    QtrLogger::Error("[EpisodesModel]::SetEpisodes Too few episodes");
    return;
  }
  // Surplus episodes are dropped: of five, the first three stay.
  episodes.resize(EpisodeCount);
  _episodes = std::move(episodes);
}

int EpisodesModel::GetEpisodeTrophyUpper(int episode_index) const {
  if (!IsLoaded() || episode_index < 0 || episode_index > LastEpisode) {
    QtrLogger::Error("[EpisodesModel]: Upper Trophy Index invalid");
    return 0;
  }
  return _episodes[static_cast<std::size_t>(episode_index)].TrophyUpper;
}

void EpisodesModel::SetEpisodeIncreaseInfo(
    const Network::Socket::Response::EpisodeIncreasedResponse& response) {
  _episode_increase_info = response;
  _episode_increase_info.CoinsWon = Amount(response.CoinsWon);
  _is_episode_increased = true;
}

// Clears just the flag. The info stays, so `EpisodeUnlockInfo` and `GetEpisodeCoin` still work
// afterwards.
const Network::Socket::Response::EpisodeIncreasedResponse& EpisodesModel::FetchEpisodeUnlockInfo() {
  _is_episode_increased = false;
  return _episode_increase_info;
}

}  // namespace Glintara::Data
