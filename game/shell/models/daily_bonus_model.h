#pragma once

#include <utility>

#include "engine/runtime/current.h"
#include "game/protocol/web/rewards.h"

namespace Glintara::Data {

/// What the player gets for coming today, until it is claimed.
class DailyBonusModel {
 public:
  static DailyBonusModel& Current() { return *Engine::current<DailyBonusModel>; }

  const DailyBonusResponse& Response() const { return _response; }
  /// What an earlier login has brought stays until it is claimed: the server says it only once.
  void SetResponse(DailyBonusResponse response) {
    if (!response.ComebackReward) response.ComebackReward = std::move(_response.ComebackReward);
    if (!response.TodayBonus && _response.TodayBonus) {
      response.TodayBonus = std::move(_response.TodayBonus);
      response.CurrentDay = _response.CurrentDay;
    }
    _response = std::move(response);
  }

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
