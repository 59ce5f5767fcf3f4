#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "backend/duels/connection.h"
#include "backend/duels/lobby.h"
#include "backend/world/world.h"

namespace Glintara::Servers {

/// The game server: lets players in, and answers what their clients ask for. Whoever brings it news
/// holds the world's `mutex`.
class DuelServer {
 public:
  DuelServer(World& world, Engine::Seconds bot_after);

  /// A client has connected. Its bytes come with the number that is returned.
  int Open(std::unique_ptr<Line> line);
  void Receive(int connection, std::string_view bytes);
  /// The client has gone.
  void Lose(int connection);

  /// Does what has become due. To be called every few milliseconds.
  void Update();

  /// Ends all connections.
  void Stop();

  /// Carries out a command for the game server, see backend/README.md. False for an unknown one.
  bool Steer(const std::vector<std::string>& words);

  /// Nobody is connected, and no match runs.
  bool IsIdle() const { return _connections.empty() && !_lobby.HasMatches(); }

  /// The listener hears each message in words, and why the server refuses one.
  Engine::Handle OnMessage(std::function<void(const std::string&)> listener) {
    return _traffic.Add(std::move(listener));
  }

 private:
  using Connections = std::map<int, std::unique_ptr<Connection>>;

  void TellOfChange(int player);
  void Answer(Connection& client, const std::string& message);
  template <class Request>
  Outcome Do(Connection& client, const Request& request);
  Outcome Do(Connection& client, const Network::Socket::Request::PingRequest& request);
  Outcome Do(Connection& client, const Network::Socket::Request::AuthenticateRequest& request);
  /// Does nothing: changes for tests go through `Steer`.
  Outcome Do(Connection& client, const Network::Socket::Request::CheatRequest& request);
  Connections::iterator Remove(Connections::iterator connection);

  World& _world;
  Traffic _traffic;
  Connections _connections;
  int _last_connection = 0;
  std::map<int, Trouble> _troubles;  // by player
  bool _refuses = false;
  Lobby _lobby;
  Engine::Handle _changes;
};

}  // namespace Glintara::Servers
