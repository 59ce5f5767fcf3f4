#pragma once

#include "core/signals/signal.h"

namespace Glintara::Config {

using Pennoro::Core::Signals::Signal;

/// The connection to the game server is there again, and the player has to be signed in anew.
struct ReconnectSignal : Signal<> {};

/// The player was away so long that everything has to begin anew, with a login.
struct ReconnectAfterTimeLapseSignal : Signal<> {};

}  // namespace Glintara::Config
