/*
 * Writes the time left of a streak to the `StreakModel` every second until none is left. Each
 * signal sets the end anew, and a countdown that is already running follows it, so there are never
 * two.
 */
#include "game/shell/systems/streak_mode_update_system.h"

#include <algorithm>

#include "core/signals/signal_bus.h"
#include "engine/runtime/waits.h"
#include "game/shell/models/server_numbers.h"
#include "game/shell/models/streak_model.h"
#include "game/shell/signals/player_signals.h"

namespace Glintara::Systems {

using namespace std::chrono_literals;
using Data::StreakModel;

StreakModeUpdateSystem::StreakModeUpdateSystem()
    : _listening(
          Pennoro::Core::Signals::SignalBus::Get<Config::StreakModeUpdateSignal>().AddListener(
              [this] { Begin(); })) {}

void StreakModeUpdateSystem::Begin() {
  const Engine::Seconds left = StreakModel::Current().RemainingSecondsForEndOfStreak();
  _streak_ends_at = Data::TimeFromNow(left);
  if (!_is_counting && left > 0s) CountDown(_end.get_token());
}

Engine::Task<> StreakModeUpdateSystem::CountDown(std::stop_token end) {
  _is_counting = true;
  Engine::Seconds left;
  do {
    co_await Engine::UnscaledDelay(1s, end);
    // Measured against the fixed end, so late ticks don't add up.
    left = _streak_ends_at - Engine::Clock::Current().UtcNow();
    // The last tick may come after the end: -0.4 seconds is stored as 0.
    StreakModel::Current().SetRemainingSeconds(std::max<Engine::Seconds>(left, 0s));
  } while (left > 0s);
  _is_counting = false;
}

}  // namespace Glintara::Systems
