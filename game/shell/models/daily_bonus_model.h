#pragma once

#include <utility>

#include "engine/runtime/current.h"
#include "game/protocol/web/rewards.h"

namespace Glintara::Data {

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
