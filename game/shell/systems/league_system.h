#pragma once

#include "engine/runtime/lifetime.h"

namespace Glintara::Systems {

/// Keeps the league in step with the game server, and opens the way to its table.
class LeagueSystem {
 public:
  LeagueSystem();

  /// Shows the table of the player's league, or says why there is none.
  static void ShowLeagueRankings(bool is_from_league_page);

 private:
  Engine::Lifetime _listening;
};

}  // namespace Glintara::Systems
