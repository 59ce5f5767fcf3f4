#pragma once

#include <array>

#include "game/match3/moves/booster_type.h"

namespace Glintara::Servers {

struct Episode {
  const char* Name;
  int FirstTrophies;
  int LastTrophies;
  // The reward for reaching the episode.
  int Coins = 0;
  Core::Match3::EBoosterType AttackBooster{};
  Core::Match3::EBoosterType ScoreBooster{};
};

inline constexpr std::array Episodes = [] {
  using enum Core::Match3::EBoosterType;
  return std::array<Episode, 3>{{{"The Lagoon", 0, 49},
                                 {"Lantern Wood", 50, 199, 100, Ivy, LineBomb},
                                 {"Star Hill", 200, 500, 200, Mine, SlingShot}}};
}();

/// How many of each of its boosters an episode brings.
inline constexpr int BoostersOfAnEpisode = 3;

/// No player can have more trophies. Whoever has them plays in leagues.
inline constexpr int MostTrophies = Episodes.back().LastTrophies;

}  // namespace Glintara::Servers
