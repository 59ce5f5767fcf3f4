/*
 * Reports the daily bonus to tracking when it is seen and when it is claimed. `Show` keeps the day
 * and the reward as text, and `Click` sends the same values again, so it must come after the
 * `Show` of that bonus.
 */
#include "game/tracking/daily_bonus_tracking_helper.h"

#include <string>

#include "core/text/enum_name.h"
#include "game/match3/moves/booster_type.h"
#include "game/tracking/tracker_util.h"

namespace Glintara::Tracking::DailyBonusTrackingHelper {

namespace {

// Of the bonus that was shown last.
int day_count = 0;
std::string reward_text;

/// "booster:Hammer:2/coin:100/streak_mode:active/".
std::string TextOf(const Data::Reward& reward) {
  std::string text;
  for (const auto& [booster, count] : reward.BoosterRewards) {
    const auto name = Qorvel::Core::EnumName(booster);
    // A booster whose value has no name in the enum is written by the value itself, so its count
    // is still reported.
    text += JoinFields("booster", name.empty() ? JoinFields(booster) : std::string(name), count);
    text += '/';
  }
  if (reward.CoinAward > 0) text += JoinFields("coin", reward.CoinAward) + '/';
  if (reward.IsStreakMode) text += "streak_mode:active/";
  return text;
}

void Track(const char* kingdom, const char* phylum = "") {
  Tell({.Counter = "daily_bonus",
        .Value = day_count,
        .Kingdom = kingdom,
        .Phylum = phylum,
        .Family = reward_text});
}

}  // namespace

void Show(const Data::DailyBonusResponse& bonus) {
  day_count = bonus.CurrentDay;
  // A day without a bonus counts as an empty reward, whose text is empty. This also clears the
  // text of the bonus before.
  reward_text = TextOf(bonus.TodayBonus.value_or(Data::Reward()));
  Track("seen");
}

void Click() {
  Track("claim", "claim");
}

}  // namespace Glintara::Tracking::DailyBonusTrackingHelper
