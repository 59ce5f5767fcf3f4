#pragma once

#include <vector>

#include "game/meta/gifts/gift_popup.h"

namespace Glintara::Views::Popup {

/// "Popup - DailyBonus" shows the gifts of a week, and gives today's.
class DailyBonus final : public GiftPopup {
 public:
  /// There must be something for today.
  void SetData(const Data::DailyBonusResponse& week);

 protected:
  void OnStart() override;

 private:
  GiftPanel& Claimed() override;
  void Leave() override;
  Engine::Task<> ShowDays();

  std::vector<Engine::Ref<GiftPanel>> _days = Child("Days");
  std::size_t _today = 0;
};

}  // namespace Glintara::Views::Popup
