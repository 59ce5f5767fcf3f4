#pragma once

#include <functional>
#include <string>
#include <vector>

#include "backend/services/web_call.h"

namespace Glintara::Servers {

/// Knows which end point a request belongs to.
class Router {
 public:
  using Handler = std::function<Engine::HttpResponse(const WebCall&)>;

  /// A "*" in the path stands for anything between two slashes.
  void On(std::string method, const std::string& path, Handler handler);

  /// The answer of the request's end point; 404 when there is none.
  Engine::HttpResponse Answer(const Engine::HttpRequest& request) const;

 private:
  struct Route {
    std::string method;
    std::string name;
    std::vector<std::string> path;
    Handler handler;
  };

  std::vector<Route> _routes;
};

}  // namespace Glintara::Servers
