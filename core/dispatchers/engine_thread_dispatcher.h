#pragma once

#include "core/dispatchers/thread_dispatcher_base.h"
#include "engine/runtime/lifetime.h"

namespace Qorvel::Core::EngineUtil {

using Util::Action;

/// Hands work to the main thread: once a frame it runs what other threads have queued, then beats
/// its heart. Made on the main thread. Its timers follow game time.
class EngineThreadDispatcher final : public Util::ThreadDispatcherBase {
 public:
  EngineThreadDispatcher();
  ~EngineThreadDispatcher() override;

  void Invoke(Action action) override;
  std::unique_ptr<Util::ITimer> StartTimer(Engine::Seconds delay, Action action) override;
  /// Returns the same heartbeat to every caller.
  std::shared_ptr<Util::IHeartBeat> GenerateHeartBeat() override;
  /// Drops what is still queued and ends all timers.
  void Dispose() override;

 private:
  class Queue;
  class Timer;

  const std::shared_ptr<Queue> _queue;
  Engine::Handle _frame;
};

}  // namespace Qorvel::Core::EngineUtil
