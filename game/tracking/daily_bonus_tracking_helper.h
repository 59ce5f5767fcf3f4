#pragma once

#include "game/shell/models/daily_bonus_model.h"

/// The gift for coming every day.
namespace Glintara::Tracking::DailyBonusTrackingHelper {

void Show(const Data::DailyBonusResponse& bonus);
/// The player takes what was shown last.
void Click();

}  // namespace Glintara::Tracking::DailyBonusTrackingHelper
