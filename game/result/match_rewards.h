#pragma once

#include <cstdint>
#include <optional>

#include "game/protocol/messages/match_responses.h"

namespace Glintara::Views::Game {

struct MatchReward {
  std::int64_t Base = 0;  // below 0 for a loss
  std::int64_t StreakMultiplier = 1;
  std::int64_t LeagueMultiplier = 1;

  /// Replaces the calculated total with the one that the server has counted.
  void SetTotal(std::int64_t total);
  std::int64_t Total() const { return Base * StreakMultiplier * LeagueMultiplier; }
  friend bool operator==(const MatchReward&, const MatchReward&) = default;
};

/// What the player had when the match ended, as far as it changes what the match brings.
struct RewardTerms {
  std::int64_t Trophies = 0;
  std::int64_t MaxTrophies = 0;  // with so many trophies, a match brings batteries instead
  bool IsStreakActive = false;
  int LeagueMultiplier = 1;
};

/// What a match has brought, or cost.
struct MatchRewards {
  static MatchRewards Of(const Network::Socket::Response::GameEndResponse& end, bool has_won,
                         const RewardTerms& terms);

  std::optional<MatchReward> Trophies;
  std::optional<MatchReward> Batteries;
  std::optional<MatchReward> Coins;
};

/// The amounts on the screen while it counts from one to another, one for each step.
constexpr int CountSteps = 8;
std::int64_t CountUp(std::int64_t from, std::int64_t to, int step);

}  // namespace Glintara::Views::Game
