#include "backend/services/router.h"

#include <utility>

namespace Glintara::Servers {

namespace {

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

}  // namespace

void Router::On(std::string method, const std::string& path, Handler handler) {
  _routes.push_back({std::move(method), Split(path), std::move(handler)});
}

Engine::HttpResponse Router::Answer(const Engine::HttpRequest& request) const {
  const auto end = std::min(request.url.find('?'), request.url.size());
  WebCall call{.request = request,
               .path = request.url.substr(0, end),
               .query = request.url.substr(std::min(end + 1, request.url.size())),
               .parts = {}};
  const auto path = Split(call.path);
  for (const auto& route : _routes) {
    if (route.method != request.method) continue;
    if (auto parts = Match(route.path, path)) {
      call.parts = *std::move(parts);
      return route.handler(call);
    }
  }
  return Json(404, "{}");
}

}  // namespace Glintara::Servers
