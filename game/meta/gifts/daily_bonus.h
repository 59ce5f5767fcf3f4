#pragma once

#include <vector>

#include "game/meta/gifts/gift_popup.h"

namespace Glintara::Views::Popup {

struct DailyBonusPopupData {
  std::vector<std::vector<Data::Bonus>> Bonuses;  // of the days of a week
  Data::Reward DailyBonusReward;                  // of today
  int DayIndex = 0;                               // counted over all weeks
};

/// "Popup - DailyBonus" shows the gifts of a week, and gives today's.
class DailyBonus final : public GiftPopup {
 public:
  void SetData(const DailyBonusPopupData& data);

 protected:
  void OnStart() override;

 private:
  const GiftPanel& Claimed() override;
  void Leave() override;
  Engine::Task<> ShowDays();

  std::vector<Engine::Ref<GiftPanel>> _days = Child("Days");
  std::size_t _today = 0;
};

}  // namespace Glintara::Views::Popup
