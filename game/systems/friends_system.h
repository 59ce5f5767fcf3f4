#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <stop_token>
#include <string>
#include <utility>
#include <vector>

#include "engine/runtime/current.h"
#include "engine/runtime/lifetime.h"
#include "engine/runtime/task.h"
#include "game/protocol/web/friend_model.h"

namespace Glintara::Systems {

/// The player's friends, and which of them are online.
class FriendsSystem {
 public:
  /// Asks for the list; none when that fails.
  using Fetch = std::function<Engine::Task<std::optional<std::vector<Data::FriendModel>>>()>;

  static FriendsSystem& Current() { return *Engine::current<FriendsSystem>; }

  explicit FriendsSystem(Fetch fetch);

  ~FriendsSystem() { _login.request_stop(); }

  /// Fetches the list, once for each login. Ends with whether it is there.
  Engine::Task<bool> Initialize();
  bool IsInitialized() const { return _is_initialized; }

  const std::vector<Data::FriendModel>& Friends() const { return _friends; }
  /// Null when the player has no such friend.
  const Data::FriendModel* TryGetFriendByUid(std::int64_t user_id) const;
  /// As the player may read it: their own and those of friends are whole, a stranger is "Noah B.".
  std::string ShownName(std::int64_t user_id, const std::string& name) const;

  /// Asks who is online. Each change is told with a `FriendOnlineSignal` or `FriendOfflineSignal`.
  /// Ends when all is known, or the connection lost.
  Engine::Task<> RefreshFriends() const;

 private:
  Engine::Task<bool> FetchFriends(std::stop_token end_of_login);
  void Reset();
  void SetOnline(const std::vector<std::int64_t>& user_ids);

  const Fetch _fetch;
  bool _is_initialized = false;
  Engine::Task<bool> _fetching = Engine::Task<bool>::Done(false);
  std::vector<Data::FriendModel> _friends;
  std::stop_source _login;

  Engine::Lifetime _listening;
  Engine::MakeCurrent<FriendsSystem> _current{*this};
};

}  // namespace Glintara::Systems
