#pragma once

#include <cstdint>

#include "core/signals/signal.h"

namespace Glintara::Config {

using Pennoro::Core::Signals::Signal;

// With the friend's user id.

struct FriendOnlineSignal : Signal<std::int64_t> {};
struct FriendOfflineSignal : Signal<std::int64_t> {};

/// One of the two has left the table of a challenge before the match.
struct FriendsChallengeCancelledSignal : Signal<> {};

}  // namespace Glintara::Config
