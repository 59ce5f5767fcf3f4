#pragma once

#include <cstdint>
#include <vector>

#include "game/shell/models/league_model.h"

/// The player's way through the leagues.
namespace Glintara::Tracking::LeagueTrackingHelper {

/// The player has joined a league. The event has the values from before that.
void LeagueStarted();
void LeagueGameStarted(std::int64_t game_id);
void LeagueGameEnd(bool has_won, std::int64_t earned_batteries, std::int64_t game_id);

// The offer to buy back a lost multiplier.
void SaveMultiplierSeen(std::int64_t cost);
void SaveMultiplierAccepted(std::int64_t cost);
void SaveMultiplierRejected(std::int64_t cost);
void SaveMultiplierSucceeded(std::int64_t cost);

void LeaderboardSeen(bool from_lobby);
void LeagueRulesSeen(bool from_lobby);
/// There must be a chest.
void LeagueEnded(const Data::LeagueRewardClaimResponse& claim);

}  // namespace Glintara::Tracking::LeagueTrackingHelper
