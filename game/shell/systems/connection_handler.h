#pragma once

#include <memory>
#include <stop_token>

#include "engine/runtime/current.h"
#include "engine/runtime/task.h"
#include "game/protocol/connection/game_service.h"

namespace Glintara::Systems {

/// Brings a player back whose connection was lost: it asks for a new login on every new connection,
/// and after a while without one it asks the player. It begins with the first login.
class ConnectionHandler {
 public:
  /// In game time.
  static constexpr Engine::Seconds TimeToComeBack{6};

  static ConnectionHandler& Current() { return *Engine::current<ConnectionHandler>; }

  explicit ConnectionHandler(Network::GameService& service);
  ~ConnectionHandler() { _waiting.request_stop(); }

  /// Whoever leads the player from a login to the next scene keeps this meanwhile. The connection
  /// is theirs, and nothing happens here.
  std::shared_ptr<const void> BeginLogin() const { return _logins; }

 private:
  bool IsWatching() const { return _was_logged_in && _logins.use_count() == 1; }
  /// In place of the waiting that has begun before.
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

}  // namespace Glintara::Systems
