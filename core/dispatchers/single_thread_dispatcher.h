#pragma once

#include "core/dispatchers/thread_dispatcher_base.h"

namespace Qorvel::Core::Util {

/// Runs actions one at a time, in the order in which they were added, on any free worker. When the
/// queue is full, new actions are dropped.
class SingleThreadDispatcher final : public ThreadDispatcherBase {
 public:
  static constexpr int DefaultMaxQueueSize = 1000;

  /// The running action counts towards `max_queue_size`.
  explicit SingleThreadDispatcher(int max_queue_size = DefaultMaxQueueSize);
  ~SingleThreadDispatcher() override;

  void Invoke(Action action) override;
  std::unique_ptr<ITimer> StartTimer(Engine::Seconds delay, Action action) override;
  std::shared_ptr<IHeartBeat> GenerateHeartBeat() override;
  /// Finishes what is queued. Actions that are added later are dropped.
  void Dispose() override;

  /// Waits until nothing is queued or running. When an action of this dispatcher calls it, it runs
  /// the actions that are queued after that one.
  void WaitToFinish();
  /// 1 while anything is queued or running, else 0.
  int Count() const;

 private:
  class Queue;

  const std::shared_ptr<Queue> _queue;
};

}  // namespace Qorvel::Core::Util
