/*
 * Drives a heart beat by the clock: once per period the beat goes through the dispatcher's Invoke,
 * not straight from the clock.
 */
#include "core/concurrency/heart_beat.h"

#include "core/concurrency/thread_dispatcher_base.h"

namespace Qorvel::Core::Util {

TimerHeartBeat::TimerHeartBeat(ThreadDispatcherBase& dispatcher, Engine::Seconds period)
    : _timer(Engine::Clock::Current().Every(
          period, [&dispatcher, beat = Beat()] { dispatcher.Invoke(beat); })) {}

}  // namespace Qorvel::Core::Util
