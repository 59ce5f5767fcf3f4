#pragma once

#include <deque>
#include <semaphore>
#include <string>
#include <string_view>
#include <vector>

#include "backend/services/faults.h"
#include "backend/services/game_api.h"
#include "backend/services/identity_api.h"
#include "backend/services/league_api.h"
#include "backend/services/legal_api.h"
#include "backend/services/payments_api.h"
#include "backend/services/reports_api.h"
#include "backend/services/router.h"
#include "backend/services/shop_api.h"
#include "backend/services/telemetry.h"
#include "backend/world/world.h"

namespace Glintara::Servers {

/// Answers all that games ask over HTTP.
class WebServices {
 public:
  explicit WebServices(World& world);

  /// An answer with the status 0 stands for one that got lost.
  Engine::HttpResponse Answer(const Engine::HttpRequest& request);
  /// The client didn't get its answer, and will ask again.
  void NoteLoss(const Engine::HttpRequest& request);

  /// The bodies of the last requests to a path, the newest one last.
  std::vector<std::string> Requests(std::string_view path) const;

  /// The last events that games have told telemetry, the newest one last.
  std::vector<Telemetry::Event> Events() const;

  /// Carries out a command for the web services, see backend/README.md. False for an unknown one.
  bool Steer(const std::vector<std::string>& words);

 private:
  struct Request {
    std::string path;
    std::string body;
  };

  Engine::HttpResponse CarryOut(const Engine::HttpRequest& request);
  void Remember(const Engine::HttpRequest& request);

  World& _world;
  IdentityApi _identity{_world};
  GameApi _game{_world};
  ShopApi _shop{_world, _identity};
  PaymentsApi _payments{_world, _identity, _shop};
  LeagueApi _league{_world, _game};
  ReportsApi _reports{_world, _identity, _game};
  LegalApi _legal{_world, _identity};
  Router _router{_world};
  /// So many requests are read and checked at once, as each may take much memory.
  std::counting_semaphore<> _places{8};
  Faults _faults;
  std::deque<Request> _requests;
  std::size_t _requests_size = 0;
};

}  // namespace Glintara::Servers
