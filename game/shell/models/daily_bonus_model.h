#pragma once

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/runtime/current.h"
#include "game/shell/models/booster_reward.h"

namespace Glintara::Data {

/// A part of what a day brings.
struct Bonus {
  ERewardType BonusType{};
  Core::Match3::BoosterClass Type{};  // of a booster
  int Count = 0;
  int Amount = 0;

  static void Members(auto& r, auto&& member) {
    member("b", r.BonusType);
    member("t", r.Type);
    member("c", r.Count);
    member("a", r.Amount);
  }
};

struct Reward {
  std::vector<BoosterReward> BoosterRewards;
  int CoinAward = 0;
  bool IsStreakMode = false;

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

/// What the player gets for coming today, until it has been shown.
class DailyBonusModel {
 public:
  static DailyBonusModel& Current() { return *Engine::current<DailyBonusModel>; }

  const DailyBonusResponse& Response() const { return _response; }
  void SetResponse(DailyBonusResponse response) { _response = std::move(response); }

  bool IsDailyBonusAvailable() const { return _response.TodayBonus.has_value(); }
  void ResetDailyBonus() { _response.TodayBonus.reset(); }

  /// For those who were away for long.
  bool IsComebackBonusAvailable() const { return _response.ComebackReward.has_value(); }
  void ResetComebackReward() { _response.ComebackReward.reset(); }

 private:
  DailyBonusResponse _response;
  Engine::MakeCurrent<DailyBonusModel> _current{*this};
};

}  // namespace Glintara::Data
