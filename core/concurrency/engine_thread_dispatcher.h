#pragma once

#include <mutex>
#include <vector>

#include "core/concurrency/thread_dispatcher_base.h"
#include "engine/runtime/frame_loop.h"

namespace Qorvel::Core::EngineUtil {

using Util::Action;

/// Hands work to the main thread: once a frame it runs what other threads have queued, then beats
/// its heart. Made on the main thread. Its timers follow game time.
class EngineThreadDispatcher final : public Util::ThreadDispatcherBase {
 public:
  EngineThreadDispatcher();

  void Invoke(Action action) override;
  std::unique_ptr<Util::ITimer> StartTimer(Engine::Seconds delay, Action action) override;
  /// The same for everybody.
  std::shared_ptr<Util::IHeartBeat> GenerateHeartBeat() override;
  /// Drops what is still queued and ends all timers.
  void Dispose() override;

 private:
  class Timer;

  void RunFrame();

  Engine::FrameLoop& _loop = Engine::FrameLoop::Current();
  const std::shared_ptr<Util::ManualHeartBeat> _heart_beat =
      std::make_shared<Util::ManualHeartBeat>();
  std::mutex _mutex;
  std::vector<Action> _arrived;
  std::vector<Action> _running;
  /// What timers hold on to, to know whether there is still a dispatcher.
  std::shared_ptr<EngineThreadDispatcher> _self{this, [](auto*) {}};
  Engine::Handle _frame;
};

}  // namespace Qorvel::Core::EngineUtil
