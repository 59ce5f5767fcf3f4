#pragma once

#include <concepts>
#include <cstdint>
#include <optional>
#include <string>
#include <type_traits>

#include "framework/adapters/track_system_base.h"

/// The events that the game sends to telemetry, with a function for each.
namespace Glintara::Tracking {

using Qtr::Tracking::AnalyticsEvent;

/// Several things in one field of an event: `JoinFields(3, true, "smart")` is "3:1:smart".
template <class... Field>
std::string JoinFields(const Field&... fields) {
  std::string joined;
  const auto add = [&](const auto& field) {
    if constexpr (std::is_enum_v<std::remove_cvref_t<decltype(field)>>) {
      joined += std::to_string(static_cast<int>(field));
    } else if constexpr (std::integral<std::remove_cvref_t<decltype(field)>>) {
      joined += std::to_string(field);
    } else {
      joined += field;
    }
    joined += ':';
  };
  (add(fields), ...);
  joined.pop_back();
  return joined;
}

// UTC, as Unix time.
std::int64_t TimestampInMilliseconds();
std::int64_t TimestampInSeconds();

/// The ids of the session and of something else, "session : 5", as some events name them together.
std::string WithSession(std::int64_t id);

/// Tells telemetry of something. Without an attribute the event names the session, and without a
/// genus it has the common one.
void Tell(AnalyticsEvent event);

namespace TrackerUtil {

/// The state of the player, "1250:-1:340:2:12:87": coins, trophies, episode, days since the install
/// and matches. In a league, batteries take the place of trophies.
std::string GetCommonGenus(std::optional<std::int64_t> batteries = {});

/// Whether the player was in a match when the game was last paused, resumed or disconnected.
void SaveGameState(bool is_game_on);
/// "game" or "no_game".
std::string GetGameState();

}  // namespace TrackerUtil

}  // namespace Glintara::Tracking
