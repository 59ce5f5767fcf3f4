#pragma once

#include <array>
#include <optional>

#include "backend/duels/leagues.h"
#include "backend/world/world.h"
#include "game/match3/moves/chosen_boosters.h"

namespace Glintara::Servers {

/// What a win or a loss is worth, before it is multiplied.
namespace BasePrizes {
inline constexpr int Coins = 50;
inline constexpr int Trophies = 10;
inline constexpr int LostTrophies = 5;
inline constexpr int Batteries = 10;  // points in a league
inline constexpr int StreakMultiplier = 2;
/// How many coins it costs to keep the multiplier after a loss.
constexpr int CostOfMultiplier(int index) {
  return 100 * Leagues::Multipliers.at(index);
}
}  // namespace BasePrizes

/// How a match has ended for one of its players.
struct DuelResult {
  int Player = 0;
  Data::ChosenBoosters Boosters;
  bool HasWon = false;
  /// A friend's challenge: nothing is at stake.
  bool IsChallenge = false;
};

/// What the result has brought beside trophies and coins.
struct Prize {
  /// The number of the episode that the player has just reached.
  std::optional<int> Episode;
  /// For the league in which the match was played.
  std::optional<int> Batteries;
  bool HasJoinedLeague = false;
};

Prize BookResult(World& world, Leagues& leagues, const DuelResult& result);

}  // namespace Glintara::Servers
