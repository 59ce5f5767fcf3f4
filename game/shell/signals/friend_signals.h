#pragma once

#include <cstdint>

#include "core/signals/signal.h"

namespace Glintara::Config {

using Pennoro::Core::Signals::Signal;

// With the friend's user id.

struct FriendOnlineSignal : Signal<std::int64_t> {};
struct FriendOfflineSignal : Signal<std::int64_t> {};
/// The player has challenged this friend, who is asked now.
struct ChallengeRequestEnqueuedSignal : Signal<std::int64_t> {};
/// This friend won't play, and can be challenged anew.
struct ChallengeRequestDequeuedSignal : Signal<std::int64_t> {};

/// The player or the friend has left before their match has begun.
struct FriendsChallengeCancelledSignal : Signal<> {};

}  // namespace Glintara::Config
