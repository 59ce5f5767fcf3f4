#pragma once

#include <cstdint>
#include <string>

#include "core/signals/signal.h"
#include "engine/stage/geometry/geometry.h"

namespace Glintara::Network::Socket::Response {
struct UserInfoChangeResponse;
}  // namespace Glintara::Network::Socket::Response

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

/// The player has won something of this type. It flies from this place in the world to its counter.
struct PlayCurrencyAnimationSignal : Signal<EEffectType, Engine::Vector2> {};
/// The player has won a booster. The text is the name of its picture.
struct PlayBoosterAnimationSignal : Signal<std::string, Engine::Vector2> {};

/// Hides this number of the player's coins from the counter for now. 0 shows them all.
struct SetCoinDifferenceSignal : Signal<std::int64_t> {};
/// What the player has won of this type is on its way: ten pieces, however much it is.
struct AnimationStartedSignal : Signal<EEffectType> {};
/// One of them has landed on its counter, or has lost its way because the screen has gone.
struct AnimationLandedSignal : Signal<EEffectType> {};
/// Nothing of this type flies any more, or will: the counter shows everything.
struct AnimationCompletedSignal : Signal<EEffectType> {};
/// The counter shows another number now.
struct UserUIChangeSignal : Signal<EEffectType> {};

}  // namespace Glintara::Config
