#pragma once

#include <cstdint>
#include <vector>

#include "engine/runtime/current.h"
#include "game/protocol/messages/player_responses.h"
#include "game/protocol/web/episodes_response.h"

namespace Glintara::Data {

/// The episodes, through which players climb to the leagues.
class EpisodesModel {
 public:
  static constexpr int EpisodeCount = 3;
  static constexpr int LastEpisode = EpisodeCount - 1;

  static EpisodesModel& Current() { return *Engine::current<EpisodesModel>; }

  /// Changes nothing when there are too few episodes.
  void SetEpisodes(std::vector<Episode> episodes);

  bool IsLoaded() const { return !_episodes.empty(); }
  /// All of them, or none.
  const std::vector<Episode>& Episodes() const { return _episodes; }
  /// 0 for an episode that isn't loaded.
  int GetEpisodeTrophyUpper(int episode_index) const;
  /// Where the last episode ends, and the leagues begin.
  int GetMaxTrophy() const { return GetEpisodeTrophyUpper(LastEpisode); }

  /// The player has reached another episode.
  void SetEpisodeIncreaseInfo(const Network::Socket::Response::EpisodeIncreasedResponse& response);
  /// True until `FetchEpisodeUnlockInfo` is called.
  bool IsEpisodeIncreased() const { return _is_episode_increased; }
  const Network::Socket::Response::EpisodeIncreasedResponse& FetchEpisodeUnlockInfo();
  const Network::Socket::Response::EpisodeIncreasedResponse& EpisodeUnlockInfo() const {
    return _episode_increase_info;
  }
  std::int64_t GetEpisodeCoin() const { return _episode_increase_info.CoinsWon; }

 private:
  std::vector<Episode> _episodes;
  Network::Socket::Response::EpisodeIncreasedResponse _episode_increase_info;
  bool _is_episode_increased = false;

  Engine::MakeCurrent<EpisodesModel> _current{*this};
};

}  // namespace Glintara::Data
