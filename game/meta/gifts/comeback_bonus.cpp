/*
 * Claiming the comeback gifts resets that reward in the daily bonus model and hands back the panel
 * showing them.
 */
#include "game/meta/gifts/comeback_bonus.h"

#include "engine/stage/objects/layout_tag.h"
#include "game/shell/models/daily_bonus_model.h"

namespace Glintara::Views::Popup {

const Engine::LayoutTag<ComebackBonus> Tag("ComebackBonus");

GiftPanel& ComebackBonus::Claimed() {
  Data::DailyBonusModel::Current().ResetComebackReward();
  return *_panel;
}

}  // namespace Glintara::Views::Popup
