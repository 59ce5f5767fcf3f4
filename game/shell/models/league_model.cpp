/*
 * Turns messages about the player's league into state that screens and matches read. Remaining
 * times become points in time on arrival, so later questions just compare them with the clock. The
 * active multiplier may change at any moment, but a match uses the copy that
 * `CacheActiveMultiplier` took at its start. Wins and claims lie outside `_state`, wait to be
 * consumed once, and survive `Reset`.
 */
#include "game/shell/models/league_model.h"

#include <algorithm>
#include <chrono>
#include <string>

#include "core/text/enum_name.h"
#include "core/text/text.h"
#include "engine/runtime/plain_text.h"
#include "framework/log/qtr_logger.h"
#include "game/shell/models/server_numbers.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::Data {

using Engine::InLowerCase;
using Qtr::Systems::Logging::QtrLogger;

namespace {

// Ignores case, so "senior" finds `Senior`. An unknown name gives nothing, which lets `Update`
// keep the league it had.
std::optional<ELeague> LeagueOf(const std::string& name) {
  for (const ELeague league : {ELeague::None, ELeague::Junior, ELeague::Senior, ELeague::Genius}) {
    if (InLowerCase(Qorvel::Core::EnumName(league)) == InLowerCase(name)) return league;
  }
  return {};
}

}  // namespace

// Only the first reward of a claim counts. Coins are left out when there are none, so the list may
// hold boosters alone or be empty.
std::vector<RewardData> RewardsOf(const LeagueRewardClaimResponse& claim) {
  std::vector<RewardData> rewards;
  if (claim.Rewards.empty()) return rewards;
  const LeagueReward& reward = claim.Rewards.front();
  if (reward.CoinAward > 0) {
    rewards.push_back({.Type = ERewardType::Coin, .Amount = reward.CoinAward});
  }
  for (const auto& [booster, count] : reward.BoosterRewards) {
    rewards.push_back({ERewardType::Booster, booster, count});
  }
  return rewards;
}

void LeagueModel::Update(const Network::Socket::Response::LeagueInfoResponse& response) {
  _state.LeagueId = response.LeagueId;
  _state.LeaderboardId = response.GroupId;
  _state.LeaderboardCapacity = response.LeaderboardCapacity;
  // The duration comes in seconds: 86400 become 1440 minutes.
  _state.TotalDurationInMinutes = response.LeagueDuration / 60;
  _state.ActiveUntil = TimeFromNow(RemainingTime(response.RemainingTimeInSeconds));
  _state.UserLeague = LeagueOf(response.LeagueName.value_or("")).value_or(_state.UserLeague);
  _state.IsLeagueClosed = false;

  _state.Multipliers.clear();
  for (const int multiplier : response.Multipliers.value_or(std::vector<int>())) {
    _state.Multipliers.push_back({.Multiplier = multiplier});
  }
  // Has to follow the rebuilding of the list, as the index is checked against its new size. All
  // entries start inactive, so an index outside the list leaves none active.
  UpdateMultiplierIndex(response.MultiplierIndex);
}

void LeagueModel::UserJoinedLeague() {
  _state.ShowTutorial = true;
  QtrLogger::Info(Qorvel::Core::Format("[League]::User joined {0} league.", _state.UserLeague));
}

void LeagueModel::LeagueWin(const Network::Socket::Response::LeagueWinResponse& response) {
  _win_response = response;
  UpdateMultiplierIndex(response.NewMultiplierIndex);
}

// The flag alone isn't enough: once the activation time is reached, the league counts as open
// without another message.
bool LeagueModel::IsLeagueClosed() const {
  return _state.IsLeagueClosed && Engine::Clock::Current().UtcNow() < _state.LeagueActivationTime;
}

void LeagueModel::LeagueClosed(const Network::Socket::Response::LeagueClosedResponse& response) {
  _state.IsLeagueClosed = true;
  _state.LeagueActivationTime = TimeFromNow(RemainingTime(response.RemainingTime));
}

// A claim that was already saved stays in `_claim`, although `ClaimInfoFetched` is false again.
void LeagueModel::LeagueEnded() {
  _state.UserLeague = ELeague::None;
  _state.ClaimInfoFetched = false;
  _state.IsLeagueClosed = false;
}

// The table takes the league and user id known at this moment; a later `Update` doesn't change
// them in it.
void LeagueModel::InitializeLeagueLeaderboard(LeagueRankingData rankings) {
  _state.Leaderboard =
      LeaderboardModel(std::move(rankings.Leaderboard), _state.UserLeague, rankings.Promotion,
                       rankings.Demotion, UserDataModel::Current().UserId());
}

void LeagueModel::SaveRewardClaimResponse(LeagueRewardClaimResponse response) {
  _state.ClaimInfoFetched = true;
  _claim = std::move(response);
}

// Cuts off towards zero: 119 seconds left give 1. It turns negative once the end is more than a
// minute past.
std::int64_t LeagueModel::GetRemainingTimeInMinutes() const {
  const auto left = _state.ActiveUntil - Engine::Clock::Current().UtcNow();
  return std::chrono::duration_cast<std::chrono::minutes>(left).count();
}

const LeagueRewardDefinition* LeagueModel::TryGetRewardDefinition(int ranking) const {
  const auto found = std::ranges::find(_state.Definitions, ranking, &LeagueRewardDefinition::Rank);
  return found == _state.Definitions.end() ? nullptr : &*found;
}

const MultiplierData* LeagueModel::TryGetActiveMultiplierData() const {
  const auto found = std::ranges::find_if(_state.Multipliers, &MultiplierData::IsActive);
  return found == _state.Multipliers.end() ? nullptr : &*found;
}

void LeagueModel::UpdateMultiplierIndex(int index) {
  // Checked before anything is cleared, so a wrong index keeps the multiplier that was active.
  if (index < 0 || index >= std::ssize(_state.Multipliers)) return;
  for (MultiplierData& multiplier : _state.Multipliers) multiplier.IsActive = false;
  _state.Multipliers[static_cast<std::size_t>(index)].IsActive = true;
}

// Taking the offer out also clears it, so the multiplier is lost once and not again at the next
// match.
void LeagueModel::CacheActiveMultiplier() {
  // A player who hasn't bought the multiplier back before this match has lost it.
  if (std::exchange(_state.SaveMultiplierResponse, {})) UpdateMultiplierIndex(0);
  const MultiplierData* active = TryGetActiveMultiplierData();
  _cached_multiplier = active ? active->Multiplier : 1;
}

}  // namespace Glintara::Data
