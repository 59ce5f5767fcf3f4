#pragma once

#include <cstdint>
#include <string>

#include "core/signals/signal.h"
#include "engine/stage/geometry/geometry.h"
#include "game/protocol/messages/player_responses.h"

namespace Glintara::Views {

/// What flies to a counter.
enum class EEffectType { Coin, Trophy, Battery, Streak, Booster };

}  // namespace Glintara::Views

namespace Glintara::Config {

using Pennoro::Core::Signals::Signal;
using Views::EEffectType;

/// The player has more or less of something. The models know it already.
struct UserInfoChangeResponseSignal : Signal<Network::Socket::Response::UserInfoChangeResponse> {};
/// The same after a purchase, when the shop may have something else to offer.
struct UserInfoIAPChangeSignal : Signal<Network::Socket::Response::UserInfoChangeResponse> {};

/// The game server has said how the player's streak stands.
struct StreakModeUpdateSignal : Signal<> {};

// How gains are shown: the counters follow what flies to them.

/// The player has won some of it there, at a place in the world. It flies to the player's others.
struct PlayCurrencyAnimationSignal : Signal<EEffectType, Engine::Vector2> {};
/// The same for a booster, by the name of its picture.
struct PlayBoosterAnimationSignal : Signal<std::string, Engine::Vector2> {};

/// So many coins, which the player has already, are not to be shown yet. With 0 they are.
struct SetCoinDifferenceSignal : Signal<std::int64_t> {};
/// One of them has arrived.
struct AnimationLandedSignal : Signal<EEffectType> {};
/// All have.
struct AnimationCompletedSignal : Signal<EEffectType> {};
/// The counter shows another number now.
struct UserUIChangeSignal : Signal<EEffectType> {};

}  // namespace Glintara::Config
