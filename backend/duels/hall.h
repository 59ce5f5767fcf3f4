#pragma once

#include <algorithm>
#include <cstdint>
#include <map>

#include "backend/duels/leagues.h"
#include "backend/world/world.h"
#include "game/match3/tiles/board.h"

namespace Glintara::Servers {

/// What all tables share.
struct Hall {
  explicit Hall(World& its_world) : world(its_world) {}

  /// The id of a new match: the current time in Unix milliseconds, or a little later, so that no
  /// two are alike. Clients remember the ids of old matches.
  std::int64_t NextGameId() {
    last_game_id = std::max(last_game_id + 1, Engine::UnixMilliseconds(world.clock.UtcNow()));
    return last_game_id;
  }

  World& world;
  Leagues leagues{world};
  std::int64_t last_game_id = 0;
  /// By player: the board for the next match, if somebody has asked for a certain one.
  std::map<int, Core::Match3::Board> boards;
};

}  // namespace Glintara::Servers
