#include "core/dispatchers/heart_beat.h"

namespace Qorvel::Core::Util {

TimerHeartBeat::TimerHeartBeat(Engine::Seconds period,
                               std::function<void(const Action& beat)> invoke)
    : _timer(Engine::Clock::Current().Every(
          period, [invoke = std::move(invoke), beat = Beat()] { invoke(beat); })) {}

}  // namespace Qorvel::Core::Util
