#pragma once

#include "backend/services/game_api.h"
#include "backend/services/identity_api.h"
#include "backend/services/router.h"
#include "backend/world/world.h"

namespace Glintara::Servers {

/// What games tell of themselves, and players of the game: telemetry, the steps of the login, the
/// remote log, and feedback with its files. Experiments are assigned here, too.
class ReportsApi {
 public:
  ReportsApi(World& world, IdentityApi& identity, GameApi& game)
      : _world(world), _identity(identity), _game(game) {}

  void AddTo(Router& router);

 private:
  Engine::HttpResponse TakeFeedback(const WebCall& call);
  Engine::HttpResponse TakeFile(const WebCall& call);
  void KeepNewest();

  World& _world;
  IdentityApi& _identity;
  GameApi& _game;
};

}  // namespace Glintara::Servers
