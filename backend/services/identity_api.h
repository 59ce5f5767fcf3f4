#pragma once

#include <optional>
#include <string>

#include "backend/services/router.h"
#include "backend/services/social_network.h"
#include "backend/world/world.h"

namespace Glintara::Servers {

/// The identity service: gives players an account, and lets them in again.
class IdentityApi {
 public:
  /// A player's account has this number more than the player in the game.
  static constexpr int FirstAccount = 3000000;

  explicit IdentityApi(World& world) : _world(world) {}

  void AddTo(Router& router);

  /// Whose identity token the request shows.
  std::optional<int> FindPlayer(const WebCall& call);
  /// Lets only those through who show one, and says who it is.
  Router::Handler SignedIn(std::function<Engine::HttpResponse(const WebCall&, int)> handler);

 private:
  Engine::HttpResponse Refresh(const WebCall& call);
  Engine::HttpResponse Attach(Player player, const Person& person);

  Player FindOrAdd(const Person& person);
  /// The account with a fresh token, and for a device that is new to it with a key of its own.
  Engine::HttpResponse SignIn(const Player& player, bool is_new_install);

  World& _world;
};

}  // namespace Glintara::Servers
