#include "game/session/turn_clock.h"

#include <algorithm>
#include <chrono>

#include "core/text/text.h"
#include "engine/runtime/waits.h"
#include "framework/log/qtr_logger.h"

namespace Glintara::Views::Game {

using namespace Engine;
using Qtr::Systems::Logging::QtrLogger;

void TurnClock::Start(Seconds time) {
  _match.SetTurnTime(time);
  _match.UpdateRemainingTime(time);
  _match.SetTurnEndsAt();
  _stands_until = {};
}

void TurnClock::Pause(Seconds time) {
  if (time <= Seconds{0}) return;
  _match.ExtendTurnEndsAt(time);
  _stands_until = std::max(_stands_until, Clock::Current().UtcNow()) +
                  std::chrono::round<std::chrono::microseconds>(time);
  TellOfPause(time);
}

Task<> TurnClock::TellOfPause(Seconds time) {
  const Life life = _life;
  QtrLogger::Info(Qorvel::Core::Format(
      "[PauseTimerForScoreBoosterTask] Timer paused for {0} seconds", time.count()));
  co_await Delay(time);
  if (!life.IsOver()) QtrLogger::Info("[PauseTimerForScoreBoosterTask] Timer Resumed");
}

Seconds TurnClock::Remaining() const {
  if (!_match.TurnEndsAt()) return _match.Data().TurnTime;
  return *_match.TurnEndsAt() - std::max(_stands_until, Clock::Current().UtcNow());
}

}  // namespace Glintara::Views::Game
