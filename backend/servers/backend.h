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
  /// The port of the web services. Any free one when it is 0 or taken.
  int Port = 0;
  /// The port of the game server, as above.
  int GamePort = 0;
  /// A player who finds no rival for so long plays against a bot.
  Engine::Seconds BotAfter{6};
};

/// The servers behind the game: web services and game server. All time comes from the clock, all
/// chance but secrets from the random source: the same seed, steps and requests give the same
/// answers.
class Backend {
 public:
  Backend(Engine::Clock& clock, Engine::Random& random, const BackendOptions& options = {});
  /// To be destroyed before the clock, and not from one of its timers.
  ~Backend();

  /// From now on the servers can be reached through sockets.
  void Listen();
  /// Writes the keys of the stores there. With these files, `ClientSettings` lets a game sell
  /// things.
  void WriteStoreKeys(const std::filesystem::path& folder);
  /// The address of the web services: "http://127.0.0.1:1234", without a slash at the end.
  const std::string& Url() const { return _web_server->Url(); }
  /// The port of the game server on this machine.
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
  /// A token with which the player can sign in to the game server, as after a web login.
  std::string GameToken(int player);

  /// Players and what they own, for tests.
  World& Shared() { return _world; }

  /// Carries out a command like "set 101 coins 50". They are listed in backend/README.md. False for
  /// an unknown one.
  bool Steer(std::string_view words);
  /// True after "stop".
  bool IsStopped() const { return _is_stopped; }

  /// The listener hears each message between games and the game server, in words. Not to be called
  /// while the servers run.
  Engine::Handle OnMessage(std::function<void(const std::string&)> listener) {
    return _duels.OnMessage(std::move(listener));
  }

  /// How long ago the last sign of any game came.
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
