#pragma once

#include <cstdint>

#include "core/signals/signal.h"
#include "game/protocol/messages/player_responses.h"

namespace Glintara::Views {

/// What flies to a counter.
enum class EEffectType { Coin, Trophy, Battery, Streak };

}  // namespace Glintara::Views

namespace Glintara::Config {

using Pennoro::Core::Signals::Signal;
using Views::EEffectType;

/// The player has more or less of something. The models know it already.
struct UserInfoChangeResponseSignal : Signal<Network::Socket::Response::UserInfoChangeResponse> {};

/// The game server has said how the player's streak stands.
struct StreakModeUpdateSignal : Signal<> {};

// How gains are shown: the counters follow what flies to them.

/// So many coins, which the player has already, are not to be shown yet. With 0 they are.
struct SetCoinDifferenceSignal : Signal<std::int64_t> {};
/// One of them has arrived.
struct AnimationLandedSignal : Signal<EEffectType> {};
/// All have.
struct AnimationCompletedSignal : Signal<EEffectType> {};
/// The counter shows another number now.
struct UserUIChangeSignal : Signal<EEffectType> {};

}  // namespace Glintara::Config
