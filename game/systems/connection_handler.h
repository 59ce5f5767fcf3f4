#pragma once

#include <memory>
#include <stop_token>

#include "engine/runtime/current.h"
#include "engine/runtime/task.h"
#include "game/protocol/connection/game_service.h"

namespace Glintara::Systems {

/// Brings players back after the connection was lost. On every new connection it asks for a new
/// login, and after a while without one it asks the player whether to try again. It does nothing
/// before the first login.
class ConnectionHandler {
 public:
  /// How long the connection may be missing before the player is asked, in game time.
  static constexpr Engine::Seconds TimeToComeBack{6};

  static ConnectionHandler& Current() { return *Engine::current<ConnectionHandler>; }

  explicit ConnectionHandler(Network::GameService& service);
  ~ConnectionHandler() { _waiting.request_stop(); }

  /// Keep the result for as long as a login runs, until the next scene is open. Meanwhile the
  /// `ConnectionHandler` does nothing.
  std::shared_ptr<const void> BeginLogin() const { return _logins; }

 private:
  bool IsWatching() const { return _was_logged_in && _logins.use_count() == 1; }
  /// Ends an earlier wait, and begins a new one.
  void WaitForLogin();
  Engine::Task<> BringBack(std::stop_token cancel);
  Engine::Task<> AskPlayer(std::stop_token cancel);

  Network::GameService& _service;
  const std::shared_ptr<const void> _logins = std::make_shared<char>();
  bool _was_logged_in = false;
  std::stop_source _waiting;
  Engine::Lifetime _listening;
  Engine::MakeCurrent<ConnectionHandler> _current{*this};
};

/// For when a service has refused something: whoever's login has expired logs in anew, and needn't
/// read that it failed. False when that isn't why.
bool LogInAnewIfExpired();

}  // namespace Glintara::Systems
