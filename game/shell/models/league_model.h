#pragma once

#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "engine/runtime/clock.h"
#include "engine/runtime/current.h"
#include "game/protocol/messages/league_responses.h"
#include "game/shell/models/leaderboard_model.h"

namespace Glintara::Data {

struct MultiplierData {
  int Multiplier = 1;
  bool IsActive = false;
};

/// A part of what the player has won in a league.
struct RewardData {
  ERewardType Type{};
  Core::Match3::EBoosterType BoosterType{};  // of a booster
  std::int64_t Amount = 0;
};

/// The player's league: how long it lasts, its table, what can be won, and what its matches count.
class LeagueModel {
 public:
  static LeagueModel& Current() { return *Engine::current<LeagueModel>; }

  // What the game server says.

  void Update(const Network::Socket::Response::LeagueInfoResponse& response);
  void UserJoinedLeague();
  void LeagueWin(const Network::Socket::Response::LeagueWinResponse& response);
  void CacheSaveMultiplierResponse(
      std::optional<Network::Socket::Response::SaveMultiplierResponse> response) {
    _save_multiplier_response = response;
  }
  void LeagueClosed(const Network::Socket::Response::LeagueClosedResponse& response);
  void LeagueEnded();

  // What the web API says.

  void InitializeLeagueLeaderboard(LeagueRankingData rankings);
  void InitializeLeagueRewardDefinition(LeagueRewardDefinitionResponse response) {
    _definitions = std::move(response.LeagueRewardDefinitions);
  }
  void SaveRewardClaimResponse(LeagueRewardClaimResponse response);

  /// Before a new login: forgets what the servers send again after it. What the last match has
  /// brought stays, as the player may not have seen it yet.
  void Reset();

  // The league.

  int LeagueId() const { return _league_id; }
  /// The group of players that the player is in.
  int LeaderboardId() const { return _leaderboard_id; }
  int LeaderboardCapacity() const { return _leaderboard_capacity; }
  std::int64_t LeagueTotalDurationInMinutes() const { return _total_duration_in_minutes; }
  std::int64_t GetRemainingTimeInMinutes() const;
  Engine::UtcTime ActiveUntil() const { return _active_until; }
  /// `None` while the player is in none.
  ELeague UserLeague() const { return _user_league; }
  bool IsLeagueClosed() const;
  /// When closed leagues open again.
  Engine::UtcTime LeagueActivationTime() const { return _league_activation_time; }
  const LeaderboardModel& Leaderboard() const { return _leaderboard; }
  /// Null when there is nothing to win at this place.
  const LeagueRewardDefinition* TryGetRewardDefinition(int ranking) const;

  // The multipliers of what a match brings, one of which is active.

  const std::vector<MultiplierData>& Multipliers() const { return _multipliers; }
  /// Null when none is active.
  const MultiplierData* TryGetActiveMultiplierData() const;
  /// Makes another multiplier active. Changes nothing when there is no such index.
  void UpdateMultiplierIndex(int index);
  /// Keeps the active multiplier for the match that begins now.
  void CacheActiveMultiplier();
  int CachedMultiplier() const { return _cached_multiplier; }

  // What the player hasn't seen yet.

  std::optional<Network::Socket::Response::LeagueWinResponse> TryConsumeWinResult() {
    return std::exchange(_win_response, {});
  }
  /// The offer to buy back a multiplier. Whoever shows it has to reset it with
  /// `CacheSaveMultiplierResponse`.
  const std::optional<Network::Socket::Response::SaveMultiplierResponse>& SaveMultiplierResponse()
      const {
    return _save_multiplier_response;
  }
  bool ClaimInfoFetched() const { return _claim_info_fetched; }
  std::optional<LeagueRewardClaimResponse> TryConsumeClaimResponse() {
    return std::exchange(_claim_response, {});
  }
  /// Of the last claim, coins first.
  const std::vector<RewardData>& PromotionRewards() const { return _promotion_rewards; }
  /// The player has joined a league, and is to be told what that is.
  bool ShowTutorial() const { return _show_tutorial; }
  void ResetTutorial() { _show_tutorial = false; }

  /// How many trophies this user had when last welcomed to the leagues; -1 for never.
  static std::int64_t GetLastWelcomedTrophyCount(std::int64_t user_id);
  static void SetLastWelcomedTrophy(std::int64_t user_id, std::int64_t current_trophy);

 private:
  int _league_id = 0;
  int _leaderboard_id = 0;
  int _leaderboard_capacity = 0;
  std::int64_t _total_duration_in_minutes = 0;
  Engine::UtcTime _active_until;
  ELeague _user_league = ELeague::None;
  bool _is_league_closed = false;
  Engine::UtcTime _league_activation_time;
  LeaderboardModel _leaderboard;
  std::vector<LeagueRewardDefinition> _definitions;

  std::vector<MultiplierData> _multipliers;
  int _cached_multiplier = 1;

  std::optional<Network::Socket::Response::LeagueWinResponse> _win_response;
  std::optional<Network::Socket::Response::SaveMultiplierResponse> _save_multiplier_response;
  std::optional<LeagueRewardClaimResponse> _claim_response;
  bool _claim_info_fetched = false;
  std::vector<RewardData> _promotion_rewards;
  bool _show_tutorial = false;

  Engine::MakeCurrent<LeagueModel> _current{*this};
};

}  // namespace Glintara::Data
