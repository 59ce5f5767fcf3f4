#pragma once

#include "core/signals/signal.h"

namespace Glintara::Config {

using Pennoro::Core::Signals::Signal;

/// There is a rival.
struct MatchFoundSignal : Signal<> {};

}  // namespace Glintara::Config
