#pragma once

#include "core/dispatchers/thread_dispatcher_base.h"
#include "engine/runtime/console.h"

namespace Qorvel::Core::Util {

/// Runs every action at once on the calling thread; timers and heartbeats run on a timer thread.
class ImmediateThreadDispatcher final : public ThreadDispatcherBase {
 public:
  void Invoke(Action action) override {
    if (IsUsable()) Engine::RunGuarded(action);
  }
  std::unique_ptr<ITimer> StartTimer(Engine::Seconds delay, Action action) override {
    if (!IsUsable()) return nullptr;
    return std::make_unique<ThreadedTimer>(delay, std::move(action));
  }
  std::shared_ptr<IHeartBeat> GenerateHeartBeat() override {
    if (!IsUsable()) return nullptr;
    return std::make_shared<TimerHeartBeat>(TimerHeartBeatPeriod,
                                            [](const Action& beat) { beat(); });
  }
};

}  // namespace Qorvel::Core::Util
