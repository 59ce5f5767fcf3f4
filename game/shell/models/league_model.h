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

/// What is in the chest of a claim, coins first.
std::vector<RewardData> RewardsOf(const LeagueRewardClaimResponse& claim);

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
    _state.SaveMultiplierResponse = response;
  }
  void LeagueClosed(const Network::Socket::Response::LeagueClosedResponse& response);
  void LeagueEnded();

  // What the web API says.

  void InitializeLeagueLeaderboard(LeagueRankingData rankings);
  void InitializeLeagueRewardDefinition(LeagueRewardDefinitionResponse response) {
    _state.Definitions = std::move(response.LeagueRewardDefinitions);
  }
  void SaveRewardClaimResponse(LeagueRewardClaimResponse response);

  /// Before a new login: forgets what the servers send again after it. What the last match and
  /// a league's end have brought stays, as the player may not have seen it yet.
  void Reset() { _state = {}; }

  // The league.

  int LeagueId() const { return _state.LeagueId; }
  /// The group of players that the player is in.
  int LeaderboardId() const { return _state.LeaderboardId; }
  int LeaderboardCapacity() const { return _state.LeaderboardCapacity; }
  std::int64_t LeagueTotalDurationInMinutes() const { return _state.TotalDurationInMinutes; }
  std::int64_t GetRemainingTimeInMinutes() const;
  Engine::UtcTime ActiveUntil() const { return _state.ActiveUntil; }
  /// `None` while the player is in none.
  ELeague UserLeague() const { return _state.UserLeague; }
  bool IsLeagueClosed() const;
  /// When closed leagues open again.
  Engine::UtcTime LeagueActivationTime() const { return _state.LeagueActivationTime; }
  const LeaderboardModel& Leaderboard() const { return _state.Leaderboard; }
  /// Null when there is nothing to win at this place.
  const LeagueRewardDefinition* TryGetRewardDefinition(int ranking) const;

  // The multipliers of what a match brings, one of which is active.

  const std::vector<MultiplierData>& Multipliers() const { return _state.Multipliers; }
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
    return _state.SaveMultiplierResponse;
  }
  bool ClaimInfoFetched() const { return _state.ClaimInfoFetched; }
  std::optional<LeagueRewardClaimResponse> TryConsumeClaimResponse() {
    return std::exchange(_claim, {});
  }
  /// The player has joined a league, and is to be told what that is.
  bool ShowTutorial() const { return _state.ShowTutorial; }
  void ResetTutorial() { _state.ShowTutorial = false; }

 private:
  /// What the servers send again after a login.
  struct State {
    int LeagueId = 0;
    int LeaderboardId = 0;
    int LeaderboardCapacity = 0;
    std::int64_t TotalDurationInMinutes = 0;
    Engine::UtcTime ActiveUntil;
    ELeague UserLeague = ELeague::None;
    bool IsLeagueClosed = false;
    Engine::UtcTime LeagueActivationTime;
    LeaderboardModel Leaderboard;
    std::vector<LeagueRewardDefinition> Definitions;
    std::vector<MultiplierData> Multipliers;
    std::optional<Network::Socket::Response::SaveMultiplierResponse> SaveMultiplierResponse;
    bool ClaimInfoFetched = false;
    bool ShowTutorial = false;
  };

  State _state;
  // What the servers send only once. The player may not have seen it yet.
  std::optional<LeagueRewardClaimResponse> _claim;
  int _cached_multiplier = 1;
  std::optional<Network::Socket::Response::LeagueWinResponse> _win_response;
  Engine::MakeCurrent<LeagueModel> _current{*this};
};

}  // namespace Glintara::Data
