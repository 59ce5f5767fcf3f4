#pragma once

namespace Glintara::Network::Rest {

/// Why the game's web API refuses what players ask about their league.
struct LeagueErrors {
  enum : int { UserNotFound = 70, NotInLeague = 71, NoRankings = 72, NoReward = 73 };
};

}  // namespace Glintara::Network::Rest
