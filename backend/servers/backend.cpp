#include "backend/servers/backend.h"

#include <algorithm>
#include <sstream>
#include <system_error>
#include <vector>

#include "backend/world/steer_world.h"
#include "engine/storage/files.h"

namespace Glintara::Servers {

using Engine::Certificate;
using Engine::HttpRequest;
using Engine::HttpResponse;

namespace {

constexpr Engine::Seconds UpdateTime{0.01};
constexpr int CertificateDays = 3650;

/// The same one at every start, so that running games go on trusting it.
Certificate CertificateOf(Database& database) {
  const auto find = [&](const char* name) {
    return database.Get<std::string>("SELECT pem FROM key WHERE name = ?", name);
  };
  if (auto certificate = find("certificate"))
    return {*certificate, find("certificate-key").value()};
  auto made = Certificate::SelfSigned("DNS:localhost,IP:127.0.0.1", CertificateDays);
  database.Book([&] {
    database.Run("INSERT INTO key VALUES ('certificate', ?)", made.certificate);
    database.Run("INSERT INTO key VALUES ('certificate-key', ?)", made.key);
  });
  return made;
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
    options.certificate = CertificateOf(_world.database);
    const auto file = _options.Store.parent_path() / "certificate.pem";
    if (const auto error = Engine::ReplaceFile(file, options.certificate->certificate)) {
      throw std::system_error(error, file);
    }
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
  return _world.clock.RealTime() - _last_request.load();
}

}  // namespace Glintara::Servers
