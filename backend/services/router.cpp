/*
 * Finds the handler for a request by trying the routes in the order in which they were added; the
 * first that fits answers. Handlers added with On go through Alone, which holds the world's mutex
 * and books their changes together. Those added directly with Add get neither.
 */
#include "backend/services/router.h"

#include <algorithm>
#include <chrono>
#include <optional>
#include <thread>

#include "core/logging/secrets.h"
#include "engine/runtime/console.h"

namespace Glintara::Servers {

using Engine::HttpResponse;
using Qorvel::Core::Net::MaskSecrets;

namespace {

// A slash at the end counts: "/a/b" gives "a" and "b", but "/a/" gives "a" and an empty part, so
// it doesn't fit the route "/a".
std::vector<std::string> Split(std::string_view path) {
  std::vector<std::string> parts;
  while (!path.empty()) {
    path.remove_prefix(1);  // the slash
    const auto end = std::min(path.find('/'), path.size());
    parts.emplace_back(path.substr(0, end));
    path.remove_prefix(end);
  }
  return parts;
}

/// The parts that stand where `pattern` has a "*"; nothing when the path is another one.
std::optional<std::vector<std::string>> Match(const std::vector<std::string>& pattern,
                                              const std::vector<std::string>& path) {
  // A "*" takes exactly one part, so the lengths must agree.
  if (pattern.size() != path.size()) return {};
  std::vector<std::string> parts;
  for (std::size_t i = 0; i < path.size(); ++i) {
    if (pattern[i] == "*") {
      parts.push_back(path[i]);
    } else if (pattern[i] != path[i]) {
      return {};
    }
  }
  return parts;
}

/// Logs only the path: the rest of an address may hold secrets.
void Log(const std::string& method, const std::string& path, int status) {
  Engine::Console::Log(method + ' ' + path + ' ' + std::to_string(status));
}

}  // namespace

void Router::Add(std::string method, const std::string& path, Handler handler) {
  _routes.push_back({std::move(method), path, Split(path), std::move(handler)});
}

HttpResponse Router::Alone(const std::function<HttpResponse()>& answer) const {
  // At most 21 tries with 20 pauses between them, about two seconds of waiting, before the
  // exception goes to the caller.
  for (int tries = 20;; --tries) {
    try {
      const std::scoped_lock one_at_a_time(_world.mutex);
      HttpResponse response;
      _world.database.Book([&] { response = answer(); });
      return response;
    } catch (const StoreIsBusy&) {
      if (tries == 0) throw;
    }
    // The lock is already released here, so others can use the world during the pause.
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
  }
}

Engine::HttpResponse Router::Answer(const Engine::HttpRequest& request) const {
  const auto path = Split(std::string_view(request.url).substr(0, request.url.find('?')));
  for (const auto& route : _routes) {
    if (route.method != request.method) continue;
    auto parts = Match(route.path, path);
    if (!parts) continue;
    HttpResponse response = route.handler({request, *std::move(parts)});
    Log(request.method, route.name, response.status);
    return response;
  }
  Log(request.method, MaskSecrets(request.url.substr(0, 100)), 404);
  return Json(404, "{}");
}

}  // namespace Glintara::Servers
