#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "game/match3/moves/booster_type_fwd.h"

/// What the game's web API says of gifts.
namespace Glintara::Data {

/// The servers know these numbers.
enum class ERewardType { Coin, Booster, Streak };

/// A part of a gift, as players see it before they get it. Of boosters, only the class is known.
struct Bonus {
  ERewardType BonusType{};
  Core::Match3::BoosterClass Type{};
  int Count = 0;
  std::int64_t Amount = 0;  // of coins

  static void Members(auto& r, auto&& member) {
    member("b", r.BonusType);
    member("t", r.Type);
    member("c", r.Count);
    member("a", r.Amount);
  }
};

struct BoosterReward {
  Core::Match3::EBoosterType BoosterType{};
  int Count = 0;

  static void Members(auto& r, auto&& member) {
    member("i", r.BoosterType);
    member("c", r.Count);
  }
};

/// What a player is given at once.
struct Reward {
  std::vector<BoosterReward> BoosterRewards;
  std::int64_t CoinAward = 0;
  bool IsStreakMode = false;  // doubles what the next duels bring

  static void Members(auto& r, auto&& member) {
    member("g", r.BoosterRewards);
    member("a", r.CoinAward);
    member("x", r.IsStreakMode);
  }
};

struct DailyBonusResponse {
  int CurrentDay = 0;
  std::string Status;
  std::vector<std::vector<Bonus>> Bonuses;  // a list for each day
  std::optional<Reward> TodayBonus;
  std::optional<Reward> ComebackReward;

  static void Members(auto& r, auto&& member) {
    member("d", r.CurrentDay);
    member("s", r.Status);
    member("l", r.Bonuses);
    member("t", r.TodayBonus);
    member("r", r.ComebackReward);
  }
};

}  // namespace Glintara::Data
