/*
 * Keeps the end of a turn as a moment in real time. Start sets it, and Pause moves it back
 * together with _stands_until, so that Remaining stays level until the pause is over.
 */
#include "game/session/turn_clock.h"

#include <algorithm>

#include "core/text/text.h"
#include "engine/runtime/waits.h"
#include "framework/log/qtr_logger.h"

namespace Glintara::Views::Game {

using namespace Engine;
using Qtr::Systems::Logging::QtrLogger;

void TurnClock::Start(Seconds time) {
  _turn_ends_at = Clock::Current().RealTime() + time;
  _stands_until = Seconds{0};
}

void TurnClock::Pause(Seconds time) {
  if (time <= Seconds{0}) return;
  if (_turn_ends_at) *_turn_ends_at += time;
  // Overlapping pauses add up: 3 seconds, begun 1 second into a pause of 2, last until 5 seconds
  // after the first began.
  _stands_until = std::max(_stands_until, Clock::Current().RealTime()) + time;
  TellOfPause(time);
}

Task<> TurnClock::TellOfPause(Seconds time) {
  // A copy for the coroutine, as the clock may be destroyed during the wait.
  const Life life = _life;
  QtrLogger::Info(Qorvel::Core::Format(
      "[PauseTimerForScoreBoosterTask] Timer paused for {0} seconds", time.count()));
  co_await Delay(time);
  if (!life.IsOver()) QtrLogger::Info("[PauseTimerForScoreBoosterTask] Timer Resumed");
}

Seconds TurnClock::Remaining() const {
  if (!_turn_ends_at) return _match.Data().TurnTime;
  return *_turn_ends_at - std::max(_stands_until, Clock::Current().RealTime());
}

}  // namespace Glintara::Views::Game
