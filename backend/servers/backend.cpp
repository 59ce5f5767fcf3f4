/*
 * Joins the web services and the game server, which share one world, to sockets and to the
 * commands of a tester. Listen opens the web server first and the game port second, and with a
 * store on disk it leaves the certificate, the keys and the ports beside it. Bytes from a game go
 * through Serve to the duel server, whose messages return through a SocketLine. The update timer,
 * Serve and Steer each take the world's mutex before they touch the duels, so that only one of
 * them changes them at a time.
 */
#include "backend/servers/backend.h"

#include <algorithm>
#include <atomic>
#include <sstream>
#include <system_error>

#include "backend/settings/client_settings.h"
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

/// The game server's line to a client through a socket.
class SocketLine final : public Line {
 public:
  explicit SocketLine(std::shared_ptr<Engine::TcpStream> client) : _client(std::move(client)) {}

  void Write(std::string bytes) override {
    // The check comes before the new bytes are counted, so the backlog can pass the limit by one
    // message. Messages of 44 bytes count as 300 each: after 3496 unread ones the backlog is
    // 1048800, above 1048576, and the next Write closes the connection.
    if (*_backlog > LargestBacklog) return Close();
    const std::size_t size = bytes.size() + WriteSize;
    *_backlog += size;
    // The continuation holds the counter itself and not this line, because a write can end after
    // the line is gone.
    _client->Write(std::move(bytes))
        .Then([size, backlog = _backlog](const Engine::Task<>& writing) {
          *backlog -= size;
          writing.Error();  // a failed write needs no answer here: the next read fails, too
        });
  }
  void Close() override { _client->Close(); }

 private:
  /// In bytes. A client that leaves more unread has stopped listening.
  static constexpr std::size_t LargestBacklog = 1 << 20;
  /// How much memory each write takes beside its bytes.
  static constexpr std::size_t WriteSize = 256;

  const std::shared_ptr<Engine::TcpStream> _client;
  const std::shared_ptr<std::atomic<std::size_t>> _backlog =
      std::make_shared<std::atomic<std::size_t>>(0);
};

}  // namespace

// The header declares _updates last: the timer starts when all that it uses exists, and its handle
// is the first member to go.
Backend::Backend(Engine::Clock& clock, Engine::Random& random, const BackendOptions& options)
    : _options(options),
      _world(clock, random, options.Store),
      _last_sign(clock.RealTime()),
      _updates(clock.Every(UpdateTime, [this] {
        const std::scoped_lock one_at_a_time(_world.mutex);
        _duels.Update();
        // A running duel counts as a sign of a game, even when no web request comes for a long
        // time.
        if (!_duels.IsIdle()) _last_sign = _world.clock.RealTime();
      })) {}

Backend::~Backend() {
  // Without the listener no new client can come in while the duels stop. The lock ends with this
  // body, before the mutex is destroyed with the world.
  _game_listener.reset();
  const std::scoped_lock one_at_a_time(_world.mutex);
  _duels.Stop();
}

void Backend::Listen() {
  Engine::HttpServer::Options options{
      .port = _options.Port,
      .on_lost = [this](const HttpRequest& request) { _services.NoteLoss(request); }};
  if (!_options.Store.empty()) {
    const auto folder = _options.Store.parent_path();
    options.certificate = _world.keys.Certificate(_world.UtcNow());
    WriteFile(folder / "certificate.pem", options.certificate->certificate);
    WriteStoreKeys(folder);
  }
  _world.database.StopWaiting();
  _web_server.emplace([this](const HttpRequest& request) { return Answer(request); }, options);
  {
    const std::scoped_lock one_at_a_time(_world.mutex);
    _world.web_address = std::string(options.certificate ? "https" : "http") + "://localhost" +
                         Url().substr(Url().rfind(':'));
  }
  ListenForGames(_options.GamePort);
  if (_options.Store.empty()) return;
  // The notice needs the ports that were really opened, since a wanted one may have been taken. So
  // it's written last.
  const int port = std::stoi(Url().substr(Url().rfind(':') + 1));
  const ClientSettings::Notice notice{.Port = static_cast<std::uint16_t>(port),
                                      .GamePort = static_cast<std::uint16_t>(GamePort()),
                                      .BeginsAnew = _world.database.BeginsAnew()};
  notice.Write(_options.Store.parent_path());
}

void Backend::WriteStoreKeys(const std::filesystem::path& folder) {
  WriteFile(folder / "store-private.pem", _world.keys.StoreKey());
  WriteFile(folder / "store-public.pem", _world.keys.PublicStoreKey());
}

void Backend::ListenForGames(int port) {
  _game_listener.emplace(_network, port, [this](std::unique_ptr<Engine::TcpStream> client) {
    Serve(std::move(client));
  });
  // Kept in the world, so that "accept" can open the same port again after "refuse".
  _world.game_port = _game_listener->Port();
}

/// Answers the requests of one client. Runs on the network's thread.
Engine::Task<> Backend::Serve(std::shared_ptr<Engine::TcpStream> client) {
  constexpr std::size_t BufferSize = 4096;
  int connection = 0;
  {
    const std::scoped_lock one_at_a_time(_world.mutex);
    connection = _duels.Open(std::make_unique<SocketLine>(client));
  }
  while (true) {
    const auto reading = client->Read(BufferSize);
    co_await reading.Ended();
    // A failed read and the end of the stream both become empty bytes, and so both end in Lose.
    const std::string bytes = reading.Error() ? std::string() : reading.Result();
    // Taken only after the wait and released before the next one. A lock held across co_await
    // would stop the updates and all other clients.
    const std::scoped_lock one_at_a_time(_world.mutex);
    if (bytes.empty()) co_return _duels.Lose(connection);
    _duels.Receive(connection, bytes);
  }
}

HttpResponse Backend::Answer(HttpRequest request) {
  if (const auto host = request.url.find("://"); host != std::string::npos) {
    request.url.erase(0, std::min(request.url.find('/', host + 3), request.url.size()));
  }
  _last_sign = _world.clock.RealTime();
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
  if (_game_listener && all[0] == "refuse") _game_listener.reset();
  if (_web_server && !_game_listener && all[0] == "accept") ListenForGames(_world.game_port);
  const std::scoped_lock one_at_a_time(_world.mutex);
  if (all[0] == "stop") _is_stopped = true;
  const bool is_known = SteerWorld(_world, all) || _services.Steer(all);
  // The duel server comes first in this line, so it hears each command, even one that the world or
  // the web services have already carried out.
  return _duels.Steer(all) || is_known || _is_stopped;
}

Engine::Seconds Backend::Quiet() const {
  return _world.clock.RealTime() - _last_sign.load();
}

}  // namespace Glintara::Servers
