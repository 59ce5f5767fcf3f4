/*
 * Turns requests into text, each with `Head(*this)` and then the fields that matter to a reader.
 * Lists go through `ListText` or `Joined` first, since they need to become text before `Format`
 * places them.
 */
#include "game/protocol/messages/requests.h"

#include "game/protocol/messages/message_text.h"

namespace Glintara::Network::Socket::Request {

using Qorvel::Core::Format;

std::string MoveRequest::ToString() const {
  std::string fill_counts;
  // The size is checked before entries 0 to 2 are read. With no counts, or with only two, the text
  // stays empty; a fourth entry would be ignored.
  if (BoosterFillCounts && BoosterFillCounts->size() >= 3) {
    const Bytes& counts = *BoosterFillCounts;
    fill_counts = Format("[A:{0},S:{1},D:{2}]", counts[0], counts[1], counts[2]);
  }
  return Format(
      "[MoveRequest {0}, BoosterFillCounts:{1}, MoveData: {2}, FinalBoard: {3}, HasExtraMove: {4}, "
      "IsValid: {5}, Score: {6}]",
      Head(*this), fill_counts, ListText(MoveData), ListText(FinalBoard), HasExtraMove, IsValid,
      Score);
}

std::string SelectBoosterRequest::ToString() const {
  return Format(
      "[SelectBoosterRequest {0}, AttackBooster : {1}, ScoreBooster : {2}, DefenseBooster : {3}]",
      Head(*this), AttackBooster, ScoreBooster, DefenseBooster);
}

std::string SaveMultiplierRequest::ToString() const {
  return Format("[SaveMultiplierRequest {0}, Save : {1}]", Head(*this), Save);
}

std::string CheatRequest::ToString() const {
  // Gives the head alone, so the cheat's code and its board, trophies, response and boosters don't
  // show up.
  return "CheatRequest: " + Head(*this);
}

std::string GetOnlineFriendsRequest::ToString() const {
  // `Joined` gets the optional itself, not the vector in it.
  return Format("[GetOnlineFriendsRequest {0}, [FriendUids : {1}]]", Head(*this),
                Joined(FriendUids));
}

std::string FriendChallengeRequest::ToString() const {
  return Format("[FriendChallengeRequest {0} FriendUid : {1}]", Head(*this), FriendUid);
}

std::string AcceptChallengeRequest::ToString() const {
  return Format("[AcceptChallengeRequest {0} FriendUid : {1}]", Head(*this), FriendUid);
}

std::string DenyChallengeRequest::ToString() const {
  return Format("[DenyChallengeRequest {0} FriendUid : {1}]", Head(*this), FriendUid);
}

}  // namespace Glintara::Network::Socket::Request
