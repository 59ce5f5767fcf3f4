/*
 * Fills the panels of a week, brings them in one by one and then lets the player claim. SetData
 * hides the panels that ShowDays later turns on, and sets _today, by which Claimed finds its
 * panel.
 */
#include "game/meta/gifts/daily_bonus.h"

#include <algorithm>

#include "core/signals/signal_bus.h"
#include "core/text/text.h"
#include "engine/runtime/waits.h"
#include "engine/stage/objects/layout_tag.h"
#include "engine/stage/objects/object.h"
#include "engine/stage/tweens/tween.h"
#include "engine/storage/texts.h"
#include "game/shell/models/daily_bonus_model.h"
#include "game/shell/signals/player_signals.h"
#include "game/tracking/daily_bonus_tracking_helper.h"

namespace Glintara::Views::Popup {

using namespace Engine;
using namespace std::chrono_literals;
using Day = GiftPanel::Day;

const LayoutTag<DailyBonus> Tag("DailyBonus");

void DailyBonus::SetData(const Data::DailyBonusResponse& week) {
  // A negative day becomes 0 and a large one wraps: with seven panels, day 9 gives index 2.
  _today = static_cast<std::size_t>(std::max(week.CurrentDay, 0)) % _days.size();
  for (std::size_t i = 0; i < _days.size(); ++i) {
    GiftPanel& day = *_days[i];
    day.Owner().SetActive(false);
    day.SetTitle(Qorvel::Core::Format(Texts::Current().Get("Popups/day"), i + 1));
    if (i == _today) {
      // Today's gifts come from TodayBonus, not from the list. Other days beyond the list's end
      // get a title only.
      day.Show(*week.TodayBonus);
    } else if (i < week.Bonuses.size()) {
      day.Show(week.Bonuses[i], i < _today ? Day::Collected : Day::ToCome);
    }
  }
}

GiftPanel& DailyBonus::Claimed() {
  Tracking::DailyBonusTrackingHelper::Click();
  Data::DailyBonusModel::Current().ResetDailyBonus();
  // From now on the counter may show today's coins, which it adds as they arrive.
  Pennoro::Core::Signals::SignalBus::Get<Config::SetCoinDifferenceSignal>().Emit(0);
  return *_days[_today];
}

void DailyBonus::Leave() {
  for (const Ref<GiftPanel>& day : _days) day->Leave();
  GiftPopup::Leave();
}

void DailyBonus::OnStart() {
  ShowDays();
}

/// One after the other; then today's gifts can be claimed.
Task<> DailyBonus::ShowDays() {
  co_await Delay(0.3s);
  for (const Ref<GiftPanel>& day : _days) {
    Object& panel = day->Owner();
    panel.SetActive(true);
    // Read before shrinking, because it is the size to return to: 1.0 starts at 0.8 and grows back
    // to 1.0.
    const float scale = panel.Scale().x;
    panel.SetScale(0.8f * scale);
    Tween::Scale(panel, scale, 0.3s).SetEase(Ease::OutBack).LinkTo(*this);
    // Shorter than the tween, so neighbouring panels overlap in their growth.
    co_await Delay(0.1s);
  }
  LetPlayerClaim();
}

}  // namespace Glintara::Views::Popup
