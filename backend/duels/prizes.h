#pragma once

#include <array>
#include <optional>

#include "backend/duels/leagues.h"
#include "backend/world/world.h"
#include "game/match3/duel/game_data.h"

namespace Glintara::Servers {

/// What a win or a loss is worth, before it is multiplied.
namespace BasePrizes {
inline constexpr int Coins = 50;
inline constexpr int Trophies = 10;
inline constexpr int LostTrophies = 5;
inline constexpr int Batteries = 10;  // points in a league
inline constexpr int StreakMultiplier = 2;
/// For keeping it after a loss.
constexpr int CostOfMultiplier(int index) {
  return 100 * Leagues::Multipliers.at(index);
}
}  // namespace BasePrizes

/// How a match has ended for one of its players.
struct MatchResult {
  int Player = 0;
  Data::BoosterSelection Boosters;
  bool HasWon = false;
  /// Of a friend: nothing is at stake.
  bool IsChallenge = false;
};

/// What else the result has brought.
struct Prize {
  /// The number of a new one.
  std::optional<int> Episode;
  /// In the league that the player was in before.
  struct LeagueResult {
    int Batteries = 0;
    int OldMultiplierIndex = 0;
  };
  std::optional<LeagueResult> League;
  bool HasJoinedLeague = false;
};

Prize BookResult(World& world, Leagues& leagues, const MatchResult& result);

}  // namespace Glintara::Servers
