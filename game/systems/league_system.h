#pragma once

#include "engine/runtime/lifetime.h"

namespace Glintara::Systems {

/// Updates the `LeagueModel` with the messages of the game server, and opens the league's table.
class LeagueSystem {
 public:
  LeagueSystem();

  /// Shows the table of the player's league, or says why there is none.
  static void ShowLeagueRankings(bool is_from_league_page);

 private:
  Engine::Lifetime _listening;
};

}  // namespace Glintara::Systems
