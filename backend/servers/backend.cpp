#include "backend/servers/backend.h"

#include <algorithm>
#include <sstream>
#include <system_error>
#include <vector>

#include "backend/world/steer_world.h"
#include "engine/storage/files.h"

namespace Glintara::Servers {

using Engine::HttpRequest;
using Engine::HttpResponse;

namespace {

constexpr Engine::Seconds UpdateTime{0.01};

void WriteFile(const std::filesystem::path& file, const std::string& text) {
  if (const auto error = Engine::ReplaceFile(file, text)) throw std::system_error(error, file);
}

}  // namespace

Backend::Backend(Engine::Clock& clock, Engine::Random& random, const BackendOptions& options)
    : _options(options),
      _world(clock, random, options.Store),
      _last_request(clock.RealTime()),
      _updates(clock.Every(UpdateTime, [this] {
        const std::scoped_lock one_at_a_time(_world.mutex);
        _duels.Update();
      })) {}

Backend::~Backend() = default;

void Backend::Listen() {
  Engine::HttpServer::Options options{
      .port = _options.Port,
      .on_lost = [this](const HttpRequest& request) { _services.NoteLoss(request); }};
  if (!_options.Store.empty()) {
    const auto folder = _options.Store.parent_path();
    options.certificate = _world.keys.Certificate();
    WriteFile(folder / "certificate.pem", options.certificate->certificate);
    WriteFile(folder / "store-private.pem", _world.keys.StoreKey());
    WriteFile(folder / "store-public.pem", _world.keys.PublicStoreKey());
  }
  _web_server.emplace([this](const HttpRequest& request) { return Answer(request); }, options);
}

HttpResponse Backend::Answer(HttpRequest request) {
  if (const auto host = request.url.find("://"); host != std::string::npos) {
    request.url.erase(0, std::min(request.url.find('/', host + 3), request.url.size()));
  }
  _last_request = _world.clock.RealTime();
  return _services.Answer(request);
}

std::unique_ptr<Wire> Backend::Connect() {
  return std::make_unique<Wire>(_world, _duels);
}

std::string Backend::GameToken(int player) {
  const std::scoped_lock one_at_a_time(_world.mutex);
  return _world.tokens.Give(TokenKind::Game, player, _world.Now());
}

bool Backend::Steer(std::string_view words) {
  std::istringstream line{std::string(words)};
  std::vector<std::string> all;
  for (std::string word; line >> word;) all.push_back(word);
  if (all.empty()) return true;
  const std::scoped_lock one_at_a_time(_world.mutex);
  if (all[0] == "stop") _is_stopped = true;
  const bool is_known = SteerWorld(_world, all) || _services.Steer(all);
  return _duels.Steer(all) || is_known || _is_stopped;
}

Engine::Seconds Backend::Quiet() const {
  const std::scoped_lock one_at_a_time(_world.mutex);
  if (!_duels.IsIdle()) return Engine::Seconds(0);
  return _world.clock.RealTime() - _last_request.load();
}

}  // namespace Glintara::Servers
