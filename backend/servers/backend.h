#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "backend/duels/duel_server.h"
#include "backend/servers/wire.h"
#include "backend/services/web_services.h"
#include "backend/world/world.h"
#include "engine/network/tcp_stream.h"
#include "engine/server/http_server.h"

namespace Glintara::Servers {

struct BackendOptions {
  /// The store is in memory, unless a file is named. Then connections are secure, and what games
  /// need to know of the servers is written beside it.
  std::filesystem::path Store;
  /// Of the web services, on this machine. Any free one when 0, or when somebody else has it.
  int Port = 0;
  /// Of the game server, as above.
  int GamePort = 0;
  /// Who finds no rival for so long plays against a bot.
  Engine::Seconds BotAfter{6};
};

/// The servers behind the game: web services and game server. All time comes from the clock, all
/// chance but secrets from the random source: the same seed, steps and requests give the same
/// answers.
class Backend {
 public:
  Backend(Engine::Clock& clock, Engine::Random& random, const BackendOptions& options = {});
  /// Before the clock goes, and not from one of its timers.
  ~Backend();

  /// From now on the servers can be reached through sockets.
  void Listen();
  /// With these files, `ClientSettings` lets a game sell things.
  void WriteStoreKeys(const std::filesystem::path& folder);
  /// Of the web services: "http://127.0.0.1:1234", without a slash at the end.
  const std::string& Url() const { return _web_server->Url(); }
  /// Of the game server, on this machine.
  int GamePort() const { return _world.game_port; }

  /// What the web services say to a request, without a socket. An answer with the status 0 got
  /// lost.
  Engine::HttpResponse Answer(Engine::HttpRequest request);
  /// The bodies of the last requests to a path, unpacked, the newest one last.
  std::vector<std::string> Requests(std::string_view path) const {
    return _services.Requests(path);
  }

  /// A connection to the game server, without a socket.
  std::unique_ptr<Wire> Connect();
  /// With this the player signs in to the game server, as after a web login.
  std::string GameToken(int player);

  /// Players and what they own, for tests.
  World& Shared() { return _world; }

  /// `Steer("set 101 coins 50")`: backend/README.md has the words. False for any others.
  bool Steer(std::string_view words);
  /// True after "stop".
  bool IsStopped() const { return _is_stopped; }

  /// The listener hears each message between games and the game server, in words. Not to be called
  /// while the servers run.
  Engine::Handle OnMessage(std::function<void(const std::string&)> listener) {
    return _duels.OnMessage(std::move(listener));
  }

  /// For how long no game has been heard of.
  Engine::Seconds Quiet() const;

 private:
  void ListenForGames(int port);
  Engine::Task<> Serve(std::shared_ptr<Engine::TcpStream> client);

  const BackendOptions _options;
  World _world;
  DuelServer _duels{_world, _options.BotAfter};
  WebServices _services{_world};
  bool _is_stopped = false;
  std::atomic<Engine::Seconds> _last_sign;
  std::optional<Engine::HttpServer> _web_server;
  Engine::NetworkThread _network;
  std::optional<Engine::TcpListener> _game_listener;
  const Engine::Handle _updates;
};

}  // namespace Glintara::Servers
