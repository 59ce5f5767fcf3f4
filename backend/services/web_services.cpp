#include "backend/services/web_services.h"

#include "engine/runtime/console.h"

namespace Glintara::Servers {

WebServices::WebServices(World& world) : _world(world) {
  _router.On("GET", "/", [](const WebCall&) { return Json(200, "{}"); });
}

Engine::HttpResponse WebServices::Answer(const Engine::HttpRequest& request) {
  const std::scoped_lock one_at_a_time(_world.mutex);
  try {
    return _router.Answer(request);
  } catch (...) {
    Engine::Console::Exception(std::current_exception());
    return Json(500, "{}");
  }
}

bool WebServices::Steer(const std::vector<std::string>&) {
  return false;
}

}  // namespace Glintara::Servers
