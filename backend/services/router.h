#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "backend/services/web_call.h"
#include "backend/world/world.h"

namespace Glintara::Servers {

/// Knows which end point a request belongs to.
class Router {
 public:
  using Handler = std::function<Engine::HttpResponse(const WebCall&)>;

  explicit Router(World& world) : _world(world) {}

  /// For a handler that doesn't need the world, also while nothing can be booked.
  void Add(std::string method, const std::string& path, Handler handler);

  /// A "*" in the path stands for anything between two slashes. The handler has the world for
  /// itself, and what it books is kept as a whole, or not at all.
  void On(std::string method, const std::string& path, Handler handler) {
    Add(std::move(method), path, [this, handler = std::move(handler)](const WebCall& call) {
      return Alone([&] { return handler(call); });
    });
  }
  /// The same for a handler that needs something that takes long to find out. `check` does so while
  /// others have the world.
  template <class Check, class CheckedHandler>
  void On(std::string method, const std::string& path, Check check, CheckedHandler handler) {
    Add(std::move(method), path, [this, check, handler](const WebCall& call) {
      const auto checked = check(call);
      return Alone([&] { return handler(call, checked); });
    });
  }

  /// The answer of the request's end point; 404 when there is none.
  Engine::HttpResponse Answer(const Engine::HttpRequest& request) const;

 private:
  Engine::HttpResponse Alone(const std::function<Engine::HttpResponse()>& answer) const;

  struct Route {
    std::string method;
    std::string name;
    std::vector<std::string> path;
    Handler handler;
  };

  World& _world;
  std::vector<Route> _routes;
};

}  // namespace Glintara::Servers
