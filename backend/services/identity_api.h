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
  /// The number of a player's account is the player's number in the game plus this.
  static constexpr int FirstAccount = 3000000;

  explicit IdentityApi(World& world) : _world(world) {}

  void AddTo(Router& router);

  /// The player whose identity token comes with the request.
  std::optional<int> FindPlayer(const WebCall& call);
  /// Lets only requests with a valid identity token through, and tells `handler` whose it is.
  template <class Handler>
  auto SignedIn(Handler handler) {
    return [this, handler](const WebCall& call, const auto&... checked) {
      const auto player = FindPlayer(call);
      return player ? handler(call, *player, checked...) : RefuseSession();
    };
  }

 private:
  static Engine::HttpResponse RefuseSession();
  Engine::HttpResponse Refresh(const WebCall& call);
  Engine::HttpResponse Attach(Player player, const Person& person);

  /// From now on, friends find the player under the name that they know.
  void Connect(Player& player, const Person& person);
  Player FindOrAdd(const Person& person);
  /// Answers with the account and a fresh token. A device that is new to the account also gets a
  /// key.
  Engine::HttpResponse SignIn(const Player& player, bool is_new_install);

  World& _world;
};

}  // namespace Glintara::Servers
