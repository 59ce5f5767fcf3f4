/*
 * Gets the friends in steps that must all succeed: a login, a refreshed token, the permission,
 * then the request to the web API. The first that fails ends the search with nullopt, while an
 * empty list is a real answer. The network is passed by value, so each coroutine here keeps it
 * alive across its waits.
 */
#include "game/systems/fetch_friends.h"

#include <string>

#include "framework/log/qtr_logger.h"
#include "framework/web/web_service.h"

namespace Glintara::Systems {

using Engine::Task;
using Qtr::Systems::Authentication::FacebookService;
using Qtr::Systems::Logging::QtrLogger;

namespace {

/// An old token would be refused by the game's web API.
Task<bool> GrantAccessToken(std::shared_ptr<FacebookService> network) {
  constexpr int Attempts = 3;
  for (int i = 0; i < Attempts; ++i) {
    QtrLogger::Info("[FriendsSystem]::Refreshing Access Token.");
    // An empty error means success. After a failure the next attempt follows at once, and after
    // the third the result is false.
    if (!(co_await network->RefreshAccessToken()).error.empty()) continue;
    QtrLogger::Info("[FriendsSystem]::Refreshed Access Token.");
    co_return true;
  }
  co_return false;
}

Task<bool> GetFriendsPermission(std::shared_ptr<FacebookService> network) {
  if (network->HasPermission(FriendsPermission)) {
    QtrLogger::Info("[FriendsSystem]::User already has friends permission.");
    co_return true;
  }
  QtrLogger::Info("[FriendsSystem]::Getting friends permission.");
  co_await network->GetReadPermission({"public_profile", FriendsPermission});
  // The result of the request isn't used; whether the player agreed is read from the permissions
  // themselves.
  const bool is_granted = network->HasPermission(FriendsPermission);
  QtrLogger::Info(is_granted ? "[FriendsSystem]::Read Friends Permission granted."
                             : "[FriendsSystem]::Read Friends Permission could not granted.");
  co_return is_granted;
}

}  // namespace

Task<std::optional<std::vector<Data::FriendModel>>> FetchFriends(
    std::shared_ptr<FacebookService> network) {
  if (!network->IsLoggedIn()) co_return std::nullopt;
  if (!co_await GrantAccessToken(network)) co_return std::nullopt;
  if (!co_await GetFriendsPermission(network)) co_return std::nullopt;

  // The token is read only now, so that the request carries the refreshed one.
  const auto answer = co_await Qtr::Web::WebService::Current().Post<Data::FetchFriendsResponse>(
      "friends", Data::FriendsServiceRequest{network->CurrentAccessToken()->text});
  if (!answer.IsSuccessful()) co_return std::nullopt;
  co_return answer.SuccessValue().Friends;
}

}  // namespace Glintara::Systems
