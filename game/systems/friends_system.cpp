/*
 * Keeps the list of friends for one login and follows who of them is online. `Initialize` shares
 * one running fetch among its callers, and a new login drops the list together with a fetch still
 * under way. The ids from `RefreshFriends` go to the game server, whose reply comes back through
 * the listener of the constructor to `SetOnline`.
 */
#include "game/systems/friends_system.h"

#include <algorithm>
#include <exception>
#include <set>

#include "core/signals/signal_bus.h"
#include "framework/display/text_utils.h"
#include "game/protocol/messages/friend_responses.h"
#include "game/protocol/messages/player_responses.h"
#include "game/protocol/messages/requests.h"
#include "game/shell/models/user_data_model.h"
#include "game/shell/signals/friend_signals.h"
#include "game/systems/successful_response.h"

namespace Glintara::Systems {

using Data::FriendModel;
using Network::Socket::Response::AuthenticateResponse;
using Network::Socket::Response::GetOnlineFriendsResponse;
using Pennoro::Core::Signals::SignalBus;

FriendsSystem::FriendsSystem(Fetch fetch) : _fetch(std::move(fetch)) {
  _listening +=
      OnSuccessful<AuthenticateResponse>("FriendsSystem", [this](const auto&) { Reset(); });
  _listening += OnSuccessful<GetOnlineFriendsResponse>(
      "FriendsSystem", [this](const GetOnlineFriendsResponse& response) {
        // A reply without a list changes nothing, whereas an empty list sets everyone offline.
        if (response.OnlineFriends) SetOnline(*response.OnlineFriends);
      });
}

// The old token is stopped before the source is replaced, so a fetch of the last login can't fill
// the new list. `_fetching` is replaced too, or the next `Initialize` would return that old fetch.
void FriendsSystem::Reset() {
  _login.request_stop();
  _login = {};
  _is_initialized = false;
  _fetching = Engine::Task<bool>::Done(false);
  _friends.clear();
}

// A fetch that is still running is returned to each caller. One that has failed is completed
// without a list, so the next call tries again.
Engine::Task<bool> FriendsSystem::Initialize() {
  if (!_is_initialized && _fetching.IsCompleted()) _fetching = FetchFriends(_login.get_token());
  return _fetching;
}

Engine::Task<bool> FriendsSystem::FetchFriends(std::stop_token end_of_login) {
  std::optional<std::vector<FriendModel>> friends;
  try {
    friends = co_await _fetch();
  } catch (const std::exception& error) {
    Qtr::Systems::Logging::QtrLogger::Error(std::string("[FriendsSystem]::FetchFriends ") +
                                            error.what());
  }
  // Checked after the wait and before any member is touched: the login, or this object itself, may
  // have ended meanwhile.
  if (!friends || end_of_login.stop_requested()) co_return false;
  _friends = *std::move(friends);
  _is_initialized = true;
  co_return true;
}

// The pointer leads into `_friends`, so it is invalid once the list is cleared or replaced.
const FriendModel* FriendsSystem::TryGetFriendByUid(std::int64_t user_id) const {
  const auto found = std::ranges::find(_friends, user_id, &FriendModel::UserId);
  return found == _friends.end() ? nullptr : &*found;
}

std::string FriendsSystem::ShownName(std::int64_t user_id, const std::string& name) const {
  const bool is_known =
      user_id == Data::UserDataModel::Current().UserId() || TryGetFriendByUid(user_id);
  return is_known ? name : Qtr::Utils::TextUtils::GetShortName(name);
}

Engine::Task<> FriendsSystem::RefreshFriends() const {
  if (_friends.empty()) co_return;
  std::vector<std::int64_t> user_ids;
  for (const FriendModel& one : _friends) user_ids.push_back(one.UserId);
  co_await Network::GameService::Current().Ask<GetOnlineFriendsResponse>(
      Network::Socket::Request::GetOnlineFriendsRequest{.FriendUids = std::move(user_ids)});
}

void FriendsSystem::SetOnline(const std::vector<std::int64_t>& user_ids) {
  const std::set online(user_ids.begin(), user_ids.end());
  for (FriendModel& one : _friends) {
    const bool is_online = online.contains(one.UserId);
    // Stores the new state and compares it with the old one, so listeners already find the new
    // state and an unchanged friend is skipped. If 8 was online and the list is now {7}, 7 is told
    // as online and 8 as offline. Ids of others are ignored.
    if (std::exchange(one.IsOnline, is_online) == is_online) continue;
    is_online ? SignalBus::Get<Config::FriendOnlineSignal>().Emit(one.UserId)
              : SignalBus::Get<Config::FriendOfflineSignal>().Emit(one.UserId);
  }
}

}  // namespace Glintara::Systems
