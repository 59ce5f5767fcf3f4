#pragma once

#include <map>
#include <string>
#include <vector>

#include "backend/services/router.h"
#include "backend/world/world.h"

namespace Glintara::Servers {

/// All that the game asks over HTTP.
class WebServices {
 public:
  explicit WebServices(World& world);

  Engine::HttpResponse Answer(const Engine::HttpRequest& request);

  /// False for words that it doesn't know.
  bool Steer(const std::vector<std::string>& words);

 private:
  World& _world;
  Router _router;
};

}  // namespace Glintara::Servers
