/*
 * Turns what the server sends into one line of text per record. The messages begin with
 * `Head(*this)` and `Format` then puts each argument at its numbered place. `UserInventory` has no
 * head of its own, as it is no message but a part that `AuthenticateResponse` prints within its
 * text.
 */
#include "game/protocol/messages/player_responses.h"

#include "game/match3/moves/booster_type.h"
#include "game/protocol/messages/message_text.h"

namespace Glintara::Network::Socket::Response {

using Qorvel::Core::Format;

std::string PingResponse::ToString() const {
  return Format("{0}, TimeStamp: {1}", Head(*this), TimeStamp);
}

std::string UserInventory::ToString() const {
  std::string boosters;
  // `value_or` returns a copy, which the loop keeps alive until it ends. Without a list it is an
  // empty vector, so nothing is appended.
  for (const auto& booster : Boosters.value_or(std::vector<BoosterInventoryItem>())) {
    // The separator follows the last entry too: two boosters give "x, y, ".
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
  // The score booster is printed before the attack booster, the reverse of `Members`, so the
  // arguments must follow the labels here.
  return Format(
      "[EpisodeIncreasedResponse {0}, NewEpisode: {1}, CoinsWon: {2}, ScoreBoosterWon: {3}, "
      "AttackBoosterWon: {4}]",
      Head(*this), NewEpisode, CoinsWon, ScoreBoosterWon, AttackBoosterWon);
}

std::string SocketDisconnectedResponse::ToString() const {
  return Format("{0}, Reason: {1}", Head(*this), Reason);
}

}  // namespace Glintara::Network::Socket::Response
