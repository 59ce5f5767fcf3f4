#pragma once

#include <array>
#include <optional>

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
}  // namespace BasePrizes

/// How a match has ended for one of its players.
struct MatchResult {
  int Player = 0;
  Data::BoosterSelection Boosters;
  bool HasWon = false;
  /// Of a friend: nothing is at stake.
  bool IsChallenge = false;
};

/// Books the result, and returns the number of the episode that it has led into.
std::optional<int> BookResult(World& world, const MatchResult& result);

}  // namespace Glintara::Servers
