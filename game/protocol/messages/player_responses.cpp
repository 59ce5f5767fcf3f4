#include "game/protocol/messages/player_responses.h"

#include "game/protocol/messages/message_text.h"

namespace Glintara::Network::Socket::Response {

using Qorvel::Core::Format;

std::string PingResponse::ToString() const {
  return Format("{0}, TimeStamp: {1}", Head(*this), TimeStamp);
}

std::string UserInventory::ToString() const {
  std::string boosters;
  for (const auto& booster : Boosters.value_or(std::vector<BoosterInventoryItem>())) {
    boosters += Describe(booster) + ", ";
  }
  return Format(" Boosters: {0} ", boosters);
}

std::string AuthenticateResponse::ToString() const {
  return Format(
      "[AuthenticateResponse {0}, Name: {1}, GameCount: {2}, Coins: {3}, Trophy: {4}, "
      "StreakModeProgress: {5}, RemainingSecondsForEndOfStreak: {6}, Inventory: {7}, "
      "GameState: {8}, EpisodeIndex: {9}]",
      Head(*this), Name, GameCount, Coins, Trophy, StreakModeProgress,
      RemainingSecondsForEndOfStreak, Inventory, GameState, EpisodeIndex);
}

std::string UserInfoChangeResponse::ToString() const {
  return Format(
      "[UserInfoChangeResponse {0}, Coins: {1}, Trophies: {2}, StreakModeProgress: {3}, "
      "RemainingSecondsForEndOfStreak: {4}, EpisodeIndex: {5}]",
      Head(*this), Coins, Trophies, StreakModeProgress, RemainingSecondsForEndOfStreak,
      EpisodeIndex);
}

std::string EpisodeIncreasedResponse::ToString() const {
  return Format(
      "[EpisodeIncreasedResponse {0}, NewEpisode: {1}, CoinsWon: {2}, ScoreBoosterWon: {3}, "
      "AttackBoosterWon: {4}]",
      Head(*this), NewEpisode, CoinsWon, ScoreBoosterWon, AttackBoosterWon);
}

std::string FriendChallengeResponse::ToString() const {
  return Format("[FriendChallengeResponse {0}, Name : {1}, FriendUid : {2}]", Head(*this), Name,
                FriendUid);
}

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

std::string SaveMultiplierResponse::ToString() const {
  return Format("SaveMultiplierResponse {0} Cost : {1}, OldMultiplierIndex, {2}", Head(*this), Cost,
                OldMultiplierIndex);
}

std::string LeagueInfoResponse::ToString() const {
  return Format(
      "[LeagueInfoResponse {0}, LeagueName : {1}, RemainingTimeInSeconds : {2}, "
      "Multipliers : [{3}], MultiplierIndex : {4} LeagueId : {5} GroupId : {6} "
      "LeagueDuration : {7} LeaderboardCapacity : {8}",
      Head(*this), LeagueName, RemainingTimeInSeconds, Joined(Multipliers), MultiplierIndex,
      LeagueId, GroupId, LeagueDuration, LeaderboardCapacity);
}

std::string LeagueLoseResponse::ToString() const {
  return "LeagueLoseResponse " + Head(*this);
}

std::string LeagueWinResponse::ToString() const {
  return Format("LeagueWinResponse {0} NewMultiplierIndex : {1}, BatteryChange : {2}", Head(*this),
                NewMultiplierIndex, BatteryChange);
}

std::string LeagueClosedResponse::ToString() const {
  return Format("LeagueClosedResponse {0} RemainingTime : {1}", Head(*this), RemainingTime);
}

std::string SocketDisconnectedResponse::ToString() const {
  return Format("{0}, Reason: {1}", Head(*this), Reason);
}

}  // namespace Glintara::Network::Socket::Response
