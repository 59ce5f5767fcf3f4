/*
 * Asks the web API for the player's friends with the access token of their Facebook login. No
 * value means no login, no permission or a failed request, which callers can tell from an empty
 * list.
 */
#include "game/shell/systems/fetch_friends.h"

#include <string>

#include "framework/web/web_service.h"

namespace Glintara::Systems {

namespace {

struct FriendsServiceRequest {
  std::string AccessToken;

  static void Members(auto& r, auto&& member) { member("t", r.AccessToken, Qorvel::Masked); }
};

}  // namespace

// Takes its own share of the service, which therefore outlives the waits below.
Engine::Task<std::optional<std::vector<Data::FriendModel>>> FetchFriends(
    std::shared_ptr<Qtr::Systems::Authentication::FacebookService> network) {
  if (!network->IsLoggedIn()) co_return std::nullopt;
  if (!network->HasPermission("user_friends")) {
    co_await network->GetReadPermission({"public_profile", "user_friends"});
    // Looks again instead of relying on the request, since the player may have refused.
    if (!network->HasPermission("user_friends")) co_return std::nullopt;
  }

  const auto answer = co_await Qtr::Web::WebService::Current().Post<Data::FetchFriendsResponse>(
      "friends", FriendsServiceRequest{network->CurrentAccessToken()->text});
  if (!answer.IsSuccessful()) co_return std::nullopt;
  co_return answer.SuccessValue().Friends;
}

}  // namespace Glintara::Systems
