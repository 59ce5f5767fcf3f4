#pragma once

#include "core/signals/signal.h"
#include "engine/runtime/clock.h"

namespace Glintara::Config {

using Pennoro::Core::Signals::Signal;

/// The player can't see the game any more.
struct ApplicationPausedSignal : Signal<> {};

/// The player is back, after so long.
struct ApplicationResumedSignal : Signal<Engine::Seconds> {};

/// After each of the two above: whether the game is in front now.
struct ApplicationFocusChangedSignal : Signal<bool> {};

/// Stops the music, until somebody plays music again.
struct AudioStopMusicSignal : Signal<> {};

// Show and hide a sign that the player has to wait. It stays for so many seconds at most.

struct LoadingWidgetShowSignal : Signal<float> {};
struct LoadingWidgetHideSignal : Signal<> {};

}  // namespace Glintara::Config
