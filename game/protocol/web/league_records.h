#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "game/protocol/web/rewards.h"

/// What the game's web API says of leagues.
namespace Glintara::Data {

enum class ELeague { None, Junior, Senior, Genius };

enum class ERankingStatus { Idle, Promoting, Demoting };

/// A player in the table of a league.
struct LeaderboardData {
  std::int64_t UserId = 0;
  int Ranking = 0;  // from 1
  std::string UserName;
  std::int64_t BatteryCount = 0;

  // Found out by the `LeaderboardModel`.
  bool IsLocalUser = false;
  ERankingStatus RankingStatus = ERankingStatus::Idle;

  static void Members(auto& r, auto&& member) {
    member("i", r.UserId);
    member("r", r.Ranking);
    member("n", r.UserName);
    member("s", r.BatteryCount);
  }
};

struct LeagueRankingData {
  std::vector<LeaderboardData> Leaderboard;
  int Promotion = 0;
  int Demotion = 0;

  static void Members(auto& r, auto&& member) {
    member("l", r.Leaderboard);
    member("p", r.Promotion);
    member("d", r.Demotion);
  }
};

enum class EChestType { Chest1, Chest2, Chest3, Chest4, Chest5 };

/// What is in a chest.
struct LeagueReward : Reward {
  EChestType ChestType{};

  static void Members(auto& r, auto&& member) {
    Reward::Members(r, member);
    member("c", r.ChestType);
  }
};

/// How a league has ended for the player.
struct LeagueRewardClaimResponse {
  std::vector<LeagueReward> Rewards;  // only the first one counts
  std::vector<LeaderboardData> Leaderboard;
  ELeague PreviousLeague{};
  ELeague NewLeague{};
  int Promotion = 0;
  int Demotion = 0;
  int LeagueId = 0;
  int LeaderboardId = 0;

  static void Members(auto& r, auto&& member) {
    member("r", r.Rewards);
    member("l", r.Leaderboard);
    member("o", r.PreviousLeague);
    member("n", r.NewLeague);
    member("p", r.Promotion);
    member("d", r.Demotion);
    member("i", r.LeagueId);
    member("g", r.LeaderboardId);
  }
};

/// What there is to win at a place of the table.
struct LeagueRewardDefinition {
  int Rank = 0;
  EChestType ChestType{};
  std::vector<Bonus> Reward;

  static void Members(auto& r, auto&& member) {
    member("r", r.Rank);
    member("c", r.ChestType);
    member("b", r.Reward);
  }
};

struct LeagueRewardDefinitionResponse {
  std::vector<LeagueRewardDefinition> LeagueRewardDefinitions;

  static void Members(auto& r, auto&& member) { member("l", r.LeagueRewardDefinitions); }
};

}  // namespace Glintara::Data
