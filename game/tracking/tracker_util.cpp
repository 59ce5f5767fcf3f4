/*
 * Gives the tracking helpers their shared values: timestamps, the player's state as one text, and
 * whether a match is on, which is kept in the preferences. Tell fills the empty fields of an event
 * from these and passes it on to telemetry.
 */
#include "game/tracking/tracker_util.h"

#include "core/files/preferences.h"
#include "engine/runtime/clock.h"
#include "game/shell/models/user_data_model.h"

namespace Glintara::Tracking {

using Qorvel::Core::Util::Preferences;

namespace {

constexpr auto IsGameOnKey = "IsGameOnKey";

}  // namespace

std::int64_t TimestampInMilliseconds() {
  return Engine::UnixMilliseconds(Engine::Clock::Current().UtcNow());
}

std::int64_t TimestampInSeconds() {
  return TimestampInMilliseconds() / 1000;
}

std::string WithSession(std::int64_t id) {
  return Qtr::Tracking::TrackSystemBase::Current().SessionId() + " : " + std::to_string(id);
}

void Tell(AnalyticsEvent event) {
  auto& telemetry = Qtr::Tracking::TrackSystemBase::Current();
  if (event.Attribute.empty()) event.Attribute = telemetry.SessionId();
  if (event.Genus.empty()) event.Genus = TrackerUtil::GetCommonGenus();
  telemetry.Track(event);
}

namespace TrackerUtil {

std::string GetCommonGenus(std::optional<std::int64_t> batteries) {
  const auto& user = Data::UserDataModel::Current();
  // The second field is always -1. A battery count of 0 still replaces the trophies, since only a
  // missing one falls back to them.
  return JoinFields(user.Coins(), -1, batteries.value_or(user.Trophy()), user.EpisodeIndex(),
                    user.DaysSinceInstall(), user.GameCount());
}

void SaveGameState(bool is_game_on) {
  Preferences().SetBool(IsGameOnKey, is_game_on);
}

std::string GetGameState() {
  return Preferences().GetBool(IsGameOnKey) ? "game" : "no_game";
}

}  // namespace TrackerUtil

}  // namespace Glintara::Tracking
