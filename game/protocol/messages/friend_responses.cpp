/*
 * Turns the friend responses into one line of text each: `Head` gives the part that they share,
 * and the format strings add each type's own fields.
 */
#include "game/protocol/messages/friend_responses.h"

#include "game/protocol/messages/message_text.h"

namespace Glintara::Network::Socket::Response {

using Qorvel::Core::Format;

std::string FriendChallengeResponse::ToString() const {
  return Format("[FriendChallengeResponse {0}, Name : {1}, FriendUid : {2}]", Head(*this), Name,
                FriendUid);
}

// There are no fields of its own to add, so the head is the whole text.
std::string ChallengeAcceptedResponse::ToString() const {
  return Head(*this);
}

std::string ChallengeDeniedResponse::ToString() const {
  return Format("[ChallengeDeniedResponse {0}, FriendUid : {1}]", Head(*this), FriendUid);
}

std::string GetOnlineFriendsResponse::ToString() const {
  return Format("[GetOnlineFriendsResponse {0} OnlineFriends : [{1}]]", Head(*this),
                Joined(OnlineFriends));
}

}  // namespace Glintara::Network::Socket::Response
