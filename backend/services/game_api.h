#pragma once

#include <functional>
#include <string>

#include "backend/services/repeated_answers.h"
#include "backend/services/router.h"
#include "backend/world/world.h"

namespace Glintara::Servers {

/// `{"error":73}`: what the game makes of it depends on the end point; 0 is success.
Engine::HttpResponse GameError(int code);

/// The game's own web API: lets players into the game, and tells them what there is to have.
class GameApi {
 public:
  explicit GameApi(World& world) : _world(world) {}

  using PlayerHandler = std::function<Engine::HttpResponse(const WebCall&, int player)>;

  void AddTo(Router& router);

  /// Lets only those through who show a web token, and says who it is.
  Router::Handler ForPlayer(PlayerHandler handler);

  void NoteLoss(const Engine::HttpRequest& request) { _repeated.NoteLoss(request); }

  /// "build 2 3", "terms 2". False for other words.
  bool Steer(const std::vector<std::string>& words);

  /// For what books something: asked again after a lost answer, it gives the same one.
  PlayerHandler Once(PlayerHandler handler);

 private:
  Engine::HttpResponse Login(const WebCall& call);
  Engine::HttpResponse BuyBoosters(const WebCall& call, int id);
  Engine::HttpResponse ListFriends(const WebCall& call, int id);

  World& _world;
  RepeatedAnswers _repeated;
  /// Older builds must update, or may.
  int _lowest_build = 1;
  int _newest_build = 1;
  /// The version that players have to accept.
  int _terms = 1;
};

}  // namespace Glintara::Servers
