#include "game/shell/systems/fetch_friends.h"

#include <string>
#include <utility>

#include "core/json/record_json.h"
#include "core/text/text.h"
#include "framework/log/qtr_logger.h"
#include "framework/web/web_service.h"

namespace Glintara::Systems {

using Qorvel::Core::Format;
using Qtr::Systems::Logging::QtrLogger;
using Qtr::Web::WebService;

namespace {

struct FriendsServiceRequest {
  std::string AccessToken;

  static void Members(auto& r, auto&& member) { member("t", r.AccessToken, Qorvel::Masked); }
};

}  // namespace

Engine::Task<std::optional<std::vector<Data::FriendModel>>> FetchFriends(
    std::shared_ptr<Qtr::Systems::Authentication::FacebookService> network) {
  if (!network->IsLoggedIn()) co_return std::nullopt;
  if (!network->HasPermission("user_friends")) {
    co_await network->GetReadPermission({"public_profile", "user_friends"});
    if (!network->HasPermission("user_friends")) co_return std::nullopt;
  }

  const auto request = WebService::Current().CreateRequest(
      Qorvel::Core::Net::WebMethod::Post, "friends", {},
      Qorvel::ToJson(FriendsServiceRequest{network->CurrentAccessToken()->text}));
  const auto response = co_await WebService::Current().SendRequestAsync(request);
  if (!response.IsSuccess) {
    QtrLogger::Info(Format("[FriendsSystem]::Request Failed with Http Status : {0} {1}",
                           response.HttpStatus, response.ErrorMessage));
    co_return std::nullopt;
  }
  auto friends = Qorvel::FromJson<Data::FetchFriendsResponse>(response.RawResponse.value_or(""));
  if (!friends || friends->ErrorCode != 0) {
    QtrLogger::Info(Format("[FriendsSystem]::Error Code : {0}", friends ? friends->ErrorCode : -1));
    co_return std::nullopt;
  }
  co_return std::move(friends->Friends);
}

}  // namespace Glintara::Systems
