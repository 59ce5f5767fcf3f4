#pragma once

#include <functional>
#include <string>
#include <utility>

#include "backend/services/repeated_answers.h"
#include "backend/services/router.h"
#include "backend/world/world.h"

namespace Glintara::Servers {

/// An answer like `{"error":73}`. What the code means depends on the end point; 0 is success.
Engine::HttpResponse GameError(int code);

/// What went well, as `{"error":0,"l":[...]}`.
template <Qorvel::Record Record>
struct Successful : Record {
  static void Members(auto& r, auto&& member) {
    member("error", 0);
    Record::Members(r, member);
  }
};
template <Qorvel::Record Record>
Engine::HttpResponse GameAnswer(Record record) {
  return Json(200, Successful<Record>{std::move(record)});
}

/// The game's own web API: lets players into the game, and tells them what there is to have.
class GameApi {
 public:
  explicit GameApi(World& world) : _world(world) {}

  using PlayerHandler = std::function<Engine::HttpResponse(const WebCall&, int player)>;

  void AddTo(Router& router);

  /// Lets only requests with a valid web token through, and tells `handler` whose it is.
  Router::Handler ForPlayer(PlayerHandler handler);

  void NoteLoss(const Engine::HttpRequest& request) { _repeated.NoteLoss(request); }

  /// The commands "build 2 3" and "terms 2". False for any other.
  bool Steer(const std::vector<std::string>& words);

  /// For requests that book something: one that is repeated after a lost answer gets the same
  /// answer, and books nothing.
  PlayerHandler Once(PlayerHandler handler);

 private:
  Engine::HttpResponse Login(const WebCall& call);
  Engine::HttpResponse BuyBoosters(const WebCall& call, int id);
  Engine::HttpResponse ListFriends(const WebCall& call, int id);

  World& _world;
  RepeatedAnswers _repeated;
  /// Builds below the first number must update, those below the second one may.
  int _lowest_build = 1;
  int _newest_build = 1;
  /// The version of the terms that players have to accept.
  int _terms = 1;
};

}  // namespace Glintara::Servers
