#pragma once

#include "core/signals/signal.h"
#include "engine/stage/geometry/geometry.h"

namespace Glintara::Config {

using Pennoro::Core::Signals::Signal;

/// Asks for the table of the player's league, from the league's own page or from elsewhere.
struct ShowLeagueSignal : Signal<bool> {};
/// Asks what a place of that table brings, at the chest that stands for it in the world.
struct ShowRewardTooltipSignal : Signal<int, Engine::Vector2> {};

// What the game server has said. The league model knows it already.

struct LeagueInfoUpdatedSignal : Signal<> {};
struct UserJoinedLeagueSignal : Signal<> {};
struct LeagueEndedSignal : Signal<> {};
struct LeagueClosedSignal : Signal<> {};
/// The player may buy back the multiplier that a lost match has cost.
struct SaveMultiplierSignal : Signal<> {};

}  // namespace Glintara::Config
