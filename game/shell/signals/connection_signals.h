#pragma once

#include "core/signals/signal.h"

namespace Glintara::Config {

using Pennoro::Core::Signals::Signal;

/// The connection to the game server is there again, and the player has to be signed in anew.
struct ReconnectSignal : Signal<> {};

/// Everything has to begin anew, with a login: the player was away for long, or wants to do
/// something for which their login has expired.
struct ReconnectAfterTimeLapseSignal : Signal<> {};

}  // namespace Glintara::Config
