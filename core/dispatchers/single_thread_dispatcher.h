#pragma once

#include "core/dispatchers/thread_dispatcher_base.h"

namespace Qorvel::Core::Util {

/// Runs actions one at a time, in the order they came, on whichever worker is free. An action that
/// comes when the queue is full is dropped.
class SingleThreadDispatcher final : public ThreadDispatcherBase {
 public:
  static constexpr int DefaultMaxQueueSize = 1000;

  /// The running action counts towards `max_queue_size`.
  explicit SingleThreadDispatcher(int max_queue_size = DefaultMaxQueueSize);
  ~SingleThreadDispatcher() override;

  void Invoke(Action action) override;
  std::unique_ptr<ITimer> StartTimer(Engine::Seconds delay, Action action) override;
  std::shared_ptr<IHeartBeat> GenerateHeartBeat() override;
  /// Finishes what is queued, then takes no more.
  void Dispose() override;

  /// Returns when nothing is queued or running. Asked by an action of this dispatcher, it runs here
  /// and now what waits behind that.
  void WaitToFinish();
  /// 1 while anything is queued or running, else 0.
  int Count() const;

 private:
  class Queue;

  const std::shared_ptr<Queue> _queue;
};

}  // namespace Qorvel::Core::Util
