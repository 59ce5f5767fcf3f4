/*
 * Tells the two steps from the lobby to a match and stores the time of each in the preferences.
 * `GetFunnels` joins the stored times, and the events at the start and end of a match carry them,
 * too. A rematch goes through `PlayNow` alone and so keeps the time of the last `Play`.
 */
#include "game/tracking/play_tracking_helper.h"

#include <array>

#include "game/shell/models/boosters_model.h"
#include "game/shell/models/first_time_config.h"
#include "game/shell/models/player_preferences.h"
#include "game/shell/models/streak_model.h"
#include "game/tracking/tracker_util.h"

namespace Glintara::Tracking::PlayTrackingHelper {

using Data::PlayerPreferences;

namespace {

constexpr auto PlayFunnelKey = "PlayFunnelKey";
constexpr auto PlayNowFunnelKey = "PlayNowFunnelKey";

std::string StartFunnel(const char* key) {
  const std::string funnel = std::to_string(TimestampInMilliseconds());
  PlayerPreferences::Current().SetString(key, funnel);
  return funnel;
}

}  // namespace

void Play() {
  if (!FirstTimeConfig::IsTutorialComplete()) return;
  Tell({.Counter = "play",
        .Attribute = StartFunnel(PlayFunnelKey),
        .Kingdom = "lobby",
        .Class = JoinFields(Data::StreakModel::Current().IsStreakActive())});
}

void PlayNow(PlayNowState state) {
  if (!FirstTimeConfig::IsTutorialComplete()) return;
  // In the order of `PlayNowState`, whose value is the index: `Challenge` is 2 and gives
  // "challenge_friend".
  constexpr std::array Kingdoms{"lobby", "rematch", "challenge_friend"};
  const auto boosters = Data::BoostersModel::Current().Selected();
  // Must come before `GetFunnels`, or the event would name the time of the previous choice.
  StartFunnel(PlayNowFunnelKey);
  Tell({.Counter = "play_now",
        .Attribute = GetFunnels(),
        .Kingdom = Kingdoms[static_cast<std::size_t>(state)],
        .Phylum = JoinFields(boosters.Score, boosters.Attack)});
}

std::string GetFunnels() {
  auto& preferences = PlayerPreferences::Current();
  return JoinFields(preferences.GetString(PlayFunnelKey), preferences.GetString(PlayNowFunnelKey));
}

}  // namespace Glintara::Tracking::PlayTrackingHelper
