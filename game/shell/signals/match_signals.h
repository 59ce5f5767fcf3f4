#pragma once

#include "core/signals/signal.h"

namespace Glintara::Config {

using Pennoro::Core::Signals::Signal;

/// There is a rival.
struct MatchFoundSignal : Signal<> {};

/// The match's menu has gone, and the feedback that was opened from it has to go, too.
struct CloseFeedbackPopupSignal : Signal<> {};

}  // namespace Glintara::Config
