/*
 * Declares a signal that carries no values, only the event itself.
 */
#pragma once

#include "core/signals/signal.h"

namespace Glintara::Config {

using Pennoro::Core::Signals::Signal;

struct MatchFoundSignal : Signal<> {};

}  // namespace Glintara::Config
