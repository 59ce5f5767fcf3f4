#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/runtime/task.h"
#include "framework/adapters/facebook_service.h"
#include "game/protocol/web/friend_model.h"

namespace Glintara::Systems {

/// Asks the game's web API who of the player's friends in the social network plays, too. None when
/// that can't be found out; the log says why.
Engine::Task<std::optional<std::vector<Data::FriendModel>>> FetchFriends(
    std::shared_ptr<Qtr::Systems::Authentication::FacebookService> network);

/// What the player has to allow for that.
inline constexpr auto FriendsPermission = "user_friends";

}  // namespace Glintara::Systems
