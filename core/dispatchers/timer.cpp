/*
 * Has the clock run the stored action after a delay, and keeps the handle by which that run can be
 * ended.
 */
#include "core/dispatchers/timer.h"

#include <utility>

namespace Qorvel::Core::Util {

ThreadedTimer::ThreadedTimer(Engine::Seconds delay, Action action) : _action(std::move(action)) {
  RestartWithTime(delay);
}

void ThreadedTimer::Cancel() {
  _running.End();
}

void ThreadedTimer::RestartWithTime(Engine::Seconds delay) {
  _running = Engine::Clock::Current().After(delay, _action);
}

}  // namespace Qorvel::Core::Util
