#pragma once

#include "core/signals/signal.h"
#include "engine/stage/geometry/geometry.h"

namespace Glintara::Config {

using Pennoro::Core::Signals::Signal;

/// Asks for the table of the player's league. True when the league's own page asks.
struct ShowLeagueSignal : Signal<bool> {};
/// Asks for the contents of a chest in that table. The values are the place in the table, and where
/// the chest is in the world.
struct ShowRewardTooltipSignal : Signal<int, Engine::Vector2> {};

// What the game server has said. The league model knows it already.

struct LeagueInfoUpdatedSignal : Signal<> {};
struct UserJoinedLeagueSignal : Signal<> {};
struct LeagueEndedSignal : Signal<> {};
struct LeagueClosedSignal : Signal<> {};
/// The player may buy back the multiplier that a lost match has cost.
struct SaveMultiplierSignal : Signal<> {};

}  // namespace Glintara::Config
