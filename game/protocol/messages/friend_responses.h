#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/protocol/messages/message_base.h"

/// What the game server says about friends and their challenges.
namespace Glintara::Network::Socket::Response {

/// Why a challenge fails, besides the `ErrorCodes`.
struct ChallengeErrors {
  enum : int { VersionsDiffer = 26, FriendRefuses = 28, FriendIsBusy = 29 };
};

/// A friend challenges the player. Without a `FriendUid`, this answers the player's own challenge;
/// with an error, it says whom the player has challenged in vain.
struct FriendChallengeResponse : GameResponseBase {
  static constexpr int Command = 9994;
  std::optional<std::string> Name;
  std::int64_t FriendUid = 0;

  static void Members(auto& r, auto&& member) {
    member("Name", r.Name);
    member("FriendUid", r.FriendUid);
  }
  std::string ToString() const;
};

struct ChallengeAcceptedResponse : GameResponseBase {
  static constexpr int Command = 9995;
  std::string ToString() const;
};

struct ChallengeDeniedResponse : GameResponseBase {
  static constexpr int Command = 9996;
  std::int64_t FriendUid = 0;

  static void Members(auto& r, auto&& member) { member("FriendUid", r.FriendUid); }
  std::string ToString() const;
};

struct GetOnlineFriendsResponse : GameResponseBase {
  static constexpr int Command = 9991;
  std::optional<std::vector<std::int64_t>> OnlineFriends;

  static void Members(auto& r, auto&& member) { member("OnlineFriends", r.OnlineFriends); }
  std::string ToString() const;
};

}  // namespace Glintara::Network::Socket::Response
