#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/json/record.h"

namespace Glintara::Data {

/// Somebody whom the player knows from a social network. It is fetched once after each login, when
/// the friends' page opens.
struct FriendModel {
  std::int64_t UserId = 0;
  std::string Name;
  std::string FBId;
  std::int64_t Trophy = 0;
  /// Set by the game server; the web API doesn't know it.
  bool IsOnline = false;

  static void Members(auto& r, auto&& member) {
    member("u", r.UserId);
    member("n", r.Name, Qorvel::Masked);
    member("f", r.FBId, Qorvel::Masked);
    member("t", r.Trophy);
  }
};

struct FriendsServiceRequest {
  std::string AccessToken;  // of the social network

  static void Members(auto& r, auto&& member) { member("t", r.AccessToken, Qorvel::Masked); }
};

struct FetchFriendsResponse {
  std::optional<std::vector<FriendModel>> Friends;

  static void Members(auto& r, auto&& member) { member("l", r.Friends); }
};

}  // namespace Glintara::Data
