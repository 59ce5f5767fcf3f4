/*
 * Turns news from the server into a win count from 0 to 3 and a fixed end time, from which the
 * seconds left are worked out anew at each request.
 */
#include "game/shell/models/streak_model.h"

#include <algorithm>

#include "core/signals/signal_bus.h"
#include "game/protocol/messages/player_responses.h"
#include "game/shell/models/server_numbers.h"
#include "game/shell/signals/player_signals.h"

namespace Glintara::Data {

void StreakModel::Update(int progress, std::int64_t remaining_seconds) {
  _current_streak_progress = std::clamp(progress, 0, MaxStreakCount);
  _streak_ends_at = TimeFromNow(RemainingTime(remaining_seconds));
  // Comes last, so that listeners who ask the model find the new values.
  Pennoro::Core::Signals::SignalBus::Get<Config::StreakModeUpdateSignal>().Emit();
}

Engine::Seconds StreakModel::RemainingSecondsForEndOfStreak() const {
  const Engine::Seconds left = _streak_ends_at - Engine::Clock::Current().UtcNow();
  return std::max(left, Engine::Seconds(0));
}

}  // namespace Glintara::Data
