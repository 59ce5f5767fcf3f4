#pragma once

#include <array>

namespace Glintara::Servers {

struct Episode {
  const char* Name;
  int FirstTrophies;
  int LastTrophies;
};

inline constexpr std::array<Episode, 3> Episodes{
    {{"The Lagoon", 0, 49}, {"Lantern Wood", 50, 199}, {"Star Hill", 200, 500}}};

/// Nobody has more trophies: the client takes exactly this number for "plays in leagues".
inline constexpr int MostTrophies = Episodes.back().LastTrophies;

}  // namespace Glintara::Servers
