#pragma once

#include "core/signals/signal.h"

namespace Glintara::Config {

/// The connection to the game server is there again, and the player has to be signed in anew.
struct ReconnectSignal : Pennoro::Core::Signals::Signal<> {};

}  // namespace Glintara::Config
