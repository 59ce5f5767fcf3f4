#pragma once

#include "backend/services/game_api.h"
#include "backend/services/router.h"
#include "backend/world/world.h"

namespace Glintara::Servers {

/// What players see of their league, and the chests that they get at its end.
class LeagueApi {
 public:
  LeagueApi(World& world, GameApi& game) : _world(world), _game(game) {}

  void AddTo(Router& router);

 private:
  Engine::HttpResponse ShowRankings(int player);
  Engine::HttpResponse GiveChest(int player);

  World& _world;
  GameApi& _game;
};

}  // namespace Glintara::Servers
