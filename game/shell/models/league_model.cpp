#include "game/shell/models/league_model.h"

#include <algorithm>
#include <chrono>
#include <string>

#include "core/files/preferences.h"
#include "core/text/enum_name.h"
#include "core/text/text.h"
#include "engine/runtime/plain_text.h"
#include "framework/log/qtr_logger.h"
#include "game/shell/models/server_numbers.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::Data {

using Engine::InLowerCase;
using Qorvel::Core::Util::Preferences;
using Qtr::Systems::Logging::QtrLogger;

namespace {

std::optional<ELeague> LeagueOf(const std::string& name) {
  for (const ELeague league : {ELeague::None, ELeague::Junior, ELeague::Senior, ELeague::Genius}) {
    if (InLowerCase(Qorvel::Core::EnumName(league)) == InLowerCase(name)) return league;
  }
  return {};
}

std::string LastWelcomedTrophyKey(std::int64_t user_id) {
  return Qorvel::Core::Format("LastWelcomedTrophyCount_{0}", user_id);
}

}  // namespace

void LeagueModel::Update(const Network::Socket::Response::LeagueInfoResponse& response) {
  _league_id = response.LeagueId;
  _leaderboard_id = response.GroupId;
  _leaderboard_capacity = response.LeaderboardCapacity;
  _total_duration_in_minutes = response.LeagueDuration / 60;
  _active_until = TimeFromNow(RemainingTime(response.RemainingTimeInSeconds));
  _user_league = LeagueOf(response.LeagueName.value_or("")).value_or(_user_league);
  _is_league_closed = false;

  _multipliers.clear();
  for (const int multiplier : response.Multipliers.value_or(std::vector<int>())) {
    _multipliers.push_back({.Multiplier = multiplier});
  }
  UpdateMultiplierIndex(response.MultiplierIndex);
}

void LeagueModel::UserJoinedLeague() {
  _show_tutorial = true;
  QtrLogger::Info(Qorvel::Core::Format("[League]::User joined {0} league.", _user_league));
}

void LeagueModel::LeagueWin(const Network::Socket::Response::LeagueWinResponse& response) {
  _win_response = response;
  UpdateMultiplierIndex(response.NewMultiplierIndex);
}

bool LeagueModel::IsLeagueClosed() const {
  return _is_league_closed && Engine::Clock::Current().UtcNow() < _league_activation_time;
}

void LeagueModel::LeagueClosed(const Network::Socket::Response::LeagueClosedResponse& response) {
  _is_league_closed = true;
  _league_activation_time = TimeFromNow(RemainingTime(response.RemainingTime));
}

void LeagueModel::LeagueEnded() {
  _user_league = ELeague::None;
  _claim_info_fetched = false;
  _is_league_closed = false;
}

void LeagueModel::InitializeLeagueLeaderboard(LeagueRankingData rankings) {
  _leaderboard = LeaderboardModel(std::move(rankings.Leaderboard), _user_league, rankings.Promotion,
                                  rankings.Demotion, UserDataModel::Current().UserId());
}

void LeagueModel::SaveRewardClaimResponse(LeagueRewardClaimResponse response) {
  _claim_info_fetched = true;
  _promotion_rewards.clear();
  if (!response.Rewards.empty()) {
    const LeagueReward& reward = response.Rewards.front();
    if (reward.CoinAmount > 0) {
      _promotion_rewards.push_back({.Type = ERewardType::Coin, .Amount = reward.CoinAmount});
    }
    for (const auto& [booster, count] : reward.BoosterRewards) {
      _promotion_rewards.push_back({ERewardType::Booster, booster, count});
    }
  }
  _claim_response = std::move(response);
}

void LeagueModel::Reset() {
  _active_until = {};
  _user_league = ELeague::None;
  _is_league_closed = false;
  _league_activation_time = {};
  _leaderboard = {};
  _definitions.clear();
  _multipliers.clear();
  _save_multiplier_response.reset();
  _claim_response.reset();
  _claim_info_fetched = false;
  _promotion_rewards.clear();
  _show_tutorial = false;
}

std::int64_t LeagueModel::GetRemainingTimeInMinutes() const {
  const auto left = _active_until - Engine::Clock::Current().UtcNow();
  return std::chrono::duration_cast<std::chrono::minutes>(left).count();
}

const LeagueRewardDefinition* LeagueModel::TryGetRewardDefinition(int ranking) const {
  const auto found = std::ranges::find(_definitions, ranking, &LeagueRewardDefinition::Rank);
  return found == _definitions.end() ? nullptr : &*found;
}

const MultiplierData* LeagueModel::TryGetActiveMultiplierData() const {
  const auto found = std::ranges::find_if(_multipliers, &MultiplierData::IsActive);
  return found == _multipliers.end() ? nullptr : &*found;
}

void LeagueModel::UpdateMultiplierIndex(int index) {
  if (index < 0 || index >= std::ssize(_multipliers)) return;
  for (MultiplierData& multiplier : _multipliers) multiplier.IsActive = false;
  _multipliers[static_cast<std::size_t>(index)].IsActive = true;
}

void LeagueModel::CacheActiveMultiplier() {
  // A player who hasn't bought the multiplier back before this match has lost it.
  if (std::exchange(_save_multiplier_response, {})) UpdateMultiplierIndex(0);
  const MultiplierData* active = TryGetActiveMultiplierData();
  _cached_multiplier = active ? active->Multiplier : 1;
}

std::int64_t LeagueModel::GetLastWelcomedTrophyCount(std::int64_t user_id) {
  return Preferences().GetLong(LastWelcomedTrophyKey(user_id), -1);
}

void LeagueModel::SetLastWelcomedTrophy(std::int64_t user_id, std::int64_t current_trophy) {
  Preferences().SetLong(LastWelcomedTrophyKey(user_id), current_trophy);
}

}  // namespace Glintara::Data
